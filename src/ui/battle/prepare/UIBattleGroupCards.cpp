#include <algorithm>

#include "app/openers/WarriorOpeners.h"
#include "app/widgets/Looks.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/tribe/TribeInst.h"
#include "ui/battle/prepare/UIBattleGroup.h"
#include "ui/battle/prepare/UIPopSelectAvatar.h"
#include "ui/common/cards/UIAvatarItem.h"

// The part of UIBattleGroup that lists the cards from which the player chooses warriors: first the tribe's own
// warriors, then, below a line, those that can be recruited.

bool UIBattleGroup::CanDrag(const AvatarInst& avatar) const { return !m_group_ids.contains(avatar.ProtoID); }

bool UIBattleGroup::IsOffered(const AvatarData* row) const {
  if (!row || !row->CanLord || row->MyType() != MyAvatarType) return false;
  return CurrentAvatarBattleType == AvatarBattleType::None || row->MyBattleType() == CurrentAvatarBattleType;
}

// Rebuilds the list of cards from which the player chooses warriors for the formation.
void UIBattleGroup::RebuildCards() {
  for (CardList* list : {&m_avatarinst_item_list, &m_avatardata_item_list}) {
    for (const Ref<UIAvatarItem>& card : *list) card->Object().Destroy();
    list->clear();
  }
  // The keys are the row IDs of warriors who are in the formation or already have a card. The values are not used.
  std::map<int, int> finished_kinds = m_group_ids;
  for (AvatarInst* avatar : MyTribe->AvatarInstList()) {
    if (!avatar->Permanent || !IsOffered(avatar->MyData())) continue;
    const bool needs_card = finished_kinds.emplace(avatar->ProtoID, avatar->ID).second;
    if (needs_card) AddOwnedCard(*avatar);
  }
  for (const auto& [id, row] : DataBank().AvatarDB) {
    if (IsOffered(&row) && !finished_kinds.contains(id)) AddRecruitCard(row);
  }
  ArrangeCards();
  if (UIScrollViewItems) UIScrollViewItems->Reset();
}

// Adds an empty card, which the caller fills. The card is grey and ignores taps if the formation already has a warrior
// with this proto_id.
UIAvatarItem* UIBattleGroup::AddCard(CardList& list, int proto_id) {
  UIAvatarItem* card = PrefabAvatarItem.Create(AvatarRoot.Get());
  if (!card) return nullptr;
  list.push_back(card);
  card->Object().SetName(FormatText("Card{0}", proto_id));
  const bool is_in_formation = m_group_ids.contains(proto_id);
  SetShown(card->LabelInTeam, is_in_formation);
  if (is_in_formation) {
    card->TintIcon(Palette::Grey);
    SetColor(card->UISpriteIconBG, Palette::Grey);
    return card;
  }
  for (Button* each : card->Object().AllBelow<Button>()) {
    Listen(each->OnClick, [this, card] { OnClickAvatarItem(*card); });
  }
  return card;
}

void UIBattleGroup::AddOwnedCard(AvatarInst& avatar) {
  UIAvatarItem* card = AddCard(m_avatarinst_item_list, avatar.ProtoID);
  if (!card) return;
  card->Create(nullptr, this, &avatar);
  Listen(card->OnUIAvatarItemDragStart, &UIBattleGroup::OnDragStart);
  Listen(card->OnUIAvatarItemDragComplete, &UIBattleGroup::OnDragComplete);
}

void UIBattleGroup::AddRecruitCard(const AvatarData& row) {
  UIAvatarItem* card = AddCard(m_avatardata_item_list, row.ID);
  if (!card) return;
  card->Create(nullptr, this, row);
  ShowPrice(*card);
}

// Shows what it costs to recruit a warrior, and darkens his card if the player cannot pay.
void UIBattleGroup::ShowPrice(UIAvatarItem& card) {
  const ProductData* price = DataBank().GetProductData(card.MyData->ID);
  const int stock = price ? MyTribe->GetRemainProductStorage(price->ResourceID1) : 0;
  const bool can_recruit = price && stock >= price->ResourceNum1;
  if (price) SetText(card.LabelRecuitNumber, "{0}/{1}", stock, price->ResourceNum1);
  SetShown(card.LabelRecuitNumber, price != nullptr);
  SetColor(card.LabelRecuitNumber, can_recruit ? Palette::Leaf : Palette::Coral);
  if (!can_recruit) card.DarkenIcon();
}

void UIBattleGroup::RemoveCard(int proto_id) {
  ClosePopSelect();
  for (CardList* list : {&m_avatarinst_item_list, &m_avatardata_item_list}) {
    const auto card = std::ranges::find(*list, proto_id, [](const auto& each) { return each->MyData->ID; });
    if (card == list->end()) continue;
    (*card)->Object().Destroy();
    list->erase(card);
  }
}

// Updates the card of a warrior who was recruited, or who has joined or left the formation.
void UIBattleGroup::RenewCard(AvatarInst* avatar) {
  if (!avatar) return;
  RemoveCard(avatar->ProtoID);
  if (IsOffered(avatar->MyData())) AddOwnedCard(*avatar);
  ArrangeCards();
}

void UIBattleGroup::CreateAvatarItemNewRecruit(AvatarInst& inst) {
  ShowFormation();  // the new warrior may have joined the formation
  RenewCard(&inst);
  for (const Ref<UIAvatarItem>& card : m_avatardata_item_list) ShowPrice(*card);  // the player has less to pay with now
}

// Sorts cards by the row ids of their warriors. Warriors that the player cannot pay for come last; their cards are
// dark.
void UIBattleGroup::SortCards(CardList& cards) {
  std::ranges::sort(cards, {}, [](const Ref<UIAvatarItem>& card) {
    const bool is_too_expensive = !card->MyInst && card->DefaultIconColor != Palette::White;
    return std::pair(is_too_expensive, card->MyData->ID);
  });
}

// Places the cards in rows of three: first the tribe's warriors, then, below a line, those that can be recruited.
void UIBattleGroup::ArrangeCards() {
  constexpr int Columns = 3;
  constexpr float LineHeight = 64;
  int next_cell = 0;  // cells are counted from left to right, row after row
  float top = 0;
  const auto place_of = [&](int cell) {
    const Vec2& cell_size = AvatarItemPosition;
    const int column = cell % Columns, row = cell / Columns;
    return Vec3{cell_size.x * static_cast<float>(column), top - cell_size.y * static_cast<float>(row)};
  };
  const auto put_into_cells = [&](const CardList& cards) {
    for (const Ref<UIAvatarItem>& card : cards) {
      card->Object().Position = place_of(next_cell);
      ++next_cell;
    }
  };

  SortCards(m_avatarinst_item_list);
  put_into_cells(m_avatarinst_item_list);
  if (SeparateLine) {
    while (next_cell % Columns != 0) ++next_cell;  // the cards below the line start a new row
    SeparateLine->Position.y = place_of(next_cell).y;
    SeparateLine->Show(!m_avatardata_item_list.empty());
    top -= LineHeight;  // moves the following cards down
  }
  SortCards(m_avatardata_item_list);
  put_into_cells(m_avatardata_item_list);
  SetShown(UILabelEmpty, m_avatarinst_item_list.empty() && m_avatardata_item_list.empty());
}

void UIBattleGroup::OnClickAvatarItem(UIAvatarItem& card) {
  EndChoice();
  if (!card.MyInst) return DoShowInfo(card);
  m_pop_select_avatar = PrefabPopSelect.Create(card.Object().Parent());
  if (m_pop_select_avatar) m_pop_select_avatar->Create(*this, card);
}

void UIBattleGroup::ClosePopSelect() {
  const Ref<UIPopSelectAvatar> open = m_pop_select_avatar;
  m_pop_select_avatar = nullptr;
  if (open) open->Close();
}

void UIBattleGroup::DoShowInfo(UIAvatarItem& item) {
  ClosePopSelect();
  if (item.MyInst) {
    UIManager::ShowWarriorUpgrade(nullptr, this, *item.MyInst);
  } else if (item.MyData) {
    UIManager::ShowWarriorUpgrade(nullptr, this, *item.MyData);
  }
}
