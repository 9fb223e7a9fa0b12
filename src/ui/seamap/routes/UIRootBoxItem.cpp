#include "ui/seamap/routes/UIRootBoxItem.h"

#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/widgets/Looks.h"
#include "data/rows/ProductData.h"
#include "data/rows/TaskRows.h"
#include "model/tasks/BoxInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/TaskMessages.h"
#include "platform/base/Log.h"
#include "platform/base/Random.h"
#include "ui/seamap/map/MapGuide.h"
#include "ui/seamap/map/SeaMap.h"
#include "ui/seamap/map/UITaskBoard.h"
#include "ui/seamap/routes/UIBoat.h"
#include "world/HomeManager.h"

COMPONENT(UIRootBoxItem)

namespace {

constexpr int PirateDialog = 2901, FirstTreasureDialog = 3001, TreasureDialogs = 2;

std::string_view TreasurePicture(const ProductStacks& products) {
  const ProductData* first = products.empty() ? nullptr : products.front().MyData();
  const ProductType type = first ? first->MyType() : ProductType();
  if (type == ProductType::Woods) return "FloatWood";
  return type == ProductType::DNA || type == ProductType::Spirit ? "FloatBottle" : "FloatBox";
}

}  // namespace

// Puts the treasure or the pirates on the map, hidden until a boat reaches them.
void UIRootBoxItem::Create(TaskInst& task, BoxInst& box) {
  m_task_inst = &task;
  MyInst = &box;
  Listen(TaskMessages::OnBoxInstGetRewardData, &UIRootBoxItem::OnBoxInstGetRewardData);
  const bool is_treasure = box.Type == BoxType::Treature;
  const std::optional<Vec2> place = is_treasure ? PlaceOfTreasure() : PlaceOfPirate();
  m_has_place = place.has_value();  // otherwise the box stays hidden
  if (!place) Log::Write(LogLevel::Warning, FormatText("Box {0} has no place on route {1}", box.ID, task.ProtoID));
  Object().Position = SeaMap::ToPosition(place.value_or(Vec2()));
  ShowPicture(UISpriteBG, is_treasure ? TreasurePicture(box.Products()) : "Pirate0");
  if (is_treasure) LetFloat();
  Object().Show(false);
  UpdateStatus();  // shows the box if the task's boat has already reached it
}

// Lets the treasure move up and down on the waves.
void UIRootBoxItem::LetFloat() {
  constexpr float Seconds = 2, Height = 15;
  PrefabEffectFloatingBox.Create(&Object());
  TweenPosition::Begin(UISpriteBG->Object(), Seconds, {}, {0, Height, 0}).Style = TweenStyle::PingPong;
}

// Closes the dialog that offers a battle with the pirates.
void UIRootBoxItem::Destroyed() {
  if (m_battle_offer) m_battle_offer->Object().Destroy();
}

// Shows the treasure or the pirates if a boat has reached them.
void UIRootBoxItem::UpdateStatus() {
  const UIBoat* boat = TaskBoard().FindBoat(m_task_inst->ProtoID);
  const bool is_under_way = boat && boat->IsMoving();
  // CurRootSpot counts a leg as soon as the boat sets out.
  const int reached_position = m_task_inst->CurRootSpot - (is_under_way ? 1 : 0);
  // When the whole route is explored, CurRootSpot is 0 again, but the treasure on the route must still appear.
  const bool is_treasure_of_explored_route =
      MyInst->Type == BoxType::Treature && m_task_inst->FinishStars > 0 && !IsFromGoldTransport();
  if (!Object().IsShownSelf() && (reached_position >= MyInst->Position || is_treasure_of_explored_route)) Appear();
}

bool UIRootBoxItem::IsFromGoldTransport() const {
  return m_task_inst->MyData()->EventTypeValue == TaskEventType::Transport;
}

// Treasure floats half-way between its point on the route and the place for an island beside this point.
std::optional<Vec2> UIRootBoxItem::PlaceOfTreasure() const {
  const std::optional<Vec2> point = UITaskBoard::PlaceOfRoot(m_task_inst->ProtoID, MyInst->Position);
  const std::optional<Vec2> island = UITaskBoard::PlaceOfIsland(m_task_inst->ProtoID, MyInst->Position);
  return point && island ? std::optional(Lerp(*point, *island, 0.5f)) : std::nullopt;
}

// Pirates appear on the boat's route, one point ahead of the boat. A port's boat sails to the port's first island.
std::optional<Vec2> UIRootBoxItem::PlaceOfPirate() const {
  const TaskData* child = SeaMap::FirstChildRow(m_task_inst->ProtoID);
  const bool has_route = child && child->RootStep > 0;
  return UITaskBoard::PlaceOfRoot(has_route ? child->ID : m_task_inst->ProtoID, MyInst->Position + 1);
}

void UIRootBoxItem::Appear() {
  if (!m_has_place) return;
  Object().Show(true);
  if (Tween* fade = UISpriteBG->Get<TweenAlpha>()) fade->Restart();
  TaskBoard().ImmediatelyClearFog(SeaMap::PlaceOf(Object()));
}

// Shows the treasure or the pirates that a boat has reached.
void UIRootBoxItem::ShowRootBox() {
  Appear();
  const bool is_pirate = MyInst->Type == BoxType::Pirate;
  const auto react = [this] { OnClickBox(); };  // does what a tap on the box does
  if (is_pirate) {
    MapGuide::PlayStory(*this, PirateDialog, react);
  } else if (IsFromGoldTransport()) {
    const int random_dialog = FirstTreasureDialog + Random::Shared().Next(0, TreasureDialogs);
    MapGuide::PlayStory(*this, random_dialog, react);
  }  // otherwise, an exploring boat has found treasure, which waits for a tap
  Common::PlaySound(is_pirate ? AudioClipPirate : AudioClipEvent);
  OnRootBoxShowed(*this);
}

// Collects the treasure, or offers a battle with the pirates.
void UIRootBoxItem::OnClickBox() {
  if (MyInst->Type == BoxType::Pirate) return OfferBattle();
  if (!m_reward_request)
    m_reward_request = TaskMessages::SubmitGetBoxInstRewards(MyInst->ID, PayWith::GoodsAndDiamonds);
}

void UIRootBoxItem::OnPurchaseConfirmOrder() {
  if (m_reward_request || !CanSend() || !MyInst->GetRewards(PayWith::GoodsAndDiamonds)) return;
  m_reward_request = TaskMessages::SubmitGetBoxInstRewards(MyInst->ID, PayWith::GoodsAndDiamonds);
}

void UIRootBoxItem::OfferBattle() {
  ConfirmDlg* dialog =
      Common::CreateConfirmDialog(Texts::Get("PirateTitle"), Texts::Get("PirateTips"), Texts::Get("ForceBattle"));
  m_battle_offer = dialog;
  if (!dialog) return;
  TaskBoard().ListenOnce(dialog->OnDlgConfirm, [box = MyInst](bool confirmed) {
    if (confirmed) TaskBoard().OnBeginBoxBattle(*box);
  });
}

// Shows what was in the box, and removes the box from the map.
void UIRootBoxItem::OnBoxInstGetRewardData(int box_inst_id, const ProductStacks& rewards) {
  if (box_inst_id != MyInst->ID || rewards.empty() || IsDying()) return;
  const bool needs_panel = rewards.size() > 1 || IsFromGoldTransport();
  if (needs_panel) {
    UIManager::ShowPopGetReward(rewards);
  } else {
    ShowGain(rewards.front());
  }
  BoxInfo::RemoveInst(*MyInst, /*delete_db=*/true);
  Object().Destroy();
}

void UIRootBoxItem::ShowGain(const ProductStack& reward) const {
  if (!TaskBoard().IsOpened() || !reward.MyData()) return;
  Common::CreateFloatUpTextBig(nullptr, TaskBoard().TaskRoot.Get(), Object().Position, Palette::White,
                               reward.MyData()->Name, static_cast<float>(reward.Count));
  if (HomeManager::Instance) HomeManager::Instance->ShowFloatUpResources(reward.ProtoID, Object().WorldPosition());
}
