#include "ui/home/boards/UIBombBoard.h"

#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "platform/base/Number.h"
#include "world/production/BuildingGodHall.h"

COMPONENT(UIBombBoard)

namespace {

constexpr int SmallBomb = CommonManager::SmallBombProtoID, BigBomb = CommonManager::BigBombProtoID,
              HugeBomb = CommonManager::HugeBombProtoID;

bool HasBomb(int bomb_id) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && tribe->GetRemainProductStorage(bomb_id) > 0;
}

// Each egg contains a guaranteed reward besides the random ones. Shows its amount for a single egg and for a group of
// eggs.
void ShowSureReward(int bomb_id, const Ref<UIPriceItem>& single_chip, const Ref<UIPriceItem>& group_chip) {
  const ProductData* bomb = DataBank().GetProductData(bomb_id);
  if (!bomb) return;
  const int group_count = MultiplySaturating(bomb->ResourceNum1, EggBreak::GroupSize);
  if (single_chip) single_chip->Create({bomb->ResourceID1, bomb->ResourceNum1});
  if (group_chip) group_chip->Create({bomb->ResourceID1, group_count});
}

}  // namespace

UIGameBehavier* UIManager::ShowUIBombBoard(GameBehaviour* mine) { return Show<UIBombBoard>(mine); }

void UIBombBoard::Create(GameBehaviour* owner) { MyOwner = dynamic_cast<BuildingGodHall*>(owner); }

void UIBombBoard::Start() {
  UIGameBehavier::Start();
  ShowMask();
  ShowSureReward(SmallBomb, UIPriceItemSmallBombReward, UIPriceItemSmallBombRewardEx);
  ShowSureReward(BigBomb, UIPriceItemBigBombReward, UIPriceItemBigBombRewardEx);
  Listen(CommonManager::OnNewDay, &UIBombBoard::UpdateStatus);
  UpdateStatus();
  OnUIBombBoardOpen(*this, true);
}

void UIBombBoard::Destroyed() {
  UIGameBehavier::Destroyed();
  OnUIBombBoardOpen(*this, false);
}

void UIBombBoard::UpdateStatus() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  ShowFreeBombs(*tribe);
  ShowPrices(*tribe);
}

// Shows which bombs the player can use for free now, and how long he has to wait for the next free one. Small bombs are
// free only a few times a day. After the last time, no waiting time is shown for them.
void UIBombBoard::ShowFreeBombs(TribeInst& tribe) {
  const int left_today = tribe.GetRemainFreeSmallBombCountToday();
  FreeSmall = left_today > 0 && tribe.RemainFreeSmallBombTime() <= 0;
  FreeBig = tribe.RemainFreeBigBombTime() <= 0;
  SetShown(UILabelFreeSmallTips, FreeSmall);
  SetShown(UILabelFreeBigTips, FreeBig);
  SetText(UILabelFreeSmallTips, Texts::Get("FreeSmallBombCount"),
          Common::GetRemainNumStringLine(left_today, CommonManager::MyCommonData().FreeSmallBombCountDaily));
  ShowTimeToFreeBomb(m_small_countdown, UILabelFreeTimeSmall, SmallBomb, /*has_to_wait=*/!FreeSmall && left_today > 0);
  ShowTimeToFreeBomb(m_big_countdown, UILabelFreeTimeBig, BigBomb, /*has_to_wait=*/!FreeBig);
}

void UIBombBoard::ShowTimeToFreeBomb(Countdown& countdown, const Ref<Label>& label, int bomb_id, bool has_to_wait) {
  SetShown(label, has_to_wait);
  if (!has_to_wait) return countdown.Stop();
  countdown.Start(
      *this, [bomb_id] { return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->GetRemainFreeBombTime(bomb_id) : 0; },
      [label](int seconds) { ShowTime(label, seconds); }, [this] { UpdateStatus(); });
}

// Shows the price on each button, in money or diamonds, unless the bomb is free. For single small bombs and for huge
// bombs, the price is a bomb from the stock if there is one.
void UIBombBoard::ShowPrices(const TribeInst& tribe) {
  const auto show = [&tribe](const Ref<UIPriceItem>& chip, const EggBreak::Order& order, bool is_free = false) {
    const auto price =
        order.UseItem ? ProductStack{order.HammerID, 1} : tribe.GetBombPrice(order.HammerID, order.Group, order.Count);
    if (chip && price) EggBreak::ShowPrice(*chip, *price, is_free);
  };
  const bool has_huge_bomb = HasBomb(HugeBomb);
  show(UIPriceItemSmallBomb, {.HammerID = SmallBomb, .UseItem = HasBomb(SmallBomb)}, FreeSmall);
  show(UIPriceItemSmallBombEx, {.HammerID = SmallBomb, .Group = true});
  show(UIPriceItemBigBomb, {.HammerID = BigBomb}, FreeBig);
  show(UIPriceItemBigBombEx, {.HammerID = HugeBomb, .UseItem = has_huge_bomb, .Group = true});
  show(UIPriceItemBigBombEx100, {.HammerID = HugeBomb, .UseItem = has_huge_bomb, .Group = true, .Count = 10});
  show(UIPriceItemBigBombEx1000, {.HammerID = HugeBomb, .UseItem = has_huge_bomb, .Group = true, .Count = 100});
}

void UIBombBoard::OnClickSmallBomb() {
  BreakEggs({.HammerID = SmallBomb, .UseItem = !FreeSmall && HasBomb(SmallBomb)});
}
void UIBombBoard::OnClickSmallBombEx() { BreakEggs({.HammerID = SmallBomb, .Group = true}); }
void UIBombBoard::OnClickBigBomb() { BreakEggs({.HammerID = BigBomb}); }
void UIBombBoard::BreakGroups(int count) {
  BreakEggs({.HammerID = HugeBomb, .UseItem = HasBomb(HugeBomb), .Group = true, .Count = count});
}

// Lets the god hall break the eggs, if it owns this panel. Otherwise sends the request from here. The server has a
// separate message for each of the counts 1, 10 and 100.
void UIBombBoard::BreakEggs(const EggBreak::Order& order) {
  if (MyOwner) {
    MyOwner->TryBreakEgg(order.HammerID, order.UseItem, order.Group, order.Count);
    return CloseUI();
  }
  if (order.Count == 1) {
    ActivityMessages::SubmitDoBreakEgg(order.HammerID, order.UseItem, order.Group);
  } else if (order.Count == 10) {
    ActivityMessages::SubmitDoBreakEgg2(order.HammerID, order.UseItem, order.Group);
  } else {
    ActivityMessages::SubmitDoBreakEgg3(order.HammerID, order.UseItem, order.Group);
  }
}
