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
  if (of_one) of_one->Create({bomb->ResourceID1, bomb->ResourceNum1}, false);
  if (of_group)
    of_group->Create({bomb->ResourceID1, MultiplySaturating(bomb->ResourceNum1, EggBreak::GroupSize)}, false);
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
  const auto show = [&tribe](const Ref<UIPriceItem>& chip, int bomb_id, bool use_bomb, bool group, int count,
                             bool is_free = false) {
    const auto price = use_bomb ? ProductStack{bomb_id, 1} : tribe.GetBombPrice(bomb_id, group, count);
    if (chip && price) EggBreak::ShowPrice(*chip, *price, is_free);
  };
  show(UIPriceItemSmallBomb, SmallBomb, HoldsBomb(SmallBomb), false, 1, FreeSmall);
  show(UIPriceItemSmallBombEx, SmallBomb, false, true, 1);
  show(UIPriceItemBigBomb, BigBomb, false, false, 1, FreeBig);
  show(UIPriceItemBigBombEx, HugeBomb, HoldsBomb(HugeBomb), true, 1);
  show(UIPriceItemBigBombEx100, HugeBomb, HoldsBomb(HugeBomb), true, 10);
  show(UIPriceItemBigBombEx1000, HugeBomb, HoldsBomb(HugeBomb), true, 100);
}

void UIBombBoard::OnClickSmallBomb() { BreakEggs(SmallBomb, !FreeSmall && HoldsBomb(SmallBomb), false, 1); }
void UIBombBoard::OnClickSmallBombEx() { BreakEggs(SmallBomb, false, true, 1); }
void UIBombBoard::OnClickBigBomb() { BreakEggs(BigBomb, false, false, 1); }
void UIBombBoard::BreakGroups(int count) { BreakEggs(HugeBomb, HoldsBomb(HugeBomb), true, count); }

void UIBombBoard::BreakEggs(int bomb_id, bool use_bomb, bool group, int count) {
  if (MyOwner) {
    MyOwner->TryBreakEgg(bomb_id, use_bomb, group, count);
    return CloseUI();
  }
  const auto submit = count == 1    ? ActivityMessages::SubmitDoBreakEgg
                      : count == 10 ? ActivityMessages::SubmitDoBreakEgg2
                                    : ActivityMessages::SubmitDoBreakEgg3;
  submit(bomb_id, use_bomb, group);
}
