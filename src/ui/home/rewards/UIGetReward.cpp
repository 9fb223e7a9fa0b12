#include "ui/home/rewards/UIGetReward.h"

#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "platform/base/Number.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "ui/avatars/UIAvatarRecruit.h"
#include "ui/common/Newcomers.h"
#include "world/WorldManager.h"
#include "world/production/BuildingGodHall.h"

COMPONENT(UIGetReward)

namespace {

BuildingGodHall* FindGodHall() {
  if (!WorldManager::Instance) return nullptr;
  const std::vector<Building*> halls = WorldManager::Instance->FindBuildingsByType(BuildingType::Recruit);
  return halls.empty() ? nullptr : dynamic_cast<BuildingGodHall*>(halls.front());
}

}  // namespace

UIGameBehavier* UIManager::ShowUIGetRewardEgg(const ProductStacks& products, int hammer_id, bool group, int breaks) {
  return Replace<UIGetReward>(products, hammer_id, group, breaks);
}

void UIManager::CloseUIGetReward() { Close<UIGetReward>(); }

void UIGetReward::Created() {
  UIGameBehavier::Created();
  SetShown(UIBtnFinish, false);
  SetShown(UIBtnAgain, false);
  SetShown(UITextureTopMany, false);
  SetShown(UITextureTopFew, false);
  if (ItemBG) ItemBG->Reset();
}

void UIGetReward::Create(const ProductStacks& products, int hammer_id, bool group, int breaks) {
  m_rewards = products;
  m_hammer_id = hammer_id;
  m_is_group = group;
  ShowSureReward(breaks);
  ShowPriceOfNextBreak();
}

// Each egg contains a guaranteed reward besides the random ones. Shows its amount for all broken eggs together.
void UIGetReward::ShowSureReward(int breaks) {
  const ProductData* bomb = DataBank().GetProductData(m_hammer_id);
  SetShown(UIPriceItemSure, bomb != nullptr);
  if (!bomb || !UIPriceItemSure) return;
  const int eggs = EggBreak::EggsIn(breaks, m_is_group);
  UIPriceItemSure->Create({bomb->ResourceID1, MultiplySaturating(bomb->ResourceNum1, eggs)});
}

// Shows what it costs to break more eggs.
void UIGetReward::ShowPriceOfNextBreak() {
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !UIPriceItemAgain) return;
  std::optional<ProductStack> price = tribe->GetBombPrice(m_hammer_id, m_is_group, /*num=*/1);
  if (HasBombInStock()) price = ProductStack{m_hammer_id, 1};
  if (price) EggBreak::ShowPrice(*UIPriceItemAgain, *price);
}

// Whether the player can break the next eggs with a bomb from the stock. Small bombs from the stock only break single
// eggs.
bool UIGetReward::HasBombInStock() const {
  const TribeInst* tribe = AccountInfo::MyTribe();
  const bool is_too_small = m_is_group && m_hammer_id == CommonManager::SmallBombProtoID;
  return tribe && !is_too_small && tribe->GetRemainProductStorage(m_hammer_id) > 0;
}

void UIGetReward::Start() {
  UIGameBehavier::Start();
  ShowMask();
  if (!UIBtnBox) return OpenBox();
  After(1, &UIGetReward::OpenBox);
}

void UIGetReward::OpenBox() {
  constexpr float SecondsWithoutButton = 3;  // a panel without a close button closes after this time
  SetShown(UIBtnBox, false);
  EffectManager::CreateEffect(PrefabEffectStart, EffectRoot.Get());
  Common::PlaySound(AudioOnOpen);
  if (!UIBtnFinish) After(SecondsWithoutButton, &UIGetReward::OnClickClose);
  Run(ShowItems());
}

// Shows the rewards one after the other, and then the buttons.
Routine UIGetReward::ShowItems() {
  constexpr std::size_t Many = 3;
  Newcomers newcomers;
  co_await Seconds(ShowItemDelay);
  SetShown(UITextureTopMany, m_rewards.size() >= Many);
  SetShown(UITextureTopFew, m_rewards.size() < Many);
  int index = 0;
  for (ProductStack reward : m_rewards) {
    if (!reward.MyData()) continue;
    PresentIfWarrior(reward, newcomers);
    while (m_recruit_screen) co_await NextFrame();  // until the player has closed the warrior's screen
    ShowItem(reward, index);
    ++index;
    co_await Seconds(ItemDelayTime);
  }
  co_await Seconds(ItemDelayTime);
  SetShown(Cover, false);  // from now on, a tap beside the panel closes it
  SetShown(UIBtnFinish, true);
  // The button for breaking more eggs appears if the rewards come from an egg.
  SetShown(UIBtnAgain, m_hammer_id > 0);
  OnGetRewardOpened(*this);
}

// If the reward is a warrior, opens the screen that presents him. If the tribe already has this warrior, `reward`
// becomes the goods that the tribe gets instead.
void UIGetReward::PresentIfWarrior(ProductStack& reward, Newcomers& newcomers) {
  UIAvatarRecruit* screen = newcomers.Present(reward, {});
  m_recruit_screen = screen;
  if (!screen || !screen->UIBtnContinue || !UIBtnFinish) return;
  // Puts UIBtnContinue in line with UIBtnFinish, so that one tap too many does not hit UIBtnAgain.
  screen->UIBtnContinue->Object().Position.x = UIBtnFinish->Object().Position.x;
}

// Lets the reward fly to its place.
void UIGetReward::ShowItem(const ProductStack& reward, int index) {
  constexpr float HeightOfStart = 200;
  UIPriceItem* item = PrefabItem.Create(ItemRoot.Get());
  if (!item) return;
  item->Create(reward);
  item->Object().Position = PlaceOf(index);
  if (const TweenPosition* flight = item->Get<TweenPosition>()) {
    const Vec3 start = (EffectRoot ? EffectRoot->Position : Vec3()) + Vec3{0, HeightOfStart};
    TweenPosition::Begin(item->Object(), flight->Duration, start, PlaceOf(index));
  }
}

// Returns the position of a reward. The rewards are shown in lines of five. A single reward is in the middle.
Vec3 UIGetReward::PlaceOf(int index) const {
  constexpr int PerLine = 5;
  constexpr float YOfShortLine = -50;  // y if there are fewer than five rewards
  const auto [line, column] = std::div(index, PerLine);
  const int first_column = m_rewards.size() == 1 ? 0 : -PerLine / 2;
  const float x = ItemSize.x * static_cast<float>(first_column + column);
  const bool is_first_line_short = std::ssize(m_rewards) < PerLine;
  return {x, is_first_line_short ? YOfShortLine : -ItemSize.y * static_cast<float>(line)};
}

void UIGetReward::OnClickAgain() {
  m_breaks_again = m_hammer_id > 0;
  if (BuildingGodHall* hall = m_breaks_again ? FindGodHall() : nullptr) {
    hall->TryBreakEgg(m_hammer_id, /*use_item=*/HasBombInStock(), m_is_group, /*count=*/1);
  }
  CloseUI();
}

void UIGetReward::CloseUI() {
  if (IsDying()) return;
  DestroyUI();
  OnGetRewardDestroy();
}

void UIGetReward::Destroyed() {
  UIGameBehavier::Destroyed();
  if (m_recruit_screen) m_recruit_screen->CloseUI();
  OnGetRewardFinish();
  const bool came_from_egg = m_hammer_id > 0;
  if (came_from_egg && !m_breaks_again && !Engine::IsLeavingScene()) UIManager::ShowUIBombBoard(FindGodHall());
}
