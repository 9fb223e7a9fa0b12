#include "ui/battle/hud/UIBattleBoards.h"

#include "app/panels/UIManager.h"
#include "battle/BattleManager.h"
#include "scene/avatars/Avatar.h"
#include "scene/effects/UIPopFullScreenTips.h"
#include "ui/battle/hud/UIBattleBossInfo.h"

COMPONENT(UIBattlePopBossBornOrDead)
COMPONENT(UIBattleBoards)

void UIBattlePopBossBornOrDead::Create(bool is_born) {
  SetShown(UIspriteBorn, is_born);
  SetShown(UISprteBossIcon, is_born);
  SetShown(UISpriteKill, !is_born);
  if (UiPlaySound) UiPlaySound->Clip = is_born ? AudioClipBorn : AudioClipDead;
}

void UIBattlePopBossBornOrDead::Start() {
  UIPopBase::Start();
  if (UiPlaySound) UiPlaySound->Play();
}

// Moves the message down as soon as a banner with the name of a skill is open (UIPopFullScreenTips). Otherwise, the
// banner and the message would overlap.
void UIBattlePopBossBornOrDead::Step(float seconds) {
  constexpr Vec3 BelowBanners{0, -80, 0};
  UIPopBase::Step(seconds);
  if (m_gives_way || !UIPopFullScreenTips::IsAnyOpen()) return;
  m_gives_way = true;
  Spring::Begin(Object(), Object().Position + BelowBanners, 9);
}

namespace {

bool IsEnemyBoss(const Avatar& avatar) {
  return avatar.Team != AttackingTeam && avatar.MyAvatarType() == AvatarType::Boss;
}

void AnnounceBoss(const Avatar& boss, bool is_born) {
  const BattleManager* battle = BattleManager::Instance.Get();
  if (!battle || !battle->IsRunning() || BattleManager::IsPlayersTeam(boss.Team)) return;
  UIManager::Replace<UIBattlePopBossBornOrDead>(is_born);
}

}  // namespace

void UIBattleBoards::Created() {
  Listen(Avatar::OnAvatarSpawn, &UIBattleBoards::OnAvatarSpawn);
  Listen(Avatar::OnAvatarDeath, &UIBattleBoards::OnAvatarDeath);
}

UIBattleBossInfo* UIBattleBoards::BoardOf(const Boards& boards, const GameBehaviour& target) {
  return boards.Find([&target](const UIBattleBossInfo& board) { return board.Target() == &target; });
}

void UIBattleBoards::AddFriend(GameBehaviour& target) {
  if (BoardOf(m_friends, target)) return;
  if (UIBattleBossInfo* board = m_friends.Add(PrefabFriendInfo, AttHomeRoot)) board->Create(target);
  RowRoot(AttHomeRoot).Arrange();
}

void UIBattleBoards::AddEnemy(GameBehaviour& target) {
  if (AddEnemyBoard(target)) ShowEnemies();
}

// Creates the board of an enemy. Returns null if the enemy has a board already.
UIBattleBossInfo* UIBattleBoards::AddEnemyBoard(GameBehaviour& target) {
  UIBattleBossInfo* board = BoardOf(m_enemies, target) ? nullptr : m_enemies.Add(PrefabTargetInfo, TargetRoot);
  if (board) board->Create(target);
  return board;
}

void UIBattleBoards::Clear() {
  m_friends.Clear();
  m_enemies.Clear();
}

// Shows one enemy board and hides the others. Without an argument, shows the board of the first boss, or all boards if
// there is no boss.
void UIBattleBoards::ShowEnemies(const UIBattleBossInfo* alone) {
  if (!alone) {
    alone = m_enemies.Find([](const auto& board) { return board.MyAvatar() && IsEnemyBoss(*board.MyAvatar()); });
  }
  for (const Ref<UIBattleBossInfo>& board : m_enemies) SetShown(board, !alone || board.Get() == alone);
  RowRoot(TargetRoot).Arrange();
}

void UIBattleBoards::OnAvatarSpawn(Avatar& avatar) {
  if (avatar.OnlyForDisp || !IsEnemyBoss(avatar) || BoardOf(m_enemies, avatar)) return;
  if (const UIBattleBossInfo* board = AddEnemyBoard(avatar)) ShowEnemies(board);
  AnnounceBoss(avatar, /*is_born=*/true);
}

// Removes the board of a dead hero or boss.
void UIBattleBoards::OnAvatarDeath(Avatar& avatar) {
  if (avatar.OnlyForDisp || (!avatar.IsHero() && !IsEnemyBoss(avatar))) return;
  for (Boards* boards : {&m_friends, &m_enemies}) {
    if (UIBattleBossInfo* board = BoardOf(*boards, avatar)) boards->Remove(*board);
  }
  RowRoot(AttHomeRoot).Arrange();
  ShowEnemies();
  if (IsEnemyBoss(avatar)) AnnounceBoss(avatar, /*is_born=*/false);
}
