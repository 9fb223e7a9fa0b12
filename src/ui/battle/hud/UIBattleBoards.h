#pragma once

#include <string>

#include "app/panels/UIPopBase.h"
#include "platform/ui/Lists.h"

class Avatar;
class GameBehaviour;
class UIBattleBossInfo;

// A message that announces a new enemy boss, or his death.
class UIBattlePopBossBornOrDead : public UIPopBase {
 public:
  void Create(bool is_born);

 private:
  void Start() override;
  void Step(float seconds) override;

  Ref<Sprite> UIspriteBorn, UISpriteKill, UISprteBossIcon;
  Ref<SoundPlayer> UiPlaySound;
  SoundClip AudioClipBorn, AudioClipDead;

  bool m_gives_way = false;

  FIELDS(UIBattlePopBossBornOrDead, UIspriteBorn, UISpriteKill, AudioClipBorn, AudioClipDead)
  OPTIONAL_FIELDS(UIBattlePopBossBornOrDead, UISprteBossIcon, UiPlaySound)
};

// The boards with the hit points of homes, heroes and enemy bosses. While an enemy boss is on the field, the other
// boards of his side are hidden.
class UIBattleBoards : public Component {
 public:
  void AddFriend(GameBehaviour& target);
  void AddEnemy(GameBehaviour& target);
  void Clear();

 private:
  using Boards = RowList<UIBattleBossInfo>;

  void Created() override;
  void OnAvatarSpawn(Avatar& avatar);
  void OnAvatarDeath(Avatar& avatar);
  static UIBattleBossInfo* BoardOf(const Boards& boards, const GameBehaviour& target);
  UIBattleBossInfo* AddEnemyBoard(GameBehaviour& target);
  void ShowEnemies(const UIBattleBossInfo* alone = nullptr);

  Ref<Grid> AttHomeRoot, TargetRoot;
  Template<UIBattleBossInfo> PrefabFriendInfo, PrefabTargetInfo;

  Boards m_friends, m_enemies;

  FIELDS(UIBattleBoards, AttHomeRoot, TargetRoot, PrefabFriendInfo, PrefabTargetInfo)
};
