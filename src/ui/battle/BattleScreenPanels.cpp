#include "app/Common.h"
#include "app/openers/HomeOpeners.h"
#include "app/panels/ConfirmDlg.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "battle/BattleInfo.h"
#include "data/rows/ProductData.h"
#include "missions/BattleLessons.h"
#include "missions/guide/Holds.h"
#include "missions/guide/UIGodDialog.h"
#include "model/missions/ActivityInst.h"
#include "model/tribe/TribeInst.h"
#include "platform/ui/Lists.h"
#include "ui/avatars/UIAvatarRecruit.h"
#include "ui/battle/BattleScreen.h"
#include "ui/battle/hud/HeroButtons.h"
#include "ui/battle/hud/RespawnPanels.h"
#include "ui/battle/hud/UIActRankBoard.h"
#include "ui/battle/hud/UIBattleBoards.h"
#include "ui/battle/hud/UIBattlePause.h"
#include "ui/battle/prepare/UIBattlePrepare.h"
#include "ui/battle/result/UIBattleResult.h"
#include "ui/common/Newcomers.h"
#include "ui/common/Portraits.h"
#include "ui/home/hud/UIPopTribeUpgrade.h"

void BattleScreen::ListenToPanels() {
  Listen(UIHeroTouchCtl::OnHeroLRPress, &BattleScreen::OnHeroLRPress);
  Listen(UIHeroTouchCtlSlider::OnHeroCtrlStateChanged, &BattleScreen::OnHeroCtrlStateChanged);
  Listen(OnBattleInitialized, &BattleScreen::LineUp);
}

void BattleScreen::ClearPanels() {
  if (m_game_result) std::exchange(m_game_result, {})->Object().Destroy();
  if (m_lessons) std::exchange(m_lessons, {})->Object().Destroy();
  if (Boards) Boards->Clear();
  ClearRankDatas();
  if (RagePlace) RagePlace->Follow(nullptr);
}

// Nobody follows him before the world boss.
void BattleScreen::LineUp() {
  m_line_up.clear();
  if (CurHeroInstList[AttackingTeam] && !IsWorldBoss()) m_line_up = WaitHeroInstList[AttackingTeam];
  if (!m_line_up.empty()) m_line_up.push_back(CurHeroInstList[AttackingTeam]);
  ShowLineUp();
}

// Beside the board of the hero who fights: who waits, and in the dark, who has fallen.
void BattleScreen::ShowLineUp() {
  std::vector<RecordPtr<AvatarInst>> others = m_line_up;
  std::erase(others, CurHeroInstList[AttackingTeam]);
  FillWidgets(HeroPreList, others, [this](Sprite& portrait, const RecordPtr<AvatarInst>& hero) {
    ShowPortrait(&portrait, hero->ProtoID);
    portrait.SetColor(std::ranges::count(WaitHeroInstList[AttackingTeam], hero) > 0 ? Color() : Palette::Night);
  });
}

// --- before and during the fight ---

bool BattleScreen::CreatePrepareUI() { return UIManager::Add<UIBattlePrepare>() != nullptr; }

void BattleScreen::CreateBattleMissions() {
  m_lessons = SceneObject::Create("Lessons", &Object())->Add<BattleLessons>();
  m_lessons->Create(TaskID);
}

void BattleScreen::StepBattleMissions() {
  if (m_lessons) m_lessons->StepLessons();
}

void BattleScreen::ShowUIPause() {
  if (CurBattleStage() != BattleStage::None) UIManager::Show<UIBattlePause>();
}

// Whoever gives up the last hero wants no other.
void BattleScreen::OnClickSurrender() {
  if (!IsFighting() || !HeroAvatarList[AttackingTeam]) return;
  const bool is_last = WaitHeroInstList[AttackingTeam].empty() && !IsWorldBoss();
  const char* outcome = IsWorldBoss() ? "RespawnWait" : is_last ? "SurrenderLast" : "SurrenderOne";
  ConfirmDlg* question = Common::CreateConfirmDialog(Texts::Get("SurrenderTitle"), Texts::Get(outcome), "",
                                                     Texts::Get("SurrenderYes"), Texts::Get("SurrenderNo"));
  if (!question) return;
  BattleHold hold;
  hold.Begin();
  question->Listen(question->OnDlgConfirm, [this, is_last, hold](bool confirmed) mutable {
    hold.End();
    if (!confirmed) return;
    if (is_last) SetFinishStars(NoStars);  // before the death, which would offer a respawn
    OnClickQuit();
    if (is_last) GameOver();
  });
}

void BattleScreen::CloseUIPause() { UIManager::Close<UIBattlePause>(); }

void BattleScreen::CreateFriendInfo(GameBehaviour& target) {
  if (Boards) Boards->AddFriend(target);
  if (target.IsHero()) ShowLineUp();
  if (RagePlace && target.IsHero() && IsNormalPlay()) RagePlace->Follow(dynamic_cast<Avatar*>(&target));
}

void BattleScreen::CreateTargetInfo(GameBehaviour& target, bool show_single_boss) {
  if (Boards) Boards->AddEnemy(target, show_single_boss);
}

void BattleScreen::ClearRankDatas() {
  if (RankBoard) RankBoard->Clear();
}

void BattleScreen::AddRankDatas(const std::string& name, int value) {
  if (RankBoard && MyActivityInst()) RankBoard->AddRankDatas(MyActivityInst()->ProtoID, name, value);
}

void BattleScreen::ShowNextHeroCountdown(float seconds) {
  if (UIPopBase* countdown = UIManager::Add<UIPopBase>({.Template = "UIPopNextHero"})) countdown->Duration = seconds;
}

void BattleScreen::ShowWorldBossSpawn() {
  if (MyPlayerInst()) UIManager::Replace<UIWorldBossSpawn>(*MyPlayerInst());
}

// Where he can be paid for.
bool BattleScreen::OfferRespawn() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  const bool is_offered = IsNormalPlay() && combat && combat->CanRespawnHero() &&
                          TribeInstList[AttackingTeam]->ValidStorage(combat->GetHeroRespawnResource());
  UIHeroRespawn* panel = is_offered ? UIManager::Show<UIHeroRespawn>() : nullptr;
  if (!panel) return false;
  Listen(panel->OnUIHeroRespawnOpened, [this](UIHeroRespawn&, bool opened, bool respawn) {
    if (!opened && !respawn) WaitToGameOver(EndingSeconds, NoStars);
  });
  return true;
}

Vec3 BattleScreen::PlaceOfWarnings() const {
  constexpr Vec3 InTheSky{0, 120, 0};
  const bool has_panel = Common::CurMaskUI() || UIManager::Find<UIWorldBossSpawn>();
  return BottomRoot && BottomRoot->IsShown() && !has_panel ? InTheSky : BattleManager::PlaceOfWarnings();
}

// --- the result ---

bool BattleScreen::ShowWinDialog(int dialog_id) {
  UIGodDialog* dialog = Common::ShowGodDialog(dialog_id);
  if (dialog) ListenOnce(dialog->OnDialogFinish, &BattleScreen::OnWinDialogFinish);
  return dialog != nullptr;
}

bool BattleScreen::ShowResult() {
  if (!PrefabUIResult || !UICenterRoot || m_game_result) return false;
  Run(CheckShowAvatarRecruit());
  return true;
}

// The warriors that were won are presented one after the other, and then the rest.
Routine BattleScreen::CheckShowAvatarRecruit() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  Newcomers newcomers(combat ? combat->StartTime() : DateTime());
  ProductStacks rewards = RewardList();
  for (ProductStack& reward : rewards) {
    if (!IsNormalPlay()) {
      reward = newcomers.Receive(reward);
      continue;
    }
    const Ref<UIAvatarRecruit> recruit = newcomers.Present(reward, true);
    while (recruit) co_await NextFrame();
  }
  m_game_result = PrefabUIResult.Create(UICenterRoot.Get());
  if (m_game_result) m_game_result->Create(TaskID, HasPlayerWon(), FinishStars(), rewards);
}

void BattleScreen::OnCloseBattleResult() {
  TellNewGrade([this] { DoContinue(); });
}

void BattleScreen::TellNewGrade(std::function<void()> then) {
  const int old_grade = IsReplay() ? 0 : RisenFromGrade();
  if (old_grade == 0) return then();
  UIManager::ShowPopTribeUpgrade(old_grade, TribeInstList[AttackingTeam]->Grade);
  ListenOnce(UIPopTribeUpgrade::OnClosed, [this, then = std::move(then)] {
    BattleInfo::Instance().NextPlaceID > 0 ? DoContinue() : then();  // he has tapped a place that it opens
  });
}
