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

// Returns an order to break groups of ten eggs. A single huge bomb pays for all groups. If the tribe has no huge bomb,
// the player pays with diamonds.
EggBreak::Order OrderWithHugeBomb(int groups) {
  return {.BombID = HugeBomb, .UseItem = HasBomb(HugeBomb), .Group = true, .Count = groups};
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
  ShowFreeSmallBombs(*tribe);
  ShowFreeBigBombs(*tribe);
  ShowPrices(*tribe);
}

// Shows how many free small bombs are left today, or the time until the next one.
void UIBombBoard::ShowFreeSmallBombs(TribeInst& tribe) {
  const int left_today = tribe.GetRemainFreeSmallBombCountToday();
  const int free_each_day = CommonManager::MyCommonData().FreeSmallBombCountDaily;
  FreeSmall = left_today > 0 && tribe.RemainFreeSmallBombTime() <= 0;  // a small bomb is free now
  SetShown(UILabelFreeSmallTips, FreeSmall);
  SetText(UILabelFreeSmallTips, Texts::Get("FreeSmallBombCount"),
          Common::GetRemainNumStringLine(left_today, free_each_day));
  const bool is_free_later_today = left_today > 0 && !FreeSmall;
  ShowTimeToFreeBomb(m_small_countdown, UILabelFreeTimeSmall, SmallBomb, is_free_later_today);
}

void UIBombBoard::ShowFreeBigBombs(const TribeInst& tribe) {
  FreeBig = tribe.RemainFreeBigBombTime() <= 0;
  SetShown(UILabelFreeBigTips, FreeBig);
  ShowTimeToFreeBomb(m_big_countdown, UILabelFreeTimeBig, BigBomb, /*is_free_later=*/!FreeBig);
}

void UIBombBoard::ShowTimeToFreeBomb(Countdown& countdown, const Ref<Label>& label, int bomb_id, bool is_free_later) {
  SetShown(label, is_free_later);
  if (!is_free_later) return countdown.Stop();
  countdown.Start(
      *this, [bomb_id] { return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->GetRemainFreeBombTime(bomb_id) : 0; },
      [label](int seconds) { ShowTime(label, seconds); }, [this] { UpdateStatus(); });
}

// Shows on the buttons what it costs to break eggs: money, diamonds or a bomb from the tribe's stock.
void UIBombBoard::ShowPrices(const TribeInst& tribe) {
  const auto show_price = [&tribe](const Ref<UIPriceItem>& label, const EggBreak::Order& eggs, bool is_free = false) {
    std::optional<ProductStack> price = tribe.GetBombPrice(eggs.BombID, eggs.Group, eggs.Count);
    if (eggs.UseItem) price = ProductStack{eggs.BombID, 1};  // one bomb pays for any number of eggs
    if (label && price) EggBreak::ShowPrice(*label, *price, is_free);
  };
  show_price(UIPriceItemSmallBomb, {.BombID = SmallBomb, .UseItem = HasBomb(SmallBomb)}, FreeSmall);
  // With Group, the player breaks a group of ten eggs instead of a single one.
  show_price(UIPriceItemSmallBombEx, {.BombID = SmallBomb, .Group = true});
  show_price(UIPriceItemBigBomb, {.BombID = BigBomb}, FreeBig);
  show_price(UIPriceItemBigBombEx, OrderWithHugeBomb(/*groups=*/1));
  show_price(UIPriceItemBigBombEx100, OrderWithHugeBomb(/*groups=*/10));
  show_price(UIPriceItemBigBombEx1000, OrderWithHugeBomb(/*groups=*/100));
}

void UIBombBoard::OnClickSmallBomb() { BreakEggs({.BombID = SmallBomb, .UseItem = !FreeSmall && HasBomb(SmallBomb)}); }
void UIBombBoard::OnClickSmallBombEx() { BreakEggs({.BombID = SmallBomb, .Group = true}); }
void UIBombBoard::OnClickBigBomb() { BreakEggs({.BombID = BigBomb}); }
void UIBombBoard::BreakGroups(int groups) { BreakEggs(OrderWithHugeBomb(groups)); }

// Lets the god hall break the eggs. If there is no god hall, sends the request to the server directly.
void UIBombBoard::BreakEggs(const EggBreak::Order& eggs) {
  if (MyOwner) {
    MyOwner->TryBreakEgg(eggs.BombID, eggs.UseItem, eggs.Group, eggs.Count);
    return CloseUI();
  }
  // The protocol has a message for each possible count.
  if (eggs.Count == 1) {
    ActivityMessages::SubmitDoBreakEgg(eggs.BombID, eggs.UseItem, eggs.Group);
  } else if (eggs.Count == 10) {
    ActivityMessages::SubmitDoBreakEgg2(eggs.BombID, eggs.UseItem, eggs.Group);
  } else {  // 100
    ActivityMessages::SubmitDoBreakEgg3(eggs.BombID, eggs.UseItem, eggs.Group);
  }
}
