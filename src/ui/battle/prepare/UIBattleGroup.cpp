#include "ui/battle/prepare/UIBattleGroup.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/SkillRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "platform/base/Log.h"
#include "platform/ui/Camera.h"
#include "platform/ui/touch/Touches.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/avatars/warriors/UIWarriorUpgrade.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/battle/prepare/UIFormationSlot.h"
#include "ui/battle/prepare/UIPopSelectAvatar.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIBattleGroup)

UIBattleGroup* UIManager::ShowUIBattleGroup() { return Show<UIBattleGroup>(); }
UIBattleGroup* UIManager::ShowUIBattleGroupHero() { return Show<UIBattleGroup>({.Template = "UIBattleGroupHero"}); }

// Shows the formation that the tribe uses now. Updates it when the server has confirmed a change, and when the panel of
// a warrior closes.
void UIBattleGroup::Start() {
  ShowMask();
  UIGameBehavier::Start();
  MyTribe = AccountInfo::MyTribe();
  if (!MyTribe) return;

  Listen(AvatarMessages::OnAddAvatarToPositionData, [this](int group_id) {
    const bool is_choosing_position = m_chosen != nullptr;  // the slots wiggle now; ShowFormation would stop that
    if (group_id == MyTribe->CurFormationID && !is_choosing_position) ShowFormation();
  });
  Listen(UIWarriorUpgrade::OnUIWarriorUpgradeOpened, [this](UIWarriorUpgrade&, bool opened) {
    if (opened) return;
    ShowFormation();  // the warrior may be stronger now, or newly recruited and on a free position
    // Removes the cards of warriors who are in the formation now (m_group_ids).
    for (const auto& [proto_id, id] : m_group_ids) RemoveCard(proto_id);
    ArrangeCards();
  });
  if (UIScrollViewItems) Listen(UIScrollViewItems->OnDragStarted, &UIBattleGroup::ClosePopSelect);
  FillWidgets(BtnBattleTypeList, BattleTypesList, [](Button& button, AvatarBattleType type) {
    SetText(button.GetBelow<Label>(), Texts::Get(type.Name()));
  });
  Formations::ShowFood(UILabelFood, UILabelFoodRecover, *MyTribe);
  CreateSlots();
  const AvatarBattleType first_filter = BattleTypesList.empty() ? AvatarBattleType() : BattleTypesList.front();
  DoChangeGroup(MyTribe->CurFormationID, first_filter);
  OnUIBattleGroupOpened(*this, /*opened=*/true);
}

void UIBattleGroup::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIBattleGroupOpened(*this, false);
}

// --- formations and positions ---

// Creates an empty slot for each position of a formation.
void UIBattleGroup::CreateSlots() {
  const CommonData& common = CommonManager::MyCommonData();
  const int count = MyAvatarType == AvatarType::Warrior ? common.MaxFighterCount : common.MaxHeroCount;
  for (int i = 0; i < count; ++i) {
    UIFormationSlot* slot = m_group_slot_list.Add(PrefabSlot, GroupRoot);
    if (!slot) return;
    slot->Object().SetName(FormatText("Seat{0}", i));
    if (slot->MyAvatarItem && slot->MyAvatarItem->UIBtnMsgClick) {
      Listen(slot->MyAvatarItem->UIBtnMsgClick->OnClick, [this, slot] { OnClickGroupSlot(*slot); });
    }
  }
  RowRoot(GroupRoot).Arrange();
}

// Shows a formation and uses it for battles from now on. `filter` is the kind of warriors that the panel offers.
void UIBattleGroup::DoChangeGroup(int group_id, AvatarBattleType filter) {
  if (!MyTribe) return;
  if (CanSend()) {  // otherwise the present formation stays
    MyTribe->ChangeCurrentGroup(group_id);
    AvatarMessages::SubmitChangeAvatarGroup(group_id);
  }
  CurrentAvatarBattleType = filter;
  EndChoice();
  ShowFormation();
  RebuildCards();
  ShowButtons();
  ShowSkill();
}

void UIBattleGroup::ChangeFilter(AvatarBattleType filter) {
  if (MyTribe && filter != CurrentAvatarBattleType) DoChangeGroup(MyTribe->CurFormationID, filter);
}

// Returns the avatar on each position of the present formation, or null for a free position.
std::vector<AvatarInst*> UIBattleGroup::AvatarsByPosition() const {
  std::vector<AvatarInst*> avatars(m_group_slot_list.size());
  for (const PositionInst* position : MyTribe->GetGroupPositions(MyTribe->CurFormationID, MyAvatarType)) {
    const bool has_slot = position->Position >= 0 && position->Position < std::ssize(avatars);
    // There can be a second, empty record for the same position. It must not overwrite the avatar.
    if (has_slot && position->MyAvatarInst()) avatars[position->Position] = position->MyAvatarInst();
  }
  return avatars;
}

// Shows the warriors of the formation, their total strength and their average cost.
void UIBattleGroup::ShowFormation() {
  const std::vector<AvatarInst*> avatars = AvatarsByPosition();
  m_group_ids.clear();
  std::vector<AvatarInst*> one_of_each_kind;
  double total_cost = 0;
  for (int i = 0; i < std::ssize(avatars); ++i) {
    AvatarInst* avatar = avatars[i];
    m_group_slot_list[i]->Create(avatar, i);
    // CanLord: players can have such a warrior. Permanent: the player has this one for good.
    const bool is_players_own = avatar && avatar->Permanent && avatar->MyData() && avatar->MyData()->CanLord;
    if (!is_players_own) continue;
    const bool is_new_kind = m_group_ids.emplace(avatar->ProtoID, avatar->ID).second;
    if (!is_new_kind) continue;
    one_of_each_kind.push_back(avatar);
    total_cost += avatar->CurCost();
  }
  const auto kinds = static_cast<double>(one_of_each_kind.size());
  SetText(UILabelPoint, Formations::BattlePoint(one_of_each_kind));
  SetText(UILabelFoodAvg, one_of_each_kind.empty() ? 0 : RoundTo(total_cost / kinds, 1));
}

// Highlights the buttons of the present formation and of the present filter (battle type).
void UIBattleGroup::ShowButtons() {
  constexpr const char *Highlighted = "gaolianganniu", *Plain = "xuanxianganniu";  // names of pictures
  const auto highlight = [](const std::vector<Ref<Button>>& buttons, int chosen) {
    for (int i = 0; i < std::ssize(buttons); ++i) {
      const bool is_chosen = i == chosen;
      buttons[i]->SetNormalSprite(is_chosen ? Highlighted : Plain);
      if (Tween* slide = buttons[i]->Get<TweenPosition>()) slide->Play(/*forward=*/is_chosen);  // formations only
    }
  };
  highlight(BtnGroupList, MyTribe->CurFormationID);
  highlight(BtnBattleTypeList, CurrentAvatarBattleType);
}

// Shows the skill that the chief uses with the present formation. He can have one skill for each formation.
void UIBattleGroup::ShowSkill() {
  const AvatarInst* chief = MyTribe->MasterAvatarInst();
  const int group = MyTribe->CurFormationID;
  const bool has_slot = chief && group >= 0 && group < std::ssize(chief->CurSkillIDs);
  const SkillData* skill = has_slot ? DataBank().GetSkillData(chief->CurSkillIDs[group]) : nullptr;
  SetShown(UISpriteSkill, skill != nullptr);
  if (skill) SetSprite(UISpriteSkill, skill->Icon);
}

void UIBattleGroup::OnClickSkillIcon() {
  CloseUI();
  UIManager::ShowUIHero();
}

// --- choosing warriors ---

// Puts a warrior on a position of the present formation, here and on the server. Returns false if that is impossible.
bool UIBattleGroup::Place(AvatarInst& avatar, const UIFormationSlot& slot) {
  const int group = MyTribe->CurFormationID;
  if (!CanSend() || !MyTribe->AddAvatarToPosition(avatar, group, slot.CurIndex)) return false;
  AvatarMessages::SubmitAvatarInstChangePosition(group, avatar.ID, slot.CurIndex);
  Common::PlaySound("Sounds/Select");
  ShowFormation();
  OnUIBattleGroupChangePosition(*this, true, avatar);
  return true;
}

// Adds the card's warrior to the formation. If no position is free, lets the player tap the warrior to replace.
void UIBattleGroup::DoSelectItem(UIAvatarItem& item) {
  EndChoice();
  AvatarInst* avatar = item.MyInst;
  if (!avatar) return;
  const UIFormationSlot* free_slot = m_group_slot_list.Find([](const UIFormationSlot& slot) { return !slot.MyInst; });
  if (!free_slot) {
    m_chosen = avatar;  // OnClickGroupSlot puts him on the position that the player taps
    Warn("FormationFull");
    HighlightSlots();
    return;
  }
  const bool is_placed = Place(*avatar, *free_slot);
  if (!is_placed) return;
  RemoveCard(avatar->ProtoID);
  ArrangeCards();
}

// The player has tapped a position. If he has chosen a new warrior before, the new one takes this position; else the
// details of the present warrior are shown.
void UIBattleGroup::OnClickGroupSlot(UIFormationSlot& slot) {
  AvatarInst* chosen = m_chosen;
  AvatarInst* replaced = slot.MyInst;
  EndChoice();
  if (!chosen) return DoShowInfo(*slot.MyAvatarItem);
  if (!Place(*chosen, slot)) return;
  RenewCard(replaced);
  RenewCard(chosen);
}

// Lets all positions wiggle and glow, to show that the player has to choose one.
void UIBattleGroup::HighlightSlots() {
  for (const Ref<UIFormationSlot>& slot : m_group_slot_list) {
    slot->PlayTweenRotation(/*play=*/true);
    m_item_effects.push_back(EffectManager::CreateEffect(PrefabEffectWarrior, &slot->Object()));
  }
}

// Ends the choice of a position: the slots stop wiggling and glowing, and the list of cards can be scrolled again.
void UIBattleGroup::EndChoice() {
  ClosePopSelect();
  m_chosen = nullptr;
  if (UIScrollViewItems) UIScrollViewItems->SetOn(true);
  for (const Ref<UIFormationSlot>& slot : m_group_slot_list) slot->PlayTweenRotation(/*play=*/false);
  for (const Ref<EffectBase>& effect : m_item_effects) {
    if (effect) effect->RemoveEffect();
  }
  m_item_effects.clear();
}

// --- dragging ---

void UIBattleGroup::OnDragStart() {
  EndChoice();
  if (UIScrollViewItems) UIScrollViewItems->SetOn(false);
  HighlightSlots();
}

// The player has dragged a copy of a card, and drops it now. The card's warrior takes the position under the finger, if
// possible.
void UIBattleGroup::OnDragComplete(UIAvatarItem& pressed, UIAvatarItem& copy) {
  constexpr float GlidingSeconds = 0.3f;
  const RecordPtr<AvatarInst> dragged = pressed.MyInst;
  LogLine(dragged->Name + " drag done");
  EndChoice();  // the positions stop wiggling and glowing, and the list of cards can be scrolled again
  const UIFormationSlot* slot = SlotUnderFinger(copy);
  const RecordPtr<AvatarInst> replaced = slot ? slot->MyInst : nullptr;
  if (replaced) LogLine(replaced->Name + " match the drag item.");
  const bool is_placed = slot && Place(*dragged, *slot);

  // If the warrior has taken a free position, the copy glides there. Otherwise it glides back to the list.
  if (is_placed && !replaced) {
    copy.ResetDragCopyStatus(slot->Object().WorldPosition(), GlidingSeconds);
  } else {
    if (is_placed) copy.Create(replaced);  // shows the replaced warrior, who returns to the list
    copy.ResetDragCopyStatus(pressed.UISpriteIcon->Object().WorldPosition(), GlidingSeconds);
  }
  // Runs when the copy has stopped gliding. `card_in_list` is the card that was copied.
  Listen(copy.OnUIAvatarItemDragCopyMoveBackDone, [=, this](UIAvatarItem* card_in_list) {
    if (card_in_list) card_in_list->SetItemComponetStatus(/*is_active=*/true);  // shows the parts hidden by the drag
    if (!is_placed) return;
    RenewCard(replaced);  // the replaced warrior can be chosen again
    RenewCard(dragged);   // the card of the new warrior is grey now
  });
}

// The position on which the player drops a dragged card, or null.
UIFormationSlot* UIBattleGroup::SlotUnderFinger(const UIAvatarItem& copy) const {
  const float reach = copy.UISpriteIconBG ? static_cast<float>(copy.UISpriteIconBG->Width()) / 2 : 60;
  const Vec3 finger = Camera::FromPixels(Touches::Position());
  return m_group_slot_list.Find([&](const UIFormationSlot& slot) {
    const Vec2 off = slot.Object().WorldPlacement().ToLocal({finger.x, finger.y});
    return std::abs(off.x) <= reach && std::abs(off.y) <= reach;
  });
}
