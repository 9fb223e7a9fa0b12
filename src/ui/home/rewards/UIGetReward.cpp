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

// Sets the rewards, which are shown a moment later. For rewards from eggs, shows at once the guaranteed reward of
// these eggs, and the price of breaking more.
void UIGetReward::Create(const ProductStacks& products, int hammer_id, bool group, int breaks) {
  m_rewards = products;
  m_hammer_id = hammer_id;
  m_is_group = group;
  const ProductData* hammer = DataBank().GetProductData(hammer_id);
  SetShown(UIPriceItemSure, hammer != nullptr);
  if (hammer && UIPriceItemSure) {
    const int eggs = EggBreak::EggsIn(breaks, group);
    UIPriceItemSure->Create({hammer->ResourceID1, MultiplySaturating(hammer->ResourceNum1, eggs)});
  }
  const TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !UIPriceItemAgain) return;
  const auto price = HasHammer() ? ProductStack{hammer_id, 1} : tribe->GetBombPrice(hammer_id, group, /*num=*/1);
  if (price) EggBreak::ShowPrice(*UIPriceItemAgain, *price);
}

// Whether the player can break the next eggs with a bomb from the stock. A small bomb from there only breaks single
// eggs.
bool UIGetReward::HasHammer() const {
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
  constexpr float SecondsWithoutButton = 3;  // a template without a close button closes automatically
  SetShown(UIBtnBox, false);
  EffectManager::CreateEffect(PrefabEffectStart, EffectRoot.Get());
  Common::PlaySound(AudioOnOpen);
  if (!UIBtnFinish) After(SecondsWithoutButton, &UIGetReward::OnClickClose);
  Run(ShowItems());
}

// Shows the rewards one after the other. A warrior is first presented on a screen of his own.
Routine UIGetReward::ShowItems() {
  constexpr std::size_t Many = 3;
  Newcomers newcomers;
  co_await Seconds(ShowItemDelay);
  SetShown(UITextureTopMany, m_rewards.size() >= Many);
  SetShown(UITextureTopFew, m_rewards.size() < Many);
  int placed = 0;
  for (ProductStack reward : m_rewards) {
    if (!reward.MyData()) continue;
    UIAvatarRecruit* recruit = newcomers.Present(reward, {});
    // The button that closes the warrior's screen gets the same place as this panel's close button, not that of the
    // button that breaks another egg. So a player who keeps tapping buys nothing by mistake.
    if (recruit && recruit->UIBtnContinue && UIBtnFinish) {
      recruit->UIBtnContinue->Object().Position.x = UIBtnFinish->Object().Position.x;
    }
    m_recruit_screen = recruit;
    while (m_recruit_screen) co_await NextFrame();
    ShowItem(reward, placed++);
    co_await Seconds(ItemDelayTime);
  }
  co_await Seconds(ItemDelayTime);
  SetShown(Cover, false);
  SetShown(UIBtnFinish, true);
  SetShown(UIBtnAgain, m_hammer_id > 0);
  OnGetRewardOpened(*this);
}

// Lets the reward fly to its place, in lines of five. `place` counts the rewards that were shown before.
void UIGetReward::ShowItem(const ProductStack& reward, int place) {
  constexpr int PerLine = 5;
  constexpr float HeightOfShortLine = -50, HeightOfStart = 200;
  UIPriceItem* item = PrefabItem.Create(ItemRoot.Get());
  if (!item) return;
  item->Create(reward);

  const auto [line, column] = std::div(place, PerLine);
  // A single reward appears in the middle.
  const int first_column = m_rewards.size() == 1 ? 0 : -PerLine / 2;
  const Vec3 target{ItemSize.x * static_cast<float>(first_column + column),
                    std::ssize(m_rewards) < PerLine ? HeightOfShortLine : -ItemSize.y * static_cast<float>(line)};
  item->Object().Position = target;
  if (const TweenPosition* flight = item->Get<TweenPosition>()) {
    const Vec3 start = (EffectRoot ? EffectRoot->Position : Vec3()) + Vec3{0, HeightOfStart};
    TweenPosition::Begin(item->Object(), flight->Duration, start, target);
  }
}

void UIGetReward::OnClickAgain() {
  m_breaks_again = m_hammer_id > 0;
  if (BuildingGodHall* hall = m_breaks_again ? FindGodHall() : nullptr) {
    hall->TryBreakEgg(m_hammer_id, /*use_item=*/HasHammer(), m_is_group, /*count=*/1);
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
