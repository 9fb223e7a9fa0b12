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
  if (m_game_result) m_game_result->Object().Destroy();
  if (m_lessons) m_lessons->Object().Destroy();
  m_game_result = nullptr;
  m_lessons = nullptr;
  if (Boards) Boards->Clear();
  ClearRankDatas();
  if (RagePlace) RagePlace->Follow(nullptr);
}

// Shows portraits of the heroes who can replace a dead one. Against the world boss, there are none.
void BattleScreen::LineUp() {
  m_line_up.clear();
  if (CurHeroInstList[AttackingTeam] && !IsWorldBoss()) m_line_up = WaitHeroInstList[AttackingTeam];
  if (!m_line_up.empty()) m_line_up.push_back(CurHeroInstList[AttackingTeam]);
  ShowLineUp();
}

// Shows the portraits of all heroes except the one who fights. Those who have fallen are dark.
void BattleScreen::ShowLineUp() {
  std::vector<RecordPtr<AvatarInst>> others = m_line_up;
  std::erase(others, CurHeroInstList[AttackingTeam]);
  FillWidgets(HeroPreList, others, [this](Sprite& portrait, const RecordPtr<AvatarInst>& hero) {
    ShowPortrait(&portrait, hero->ProtoID);
    const bool is_waiting = std::ranges::count(WaitHeroInstList[AttackingTeam], hero) > 0;
    portrait.SetColor(is_waiting ? Color() : Palette::Night);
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

// Asks whether the player wants to give up the hero who fights now.
void BattleScreen::OnClickSurrender() {
  if (!IsFighting() || !HeroAvatarList[AttackingTeam]) return;
  const bool is_last_hero = WaitHeroInstList[AttackingTeam].empty() && !IsWorldBoss();
  const char* consequence = "SurrenderOne";
  if (IsWorldBoss()) consequence = "RespawnWait";
  if (is_last_hero) consequence = "SurrenderLast";
  ConfirmDlg* question = Common::CreateConfirmDialog(Texts::Get("SurrenderTitle"), Texts::Get(consequence), "",
                                                     Texts::Get("SurrenderYes"), Texts::Get("SurrenderNo"));
  if (!question) return;
  BattleHold pause;
  pause.Begin();
  question->Listen(question->OnDlgConfirm, [this, is_last_hero, pause](bool confirmed) mutable {
    pause.End();
    if (!confirmed) return;
    // Marks the battle as lost before the hero leaves it. Otherwise OfferRespawn could offer to bring him back.
    if (is_last_hero) SetFinishStars(NoStars);
    OnClickQuit();  // in battles with heroes on the field, only removes the hero
    if (is_last_hero) GameOver();
  });
}

void BattleScreen::CloseUIPause() { UIManager::Close<UIBattlePause>(); }

void BattleScreen::CreateFriendInfo(GameBehaviour& target) {
  if (Boards) Boards->AddFriend(target);
  if (target.IsHero()) ShowLineUp();
  if (RagePlace && target.IsHero() && IsNormalPlay()) RagePlace->Follow(dynamic_cast<Avatar*>(&target));
}

void BattleScreen::CreateTargetInfo(GameBehaviour& target) {
  if (Boards) Boards->AddEnemy(target);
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

void BattleScreen::OpenHeroReturnPanel() {
  if (MyPlayerInst()) UIManager::Replace<UIWorldBossSpawn>(*MyPlayerInst());
}

// Offers to revive the player's dead hero for diamonds. Returns false if that is not allowed or too expensive.
bool BattleScreen::OfferRespawn() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  if (!IsNormalPlay() || !combat || !combat->CanRespawnHero()) return false;
  const bool can_pay = TribeInstList[AttackingTeam]->ValidStorage(combat->GetHeroRespawnResource());
  UIHeroRespawn* offer = can_pay ? UIManager::Show<UIHeroRespawn>() : nullptr;
  if (!offer) return false;
  // If the player accepts, UIHeroRespawn itself pays for the hero's return.
  Listen(offer->OnUIHeroRespawnOpened, [this](UIHeroRespawn&, bool opened, bool respawn) {
    const bool has_declined = !opened && !respawn;
    if (has_declined) WaitToGameOver(EndingSeconds, NoStars);
  });
  return true;
}

// While the cards are visible and no panel is open, warnings appear above the fighters, where they do not cover the
// cards.
Vec3 BattleScreen::PlaceOfWarnings() const {
  constexpr Vec3 AboveTheFighters{0, 120, 0};
  const bool are_cards_shown = BottomRoot && BottomRoot->IsShown();
  const bool has_panel = Common::CurMaskUI() || UIManager::Find<UIWorldBossSpawn>();
  return are_cards_shown && !has_panel ? AboveTheFighters : BattleManager::PlaceOfWarnings();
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

// Presents the warriors that the player has won, then shows the result of the battle with all rewards.
Routine BattleScreen::CheckShowAvatarRecruit() {
  const CombatInst* combat = BattleInfo::Instance().CurCombatInst;
  Newcomers newcomers(combat ? combat->StartTime() : DateTime());  // who has joined since then is new
  ProductStacks rewards = RewardList();
  for (ProductStack& reward : rewards) {
    // If `reward` is a warrior whom the tribe already has, Present replaces him with goods.
    if (IsNormalPlay()) {
      const Ref<UIAvatarRecruit> presentation = newcomers.Present(reward, {.IsMaskTransparent = true});
      while (presentation) co_await NextFrame();  // until the player closes it
    } else {
      reward = newcomers.Receive(reward);  // a replay does not present the warriors again
    }
  }
  m_game_result = PrefabUIResult.Create(UICenterRoot.Get());
  if (m_game_result) m_game_result->Create(TaskID, HasPlayerWon(), FinishStars(), rewards);
}

void BattleScreen::OnCloseBattleResult() {
  ShowNewGradeAndThen([this] { DoContinue(); });
}

// If the tribe has a new grade, shows a message about it before `then` is called.
void BattleScreen::ShowNewGradeAndThen(std::function<void()> then) {
  const int old_grade = IsReplay() ? 0 : RisenFromGrade();
  const bool has_new_grade = old_grade > 0;
  if (!has_new_grade) return then();
  UIManager::ShowPopTribeUpgrade(old_grade, TribeInstList[AttackingTeam]->Grade);
  ListenOnce(UIPopTribeUpgrade::OnClosed, [this, then = std::move(then)] {
    // If the player taps an open task in UIPopTribeUpgrade, he leaves the battle at once and sees the task on the map.
    const bool has_tapped_task = BattleInfo::Instance().NextPlaceID > 0;
    if (has_tapped_task) return DoContinue();
    then();
  });
}
