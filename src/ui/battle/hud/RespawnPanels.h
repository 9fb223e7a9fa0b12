#pragma once

#include "model/base/Held.h"
#include "net/protocol/RequestUnderWay.h"
#include "platform/ui/Ui.h"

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

  Held<PlayerInst> m_player_inst;
  float m_cur_countdown = 0;
  bool m_is_granted = false;  // here, though not yet by the server
  RequestUnderWay m_respawning;

  FIELDS(UIWorldBossSpawn, UILabelCountdown, UILabelDiamonds)
  OPERATIONS(UIWorldBossSpawn, OnClickSkip, OnClickQuit)
};

// Names the price of a hero's return. Nothing opens it, and nothing can be bought in it.
class UIHeroRespawn : public Component {
 public:
  Event<UIHeroRespawn&, bool /*opened*/, bool /*respawn*/> OnUIHeroRespawnOpened;

 private:
  void Start() override;
  void Step(float seconds) override;
  void OnClickRespawn();
  void OnClickBtnClose();

  Ref<Label> UILabelCountdown;
  Ref<Button> UIBtnRespawn;
  Ref<UIPriceItem> UIPriceItemRespawn;

  float m_count_down = 100000;

  FIELDS(UIHeroRespawn, UILabelCountdown, UIBtnRespawn, UIPriceItemRespawn)
  OPERATIONS(UIHeroRespawn, OnClickRespawn, OnClickBtnClose)
};
