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

bool HoldsBomb(int bomb_id) {
  const TribeInst* tribe = AccountInfo::MyTribe();
  return tribe && tribe->GetRemainProductStorage(bomb_id) > 0;
}

// What every egg brings, whatever else is in it.
void ShowSureReward(int bomb_id, const Ref<UIPriceItem>& of_one, const Ref<UIPriceItem>& of_group) {
  const ProductData* bomb = DataBank().GetProductData(bomb_id);
  if (!bomb) return;
  if (of_one) of_one->Create({bomb->ResourceID1, bomb->ResourceNum1});
  if (of_group) of_group->Create({bomb->ResourceID1, MultiplySaturating(bomb->ResourceNum1, EggBreak::GroupSize)});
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

void UIBombBoard::ShowFreeBombs(TribeInst& tribe) {
  const int left_today = tribe.GetRemainFreeSmallBombCountToday();
  FreeSmall = left_today > 0 && tribe.RemainFreeSmallBombTime() <= 0;
  FreeBig = tribe.RemainFreeBigBombTime() <= 0;
  SetShown(UILabelFreeSmallTips, FreeSmall);
  SetShown(UILabelFreeBigTips, FreeBig);
  SetText(UILabelFreeSmallTips, Texts::Get("FreeSmallBombCount"),
          Common::GetRemainNumStringLine(left_today, CommonManager::MyCommonData().FreeSmallBombCountDaily));
  CountDown(m_small_countdown, UILabelFreeTimeSmall, SmallBomb, !FreeSmall && left_today > 0);
  CountDown(m_big_countdown, UILabelFreeTimeBig, BigBomb, !FreeBig);
}

void UIBombBoard::CountDown(Countdown& countdown, const Ref<Label>& label, int bomb_id, bool is_coming) {
  SetShown(label, is_coming);
  if (!is_coming) return countdown.Stop();
  countdown.Start(
      *this, [bomb_id] { return AccountInfo::MyTribe() ? AccountInfo::MyTribe()->GetRemainFreeBombTime(bomb_id) : 0; },
      [label](int seconds) { ShowTime(label, seconds); }, [this] { UpdateStatus(); });
}

void UIBombBoard::ShowPrices(const TribeInst& tribe) {
  const auto show = [&tribe](const Ref<UIPriceItem>& chip, const Blow& blow, bool is_free = false) {
    const auto price =
        blow.UseBomb ? ProductStack{blow.BombID, 1} : tribe.GetBombPrice(blow.BombID, blow.OnGroup, blow.Count);
    if (chip && price) EggBreak::ShowPrice(*chip, *price, is_free);
  };
  const bool has_huge_bomb = HoldsBomb(HugeBomb);
  show(UIPriceItemSmallBomb, {.BombID = SmallBomb, .UseBomb = HoldsBomb(SmallBomb)}, FreeSmall);
  show(UIPriceItemSmallBombEx, {.BombID = SmallBomb, .OnGroup = true});
  show(UIPriceItemBigBomb, {.BombID = BigBomb}, FreeBig);
  show(UIPriceItemBigBombEx, {.BombID = HugeBomb, .UseBomb = has_huge_bomb, .OnGroup = true});
  show(UIPriceItemBigBombEx100, {.BombID = HugeBomb, .UseBomb = has_huge_bomb, .OnGroup = true, .Count = 10});
  show(UIPriceItemBigBombEx1000, {.BombID = HugeBomb, .UseBomb = has_huge_bomb, .OnGroup = true, .Count = 100});
}

void UIBombBoard::OnClickSmallBomb() {
  BreakEggs({.BombID = SmallBomb, .UseBomb = !FreeSmall && HoldsBomb(SmallBomb)});
}
void UIBombBoard::OnClickSmallBombEx() { BreakEggs({.BombID = SmallBomb, .OnGroup = true}); }
void UIBombBoard::OnClickBigBomb() { BreakEggs({.BombID = BigBomb}); }
void UIBombBoard::BreakGroups(int count) {
  BreakEggs({.BombID = HugeBomb, .UseBomb = HoldsBomb(HugeBomb), .OnGroup = true, .Count = count});
}

void UIBombBoard::BreakEggs(const Blow& blow) {
  if (MyOwner) {
    MyOwner->TryBreakEgg(blow.BombID, blow.UseBomb, blow.OnGroup, blow.Count);
    return CloseUI();
  }
  const auto submit = blow.Count == 1    ? ActivityMessages::SubmitDoBreakEgg
                      : blow.Count == 10 ? ActivityMessages::SubmitDoBreakEgg2
                                         : ActivityMessages::SubmitDoBreakEgg3;
  submit(blow.BombID, blow.UseBomb, blow.OnGroup);
}
