#include "ui/battle/arena/UIChallengeBoard.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/ArenaOpeners.h"
#include "app/openers/DialogOpeners.h"
#include "app/openers/SocialOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/TribeRows.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "ui/battle/arena/UIPKBattleInfo.h"
#include "ui/battle/prepare/Formations.h"
#include "ui/battle/prepare/UIBattleGroup.h"
#include "ui/social/ranks/UIRankTribeItem.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(UIChallengeBoard)

UIGameBehavier* UIManager::ShowUIChallengeBoard(Building* owner) {
  if (!owner) owner = WorldManager::OldestBuilding(CommonManager::PKProtoID);
  return owner ? Replace<UIChallengeBoard>(*owner) : Replace<UIChallengeBoard>();
}

bool UIChallengeBoard::IsOpenToPlayer() {
  const int grade = CommonManager::UnlockPKGrade();
  const TribeInst* own = AccountInfo::MyTribe();
  if (own && own->Grade >= grade) return true;
  Warn("TaskLockedByHomeGrade", Texts::Get("Tribe"), grade);
  return false;
}

bool UIChallengeBoard::CanChallenge() {
  if (!IsOpenToPlayer()) return false;
  TribeInst& own = *AccountInfo::MyTribe();
  const char* obstacle = nullptr;
  if (own.RemainPKRankCD() > 0) obstacle = "InCD";
  if (own.GetRemainPKCountToday() <= 0) obstacle = "TodayCountFinished";
  if (obstacle) Warn(obstacle);
  return !obstacle;
}

// Shows the opponents and the player's rank, and keeps them up to date while the panel is open.
void UIChallengeBoard::Start() {
  ShowMask();
  UIBuilding::Start();
  Listen(BattleMessages::OnGetPKTribeListData, &UIChallengeBoard::ShowTargets);
  Listen(BattleMessages::OnGetRankByTribeData, &UIChallengeBoard::OnGetRankByTribeData);
  Listen(UIBattleGroup::OnUIBattleGroupOpened, &UIChallengeBoard::ShowBattlePoint);  // also when it closes
  Listen(CommonManager::OnNewDay, &UIChallengeBoard::UpdateStatus);
  // Raised when the game server has accepted the player again after a lost connection.
  Listen(TribeMessages::OnValidateLoginToken, [this] {
    if (!m_has_opponents) OfferTargets();  // the request for opponents may have been lost with the old connection
  });
  OfferTargets();
  ShowBattlePoint();
  UpdateStatus();
  OnUIChallengeBoardOpened(*this, /*opened=*/true);
}

void UIChallengeBoard::Destroyed() {
  UIBuilding::Destroyed();
  OnUIChallengeBoardOpened(*this, false);
}

// Shows the opponents of the last offer if they are still suitable. Otherwise requests new ones.
void UIChallengeBoard::OfferTargets() {
  constexpr std::size_t EnoughTargets = 3;
  const HomeManager* home = HomeManager::Instance.Get();
  if (!HasTargetsOfRank() || home->PKTargetTribeList.size() < EnoughTargets) return OnClickResetTargets();
  ShowTargets({home->PKTargetTribeList.begin(), home->PKTargetTribeList.end()});
}

// Lists the opponents among whom the player can choose, and requests their formations.
void UIChallengeBoard::ShowTargets(const std::vector<TribeInst*>& tribes) {
  std::vector<int> ids;
  m_tribeitem_list.Rebuild(PrefabTribeItem, ItemRoot, tribes, [&](UIRankTribeItem& row, const TribeInst* tribe) {
    row.Object().SetName(FormatText("Target{0}", m_tribeitem_list.size() - 1));
    row.Create(tribe->ID);
    ids.push_back(tribe->ID);
  });
  SetShown(UILabelEmpty, tribes.empty());
  // Requests the opponents' formations. Goes on even if some of them do not arrive.
  m_line_ups.FetchWholeIfPossible(std::move(ids), [this] {
    m_has_opponents = true;
    OnUIChallengeBoardUpdateTargets(*this);
  });
}

bool UIChallengeBoard::HasTargetsOfRank() {
  const HomeManager* home = HomeManager::Instance.Get();
  const TribeInst* own = AccountInfo::MyTribe();
  return home && own && home->PKTargetRank == own->CurRank;
}

// The server has sent the rank of a tribe. If it is the player's own tribe and its rank has changed, requests new
// opponents, because opponents should have a similar rank.
void UIChallengeBoard::OnGetRankByTribeData(int tribe_id, int, TribeRankType type) {
  if (tribe_id != AccountInfo::TribeInstID || type != TribeRankType::PK) return;
  UpdateStatus();
  if (!HasTargetsOfRank()) OnClickResetTargets();
}

void UIChallengeBoard::ShowBattlePoint() {
  if (const TribeInst* tribe = AccountInfo::MyTribe()) {
    SetText(UILablePoint, Formations::BattlePoint(Formations::WarriorsOfGroup(*tribe, tribe->CurFormationID)));
  }
}

// Shows the player's rank, the fights that he has left today, and the time until he can fight again. With some VIP
// levels he can pay diamonds to end the cool-down.
void UIChallengeBoard::UpdateStatus() {
  const RecordPtr<TribeInst> tribe = AccountInfo::MyTribe();
  if (!tribe) return;
  const RewardsByRankData* rank_row = DataBank().GetCurrentRewardsByRankData(tribe->CurRank);
  SetText(UILableRank, tribe->CurRank);
  SetText(UILableRankName, rank_row ? rank_row->Name : "");
  const int fights_left = tribe->GetRemainPKCountToday();
  const int fights_per_day = AddSaturating(fights_left, tribe->GetPKRankCountToday());
  SetText(UILableRemainTimes, Common::GetRemainNumStringLine(fights_left, fights_per_day));

  const bool is_cooling = tribe->RemainPKRankCD() > 0;
  SetShown(UILableCD, is_cooling);
  SetShown(UIBtnResetCD, is_cooling && tribe->MyVIPData() && tribe->MyVIPData()->UnlockResetPKCD);
  const auto seconds_left = [tribe] { return tribe->RemainPKRankCD(); };
  const auto show_time_and_price = [this, tribe](int seconds) {
    ShowTime(UILableCD, seconds);
    if (!UIPriceItemReset) return;
    UIPriceItemReset->CreateCost({CommonManager::DiamondProductID, tribe->GetPKRankResetDiamonds()});
  };
  const auto at_the_end = [this] { UpdateStatus(); };
  m_cool_down.Start(*this, seconds_left, show_time_and_price, at_the_end);
}

void UIChallengeBoard::OnClickResetTargets() {
  constexpr int RangeOfRanks = 20;
  if (const TribeInst* tribe = AccountInfo::MyTribe()) {
    BattleMessages::SubmitGetRandomPKTribes(tribe->CurRank, RangeOfRanks, TargetCount);
  }
}

void UIChallengeBoard::OnClickResetCD() {
  TribeInst* tribe = AccountInfo::MyTribe();
  if (!tribe || !CanSend()) return;
  if (!tribe->ResetPKRankTime()) return UIManager::ShowDiamondNotEnoughDialog();
  BattleMessages::SubmitResetPKRankCD();
  UpdateStatus();
}

void UIChallengeBoard::OnClickChangeTeam() { UIManager::ShowUIBattleGroup(); }
void UIChallengeBoard::OnClickShowRank() { UIManager::ShowUIRankBoard(/*mask_on=*/false); }
