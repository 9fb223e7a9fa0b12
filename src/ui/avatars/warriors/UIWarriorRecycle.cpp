#include "ui/avatars/warriors/UIWarriorRecycle.h"

#include <algorithm>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/avatars/warriors/Roster.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIAvatarItem.h"

COMPONENT(UIWarriorRecycle)

namespace {

constexpr int RefineTicketProductID = 220001;

}  // namespace

UIGameBehavier* UIManager::ShowUIAvatarRecycle() { return Replace<UIWarriorRecycle>(); }

void UIWarriorRecycle::Created() {
  UIGameBehavier::Created();
  ShowMask();
}

void UIWarriorRecycle::Start() {
  Listen(AvatarMessages::OnRandomAtt, [this](AvatarInst& avatar) { UpdateAvatarItem(&avatar); });
  Listen(BuildingMessages::OnSellProductData, &UIWarriorRecycle::OnSellProductData);
  Listen(RecordEvents::OnGetTribeInstData, &UIWarriorRecycle::UpdateStatus);
  Cards::RefreshAfterReplies(*this, [this] { UpdateAvatarItem(m_avatar_inst); });
  UpdateStatus();
  UpdateCounters();
  UIGameBehavier::Start();
}

void UIWarriorRecycle::Step(float) { UpdateCounters(); }

// Lists all warriors of the tribe, and keeps the selected one if he still belongs to it.
void UIWarriorRecycle::UpdateStatus() {
  std::vector<AvatarInst*> warriors = Roster::Recruited(AvatarType::Warrior);
  std::ranges::stable_sort(warriors, {}, &AvatarInst::ProtoID);
  m_avatarinst_item_list.Rebuild(PrefabWarriorItem, AvatarRoot, warriors,
                                 [this](UIAvatarItem& card, AvatarInst* warrior) { FillCard(card, *warrior); });
  const bool is_still_there = std::ranges::find(warriors, static_cast<AvatarInst*>(m_avatar_inst)) != warriors.end();
  UpdateAvatarItem(is_still_there ? m_avatar_inst : nullptr);
}

// Shows a warrior on his card. A tap on the card selects him.
void UIWarriorRecycle::FillCard(UIAvatarItem& card, AvatarInst& warrior) {
  constexpr int Columns = 4;
  constexpr Vec2 Cell{140, 180};
  const auto [line, column] = std::div(PlaceOf(warrior), Columns);
  card.Object().Position = {Cell.x * static_cast<float>(column), -Cell.y * static_cast<float>(line), 0};
  card.Create(/*owner=*/nullptr, /*owner_ui=*/this, &warrior);
  Roster::NameCard(card, warrior.ProtoID);
  if (card.UIBtnMsgClick) Listen(card.UIBtnMsgClick->OnClick, [this, &card] { UpdateAvatarItem(card.MyInst); });
}

// Returns the warrior's place in the list, counted from 0. He keeps it as long as the panel is open. A new warrior gets
// a place at the end.
int UIWarriorRecycle::PlaceOf(const AvatarInst& warrior) {
  const auto found = std::ranges::find(m_places, warrior.ProtoID);
  const auto place = static_cast<int>(found - m_places.begin());
  if (found == m_places.end()) m_places.push_back(warrior.ProtoID);
  return place;
}

// Selects a warrior (null for none), and shows his attributes, the price of refining him (UIBtnFeed) and the refund for
// dismissing him (UIBtnRecycle).
void UIWarriorRecycle::UpdateAvatarItem(AvatarInst* avatar_inst) {
  const bool is_any_selected = avatar_inst != nullptr;
  const bool is_another = m_avatar_inst != avatar_inst;
  m_avatar_inst = avatar_inst;
  for (const Ref<UIAvatarItem>& card : m_avatarinst_item_list) card->ChangeSelection(card->MyInst == avatar_inst);
  SetShown(MyAvatarItem, is_any_selected);
  SetShown(UIBtnRecycle, is_any_selected);
  SetEnabled(UIBtnFeed, is_any_selected);
  SetEnabled(UIBtnFeed10, is_any_selected);
  SetShown(UIPriceItemReward2, is_any_selected);  // the price of refining
  if (MyAvatarItem && is_another) MyAvatarItem->Create(avatar_inst);
  ShowRefund();
  if (UIPriceItemReward2) UIPriceItemReward2->CreateCost({CommonManager::RefineStoneProductID, 1}, CostText::WithStock);
}

// Shows what the tribe gets if it dismisses the selected warrior.
void UIWarriorRecycle::ShowRefund() {
  const TribeInst* tribe = m_avatar_inst ? m_avatar_inst->MyTribeInst() : nullptr;
  const std::optional<ProductStack> refund = tribe ? tribe->GetAvatarRecycleProduct(*m_avatar_inst) : std::nullopt;
  SetShown(UIPriceItemReward, refund.has_value());
  if (!UIPriceItemReward || !refund) return;
  UIPriceItemReward->Create(*refund);
  SetText(UIPriceItemReward->UILabelCurrent, AccountInfo::MyStock(refund->ProtoID));
}

// If refining has a daily limit (FeedCount), shows the tickets in stock, today's refinements, and the limit. Otherwise
// shows "unlimited".
void UIWarriorRecycle::UpdateCounters() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const bool is_limited = tribe->FeedCount > 0;
  SetShown(xilianjuan, is_limited);
  SetText(UILabelAdFeedCount, is_limited ? "{0}" : "", AccountInfo::MyStock(RefineTicketProductID));
  SetText(UILabelFeedCount, is_limited ? "{0}/{1}" : "无限制", tribe->OrderFinishCountToday2, tribe->FeedCount);
}

void UIWarriorRecycle::OnSellProductData(int, int, bool ret) {
  if (ret) UpdateStatus();
}

// Dismisses the selected warrior, if the player confirms it. The question is necessary because the warrior's grades and
// stars are lost for good.
void UIWarriorRecycle::OnClickRecycle() {
  if (!m_avatar_inst) return;
  const std::string tips = FormatText(Texts::Get("DismissWarriorTips"), m_avatar_inst->MyData()->Name);
  ConfirmDlg* question = Common::CreateConfirmDialog(Texts::Get("DismissWarrior"), tips, /*icon_name=*/"",
                                                     Texts::Get("Confirm"), Texts::Get("Cancel"));
  if (!question) return;
  Listen(question->OnDlgConfirm, [id = m_avatar_inst->ProtoID](bool confirmed) {
    // Warriors are dismissed with the request that sells goods. Their ProtoID takes the place of the product's id.
    if (confirmed) BuildingMessages::SubmitSellProduct(id, 1, /*is_buy=*/false);
  });
}

// The server accepts a warrior's ID as well as his ProtoID.
void UIWarriorRecycle::OnClickFeed() {
  if (m_avatar_inst) Refine(m_avatar_inst->ID, 1);
}

void UIWarriorRecycle::OnClickFeed10() {
  if (m_avatar_inst) Refine(m_avatar_inst->ProtoID, 10);
}

// Refines a warrior this number of times, if the tribe has a stone for each time.
void UIWarriorRecycle::Refine(int id, int times) {
  const ProductData* stone = DataBank().GetProductData(CommonManager::RefineStoneProductID);
  if (stone && AccountInfo::MyStock(stone->ID) < times) return Warn("NotEnoughProduct", stone->Name);
  AvatarMessages::SubmitFeedAvatarByProduct(id, times);
}
