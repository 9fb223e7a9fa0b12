#pragma once

#include "missions/guide/Holds.h"
#include "model/base/RecordPtr.h"
#include "net/protocol/PendingRequest.h"
#include "platform/ui/Ui.h"

class AvatarInst;
class PlayerInst;
class UIPriceItem;

// Opens when the player's hero has died in the fight against the world boss. The player can wait until the hero
// returns, pay diamonds for an earlier return, or leave.
class UIWorldBossSpawn : public Component {
 public:
  void Create(PlayerInst& player);

 private:
  void Tick();
  void UpdateLabels();
  enum class Payment { None, Diamonds };
  bool Respawn(Payment payment);
  void OnClickSkip();
  void OnClickQuit();

  Ref<Label> UILabelCountdown, UILabelDiamonds;

  RecordPtr<PlayerInst> m_player_inst;
  float m_cur_countdown = 0;
  bool m_is_applied = false;  // m_player_inst counts as respawned, though the server may not have confirmed it yet
  PendingRequest m_respawning;

  FIELDS(UIWorldBossSpawn, UILabelCountdown, UILabelDiamonds)
  OPERATIONS(UIWorldBossSpawn, OnClickSkip, OnClickQuit)
};

// Offers to bring back the player's last hero, who has died, for a payment. The battle is paused while the panel is
// open. If the player declines, the battle is lost.
class UIHeroRespawn : public Component {
 public:
  // Tells UIManager that this panel opens without a tap of the player. Taps on the panel are then ignored until the
  // player has had time to see it.
  static constexpr bool IsAskedFor = false;

  Event<UIHeroRespawn&, bool /*opened*/, bool /*respawn*/> OnUIHeroRespawnOpened;

 private:
  void Start() override;
  void Destroyed() override;
  void OnClickRespawn();
  void OnClickBtnClose() { Close(/*respawn=*/false); }
  void WaitForServer();
  void StopWaiting();
  void Close(bool respawn);

  Ref<Sprite> UISpriteHero;
  Ref<Button> UIBtnRespawn, UIBtnGiveUp;
  Ref<UIPriceItem> UIPriceItemRespawn;

  RecordPtr<AvatarInst> m_avatar_inst;
  BattleHold m_pause;
  bool m_is_paid = false;  // set when the player pays for the respawn; false again if the payment fails
  TimedCall m_timeout;

  FIELDS(UIHeroRespawn, UISpriteHero, UIBtnRespawn, UIBtnGiveUp, UIPriceItemRespawn)
  OPERATIONS(UIHeroRespawn, OnClickRespawn, OnClickBtnClose)
};
