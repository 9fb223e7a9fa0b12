#pragma once

#include "missions/guide/Holds.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class PlayerInst;
class UIPriceItem;

// The chief has fallen before the world boss: the player waits for his return, pays for it, or leaves.
class UIWorldBossSpawn : public Component {
 public:
  void Create(PlayerInst& player);

 private:
  void Tick();
  void UpdateLabels();
  bool Respawn(bool is_paid);
  void OnClickSkip();
  void OnClickQuit();

  Ref<Label> UILabelCountdown, UILabelDiamonds;

  RecordPtr<PlayerInst> m_player_inst;
  float m_cur_countdown = 0;
  bool m_is_granted = false;  // here, though not yet by the server
  PendingRequest m_respawning;

  FIELDS(UIWorldBossSpawn, UILabelCountdown, UILabelDiamonds)
  OPERATIONS(UIWorldBossSpawn, OnClickSkip, OnClickQuit)
};

// The last of the line-up has fallen, and the battle waits: he is brought back, once, or it is lost.
class UIHeroRespawn : public Component {
 public:
  static constexpr bool IsAskedFor = false;

  Event<UIHeroRespawn&, bool /*opened*/, bool /*respawn*/> OnUIHeroRespawnOpened;

 private:
  void Start() override;
  void Destroyed() override;
  void OnClickRespawn();
  void OnClickBtnClose() { Close(false); }
  void WaitForServer();
  void StopWaiting();
  void Close(bool respawn);

  Ref<Sprite> UISpriteHero;
  Ref<Button> UIBtnRespawn, UIBtnGiveUp;
  Ref<UIPriceItem> UIPriceItemRespawn;

  RecordPtr<AvatarInst> m_avatar_inst;
  BattleHold m_hold;
  bool m_is_asked = false;  // the server has not answered yet
  TimedCall m_end_of_wait;

  FIELDS(UIHeroRespawn, UISpriteHero, UIBtnRespawn, UIBtnGiveUp, UIPriceItemRespawn)
  OPERATIONS(UIHeroRespawn, OnClickRespawn, OnClickBtnClose)
};
