#include "ui/seamap/ports/PortEventPanels.h"

#include "app/Common.h"
#include "app/panels/ConfirmDlg.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/TaskRows.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/ThroneInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/ports/PortEventItems.h"
#include "ui/seamap/ports/UIPortIcon.h"
#include "ui/seamap/routes/UIBoatTransport.h"
#include "world/HomeManager.h"

COMPONENT(UIPortEventInfoDiscover)
COMPONENT(UIPortEventInfoCarrier)
COMPONENT(UIPortEventInfoTransport)
COMPONENT(UIPortEventInfoMarket)
COMPONENT(UIPortEventInfoExplorer)

namespace {

UIPortIcon* IconOfPort(const TaskInst& port) {
  const UITaskItem* item = TaskBoard().FindTaskItem(port.ProtoID);
  return item ? dynamic_cast<UIPortIcon*>(item->MyIcon.Get()) : nullptr;
}

int FirstPriceOf(BoxInst* box) {
  const ProductStacks prices = box->Prices().value_or(ProductStacks());
  return prices.empty() ? 0 : prices.front().Count;
}

// Gives each ship a picture according to its price. If only one ship is left, it keeps its picture.
void ChoosePictures(const std::vector<BoxInst*>& ships_by_price) {
  if (ships_by_price.size() <= 1) return;
  int picture = 0;
  for (BoxInst* ship : ships_by_price) ship->MyIndex = picture++;
}

}  // namespace

// --- discover ---

// Shows the ships to choose from or, when one was sent out, only that ship and what it may find.
void UIPortEventInfoDiscover::ShowState(TaskState state) {
  SetText(UILabelInfo, Texts::Get(state == TaskState::Achieved ? "HasTaken" : "MayTake"));
  std::vector<BoxInst*> ships = MyInst->BoxInstList();
  std::ranges::stable_sort(ships, {}, FirstPriceOf);
  ChoosePictures(ships);
  if (state == TaskState::Waiting) {
    ShowTitle("SelectDiscoverItem");
    return CreateBoxItemList(ships);
  }
  m_obj_list.Clear();
  // Despite its name, CurEnermyTribeID is the ID of the record (BoxInst) that stands for the chosen ship.
  const int chosen_ship_id = MyInst->CurEnermyTribeID;
  ShowDetails(MyInst->FindBoxInst(chosen_ship_id));
  if (state == TaskState::Running) {
    ShowTitle("WaitDiscoverReturn");
    SetShown(UIBtnAchieve, true);  // a button that calls the ship back at once, for diamonds
    ShowRemainTime();
  } else if (state == TaskState::Achieved) {
    ShowTitle("DicoverFinish");
    SetShown(UIBtnFinish, true);  // a button that collects what the ship has found
  }
}

// Closes the panel. If the port has a story (WinDialogID), tells it, and then opens the panel again.
void UIPortEventInfoDiscover::OnEventStarted() {
  CloseUI();
  const int story = MyInst->MyData()->WinDialogID;
  UIPortIcon* icon = IconOfPort(*MyInst);
  if (story > 0 && icon) MapGuide::PlayStory(*icon, story, [icon] { icon->OnClickIcon(); });
}

// --- carrier ---

// Lets the player select a box by a tap, and shows the merchant's payment when a box is delivered.
void UIPortEventInfoCarrier::Created() {
  UIPortEventInfoBase::Created();
  for (const Ref<UIPortEventItemCarrier>& slot : BoxItemList) {
    if (slot->UIBtnIcon) Listen(slot->UIBtnIcon->OnClick, [this, slot] { OnClickBoxItem(*slot); });
  }
  Listen(TaskMessages::OnGoPortEventData, [this](int, int box_id, bool, const ProductStacks& payment) {
    for (const Ref<UIPortEventItemCarrier>& slot : BoxItemList) {
      if (slot->MyInst() && slot->MyInst()->ID == box_id) ShowPayment(*slot, payment);
    }
  });
}

// Shows what the merchant pays: a text for each product floats up from the slot.
void UIPortEventInfoCarrier::ShowPayment(UIPortEventItemCarrier& slot, const ProductStacks& payment) {
  constexpr float LineHeight = 40;
  Vec3 place;
  for (const ProductStack& each : payment) {
    if (each.MyData()) HomeManager::ShowGain(slot.Object(), place, each.MyData()->Name, each.Count);
    place.y += LineHeight;
  }
}

// Shows whether the merchant is on his way (Waiting), takes cargo (Running), or has got all of his cargo (Achieved).
void UIPortEventInfoCarrier::ShowState(TaskState state) {
  SetShown(EventGroup, state != TaskState::None);
  SetShown(UISpriteIdle, state == TaskState::None);  // a picture in place of the event
  SetSprite(UISpriteIdle, MyInst->MyData()->Icon);
  SetShown(UILabelSelectTips, state == TaskState::Running);
  SetShown(UILabelWaitTips, state == TaskState::Waiting);
  SetShown(ShipView, true);
  CreateRewardList(MyInst->PortEventFinishRewards());
  FillSlots(state);
  if (state == TaskState::Waiting) {
    ShowTitle("WaitCarrierCheckIn");
    SetShown(UIBtnStart, true);  // the player can pay diamonds, so that the ship arrives at once
    ShowRemainTime("CheckInTime");
  } else if (state == TaskState::Running) {
    ShowTitle("WaitCarrierCheckOut");
    SetShown(UIBtnAchieve, true);  // a button that lets the ship leave early
    ShowRemainTime("CheckOutTime");
  } else if (state == TaskState::Achieved) {
    ShowTitle("GetCarrierReward");
    SetShown(UIBtnFinish, true);  // a button that collects the reward
  }
}

// Shows the boxes of cargo that the merchant wants, in groups of three. Until his ship has arrived, shows only one box
// of each group.
void UIPortEventInfoCarrier::FillSlots(TaskState state) {
  constexpr std::size_t BoxesOfAKind = 3;
  const std::vector<BoxInst*> all = MyInst->BoxInstList();
  std::vector<BoxInst*> shown = all;
  const bool is_ship_at_sea = state == TaskState::Waiting;
  if (is_ship_at_sea) {
    shown.clear();
    for (std::size_t i = 0; i < all.size(); i += BoxesOfAKind) shown.push_back(all[i]);
  }
  FillWidgets(BoxItemList, shown, [this](UIPortEventItemCarrier& slot, BoxInst* box) {
    slot.Create(*MyInst, *box, UIPortEventItemBase::KeepPicture);
    slot.SetSelected(false);
  });
}

// Selects a box of cargo, and shows its details in place of the ship.
void UIPortEventInfoCarrier::OnClickBoxItem(UIPortEventItemBase& item) {
  if (MyInst->State != TaskState::Running) return;
  for (const Ref<UIPortEventItemCarrier>& slot : BoxItemList) slot->SetSelected(slot.Get() == &item);
  ShowDetails(item.MyInst());
  SetShown(UILabelSelectTips, !item.MyInst());
  SetShown(ShipView, !item.MyInst());
}

// Lets the merchant's ship leave early, if the player confirms it.
void UIPortEventInfoCarrier::OnClickAchieveWithoutDiamond() {
  ConfirmDlg* dialog =
      Common::CreateConfirmDialog(Texts::Get("CheckOutNow") + "?", "", "", Texts::Get("Yes"), Texts::Get("No"));
  if (!dialog) return;
  ListenOnce(dialog->OnDlgConfirm, [this](bool confirmed) {
    if (confirmed) TaskMessages::SubmitTryFinishPortEvent(MyInst->ID);
  });
}

// --- transport ---

// Shows the loads of gold to choose from, or how far the boat with the chosen load has come.
void UIPortEventInfoTransport::ShowState(TaskState state) {
  SetShown(VoyageGroup, state == TaskState::Running || state == TaskState::Achieved);
  SetShown(UIBtnGotoBoat, state == TaskState::Running);
  if (state == TaskState::Waiting) {
    ShowTitle("SelectTransportBoat");
    return CreateBoxItemList(LoadsToChooseFrom());
  }
  m_obj_list.Clear();
  ShowVoyage();
  if (state == TaskState::Running) {
    ShowTitle("InTransporting");
    ShowRemainTime();
  } else if (state == TaskState::Achieved) {
    ShowTitle("GetTransportReward");
    SetShown(UIBtnFinish, true);
  }
}

// Of the port's boxes, returns the loads of gold, but not the treasure on the boat's route.
std::vector<BoxInst*> UIPortEventInfoTransport::LoadsToChooseFrom() const {
  std::vector<BoxInst*> boxes = MyInst->BoxInstList();
  const auto is_on_route = [](const BoxInst* box) { return box->Position > 0; };
  std::erase_if(boxes, is_on_route);
  return boxes;
}

// Shows how much gold is still on board, and how much of the route the boat has sailed.
void UIPortEventInfoTransport::ShowVoyage() {
  const int gold_on_board = MyInst->Point;
  const float progress = Fraction(MyInst->CurRootSpot, MyInst->GetTotalRootStepsByParentIsland());
  SetText(UILabelPoint, gold_on_board);
  SetValue(UISliderProcess, progress);
  SeaMap::ShowPercent(UILabelProcess, CeilToInt(progress * 100));
}

// Closes the panel, and does what a tap on the boat does.
void UIPortEventInfoTransport::OnClickGotoBoat() {
  CloseUI();
  const UIPortIcon* icon = IconOfPort(*MyInst);
  if (icon && icon->MyBoatTransport()) icon->MyBoatTransport()->OnClickBoat();
}

// --- market ---

void UIPortEventInfoMarket::Created() {
  UIPortEventInfoBase::Created();
  Listen(TribeInfo::OnTribeProductsAdd, &UIPortEventInfoMarket::ShowStock);
  Listen(TribeInfo::OnTribeProductsUse, &UIPortEventInfoMarket::ShowStock);
}

void UIPortEventInfoMarket::ShowStock() {
  constexpr int Currency = CommonManager::ObsidianProductID;
  if (UIPriceTaoJin) UIPriceTaoJin->Create({Currency, SeaMap::MyTribe().GetRemainProductStorage(Currency)});
}

// Shows the traders' goods, and the time until the traders arrive or leave.
void UIPortEventInfoMarket::ShowState(TaskState state) {
  ShowStock();
  SetShown(UIBtnStart, state == TaskState::Waiting);  // the player can pay diamonds, so that the traders come at once
  SetShown(UIBtnFinish, state == TaskState::Running || state == TaskState::Achieved);  // sends the traders away
  if (m_has_new_state) CreateBoxItemList(MyInst->BoxInstList());  // otherwise the list is already there
  if (state == TaskState::Waiting) {
    ShowTitle("WaitMarketCheckIn");
    ShowRemainTime("CheckInTime");
  } else if (state == TaskState::Running) {
    ShowTitle("WaitCarrierCheckOut");  // the text says that a merchant ship is in the port
    ShowRemainTime("CheckOutTime");
  }
}

// Asks whether the player wants to buy the goods, if the traders are in the port and have not sold them yet.
void UIPortEventInfoMarket::OnClickBoxItem(UIPortEventItemBase& item) {
  const BoxInst* box = item.MyInst();
  if (MyInst->State != TaskState::Running || !box || box->State == BoxState::Finish) return;
  item.OfferTrade("MarketTitle", "MarketTips");
}

// --- explorer ---

// Updates the panel when the state of the island or its throne changes. Updates the texts about the throne each second.
void UIPortEventInfoExplorer::Created() {
  UIPortEventInfoBase::Created();
  Listen(BuildingMessages::OnGatherThroneRewardsData, [this](int throne_id, bool ok) {
    const int throne_of_island = MyInst->CurEnermyTribeID;  // despite its name, the ID of the island's throne
    if (ok && throne_id == throne_of_island) UpdateStatus();
  });
  Listen(RecordEvents::OnGetTaskInstData, [this](TaskInst& task) {
    if (&task == MyInst) UpdateStatus();  // another tribe may have taken the throne
  });
  Every(1, &UIPortEventInfoExplorer::ShowThrone);
}

// Shows how far the exploration of the island has come, and who holds its throne.
void UIPortEventInfoExplorer::ShowState(TaskState state) {
  const bool is_running = state == TaskState::Running, is_achieved = state == TaskState::Achieved;
  SetShown(UIBtnStart, state == TaskState::Waiting);
  SetShown(UIBtnContinue, is_running);
  SetShown(UISliderProcess, is_running || is_achieved);
  SetShown(UILabelProcess, is_running || is_achieved);
  if (is_achieved) {
    SetValue(UISliderProcess, 1);
    SetText(UILabelProcess, "100%");
  } else {
    ShowLevelsWon();
  }
  // An exploration does not end when its time is over: the player can still win levels. But no time is shown then.
  if (is_running && MyInst->RemainTime() > 0) ShowRemainTime();
  ShowThrone();
}

void UIPortEventInfoExplorer::ShowLevelsWon() {
  const std::size_t levels = DataBank().GetChildTaskByEventType(MyInst->ProtoID, TaskEventType::Explorer).size();
  const int won = MyInst->GetPortEventFinishCount();
  SetValue(UISliderProcess, Fraction(won, static_cast<double>(levels)));
  SetText(UILabelProcess, "{0}/{1}", won, levels);
}

// Shows which tribe holds the island's throne, for how long, and which rewards the throne brings.
void UIPortEventInfoExplorer::ShowThrone() {
  constexpr Color Red{1, 0.3f, 0.3f};
  const ThroneStatus throne(*MyInst);
  SetText(UILabelThroneName, throne.Name.empty() ? Texts::Get("none") : throne.Name);
  SetColor(UILabelThroneName, throne.IsHeldByRival ? Red : Palette::White);
  SetShown(UILabelNoThrone, !throne.IsMine);  // tells the player how he can win the throne
  SetShown(UISpriteThroneIcon, throne.IsTaken);
  SetShown(UILableThroneTime, throne.IsTaken);
  SetShown(UILabelThroneTimeTitle, throne.IsTaken);
  if (throne.Record) {
    SetSprite(UISpriteThroneIcon, SeaMap::PlayerIcon(throne.Record->MasterSex()));
    const float seconds_held = CommonManager::CompareDateTime(throne.Record->LastUpdateTime());
    ShowTime(UILableThroneTime, ToInt(seconds_held));
  }
  ShowThroneRewards(throne);
}

// The throne brings its tribe a reward every ThroneRewardTime seconds. Shows this reward, and what the player can
// collect now.
void UIPortEventInfoExplorer::ShowThroneRewards(const ThroneStatus& throne) {
  const int seconds_per_round = CommonManager::MyCommonData().ThroneRewardTime;
  const bool can_collect = throne.RoundsToGather > 0;
  SetText(UILabelNormalRewardTitle, Texts::Get("ThroneRewardTitle"), seconds_per_round / 60);
  ShowChips(NormalRewardList, throne.RewardsFor(/*rounds=*/1));
  CreateRewardList(throne.RewardsFor(throne.RoundsToGather));
  SetShown(UILabelCurRewardTitle, can_collect);
  SetShown(UIBtnFinish, can_collect);
  SetShown(UILableNextGatherTime, throne.IsMine && !can_collect);
  if (!throne.Record) return;
  const int seconds_since_last = ToInt(CommonManager::CompareDateTime(throne.Record->LastGatherTime()));
  ShowTime(UILableNextGatherTime, AmountLeft(seconds_per_round, seconds_since_last));
}

void UIPortEventInfoExplorer::OnClickContinue() {
  TaskBoard().TryPointNextChildTask(*MyInst);
  CloseUI();
}

void UIPortEventInfoExplorer::OnClickFinishWithoutDiamond() {
  const ThroneStatus throne(*MyInst);
  if (throne.RoundsToGather > 0) BuildingMessages::SubmitGatherThroneRewards(throne.Record->ID);
}
