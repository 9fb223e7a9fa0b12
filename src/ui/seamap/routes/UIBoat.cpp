#include "ui/seamap/routes/UIBoat.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIDiamondInstead.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/TaskRows.h"
#include "model/tasks/BoxInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/TaskMessages.h"
#include "platform/ui/touch/Terms.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/map/UITaskItem.h"
#include "ui/seamap/routes/UIRootBoxItem.h"

COMPONENT(UIBoat)

void UIBoat::Created() {
  BoatBase::Created();
  Listen(TribeInfo::OnTribeProductsAdd, &UIBoat::UpdatePrices);
  Listen(TribeInfo::OnTribeProductsUse, &UIBoat::UpdatePrices);
  Listen(TaskMessages::OnTaskBoatGoForwardData, &UIBoat::OnTaskBoatGoForwardData);
  // Marks the boat as moving. Otherwise, Create would put the boat at its next stop at once.
  Listen(TaskInst::OnTaskBoatGoForward, [this](TaskInst& task) { m_is_moving |= &task == m_task_inst; });
}

void UIBoat::Create(TaskInst& task) {
  m_task_inst = &task;
  if (m_is_moving) return;
  m_boat_root_item = PlaceOnRoute(task.ProtoID, task.CurRootSpot, task.MyData()->ParentID);
  UpdatePrices();
}

std::vector<UIRootBoxItem*> UIBoat::BoxesHere() const {
  if (!m_boat_root_item) return {};
  return TaskBoard().GetBoxItems(m_task_inst->ID, m_boat_root_item->Position);
}

void UIBoat::UpdatePrices() {
  if (!UIGoPriceItem || !m_task_inst) return;
  SetShown(UIGoPriceItem, !m_is_moving && m_task_inst->FinishStars <= 0);
  UIGoPriceItem->CreateCost(m_task_inst->GetForwardResources());
  Terms* terms = UIBtnBoat ? UIBtnBoat->Get<Terms>() : nullptr;
  // The button's Terms component gives the player time to read the price. A moving boat shows no price.
  if (terms) terms->SetOn(!m_is_moving);
}

// --- a leg ---

// Lets the boat sail on. If pirates block it, offers a battle with them instead.
void UIBoat::OnClickBoat() {
  if (m_is_moving) return;
  TaskBoard().MoveCameraTo(Place());
  for (UIRootBoxItem* box : BoxesHere()) {
    if (box->MyInst->Type == BoxType::Pirate) return box->OnClickBox();
  }
  GoToNext();
}

// Requests the next leg of the route. The player pays, and the boat sails, when the server has confirmed it.
void UIBoat::GoToNext() {
  if (m_is_moving) return;
  if (!m_boat_root_item || m_task_inst->FinishStars > 0) return TryFinishBoat();
  TaskBoard().ClearAllInfo();
  TaskBoard().MoveCameraTo(Place());
  PayOrOfferDiamonds(*this, {m_task_inst->GetForwardResources()},
                     [this](PayWith pay_with) { TaskMessages::SubmitTaskInstForwardBoat(m_task_inst->ID, pay_with); });
}

// The server has allowed the next leg: lets the boat sail. `island` is an island found on this leg, or null.
void UIBoat::OnTaskBoatGoForwardData(TaskInst& task, IslandInst* island) {
  if (&task != m_task_inst) return;
  m_is_moving = false;  // SailWithCameraTo sets it again if the boat can sail
  m_island_ahead = island;
  Common::PlaySound(AudioClipGoForward);
  // When the last leg begins, CurRootSpot has already been reset to 0. The last leg ends at point RootStep.
  const bool is_last_leg = task.FinishStars > 0;
  const int next_point = is_last_leg ? task.MyData()->RootStep : task.CurRootSpot;
  m_boat_root_item = TaskBoard().FindBoatRootByPosition(task.ProtoID, next_point);
  if (!m_boat_root_item) return TryFinishBoat();  // the map has no such point
  TaskBoard().ImmediatelyClearFog(m_boat_root_item->Place());
  TaskBoard().UpdateMapBoard();
  const bool sails = SailWithCameraTo(m_boat_root_item->Place(), [this] { Arrive(); });
  if (!sails) CommonNetwork::BeginWarning(Texts::Get("Boat Can't Move!!!"), Color{1, 0, 0});
  UpdatePrices();
}

// Called when the boat has reached the end of a leg. Shows what it has found there.
void UIBoat::Arrive() {
  UpdatePrices();
  for (UIRootBoxItem* box : BoxesHere()) box->ShowRootBox();
  ShowIslandAhead();
  TaskBoard().UpdateMapBoard();
  TaskBoard().MoveCameraTo(Place());
  OnBoatStopGo(*this, *m_task_inst);
  TryFinishBoat();
}

// If the boat has found an island on this leg, raises OnGetIslandInstData. The map then shows the island's icon.
void UIBoat::ShowIslandAhead() {
  const RecordPtr<IslandInst> island = m_island_ahead;
  m_island_ahead = nullptr;
  if (island) TaskMessages::OnGetIslandInstData(*island);
}

// --- the end of the route ---

// If the boat has reached the island at the end of its route, shows the island's dialog, if any, and then the rewards.
void UIBoat::TryFinishBoat() {
  if (m_task_inst->FinishStars <= 0 || m_is_finishing) return;
  m_is_finishing = true;
  Common::PlaySound(AudioClipArrive);
  MapGuide::PlayStory(*this, m_task_inst->MyData()->OpenDialogID, [this] { FinishRoot(); });
}

// Shows the rewards for the whole route, and removes the boat.
void UIBoat::FinishRoot() {
  const ProductStacks rewards = m_task_inst->GetFinishBoatRewards();
  if (!rewards.empty()) UIManager::ShowPopGetReward(rewards);
  if (UITaskItem* item = TaskBoard().FindTaskItem(m_task_inst->ProtoID)) item->UpdateStatus();
  TaskBoard().RemoveBoat(*this);
  OnBoatFinishRoot(*this, *m_task_inst);
}
