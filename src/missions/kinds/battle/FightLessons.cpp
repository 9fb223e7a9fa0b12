// Lessons at the beginning and at the end of a battle.

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "missions/MissionBattleBase.h"
#include "model/avatars/Boss.h"
#include "platform/storage/Preferences.h"
#include "scene/avatars/Avatar.h"
#include "ui/battle/prepare/UIBattlePrepare.h"
#include "ui/common/cards/UIAvatarItem.h"

// A lesson that is only a dialog. The TargetID of its row is no id here, but the delay in seconds.
class MissionBattleStart : public MissionBattleBase {
  void Create(MissionInst& inst) override {
    MissionBattleBase::Create(inst);
    DelayTime = static_cast<float>(MyData()->TargetID);
  }

  void OnFinishDialog(UIGodDialog* owner, int dialog_id) override {
    MissionBattleBase::OnFinishDialog(owner, dialog_id);
    DoMissionAction(1);
  }
};
COMPONENT(MissionBattleStart)

// Ends the battle with a victory as soon as enough units have fallen.
class MissionBattleVictory : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(Avatar::OnAvatarDeath, [this](Avatar& unit) {
      if (BattleManager::Instance && BattleManager::Instance->IsFighting() && IsTarget(unit.ProtoID))
        DoMissionAction(1);
    });
  }

  // Wins the battle. If the outcome is known already, only the result panel has to open.
  void DoFinishMission() override {
    BattleManager* battle = BattleManager::Instance.Get();
    if (!battle) return;
    if (battle->FinishStars() > 0) {
      battle->ReallyGameOver(true);
      battle->DoShowResultUI();
    } else {
      battle->SetFinishStars(BattleManager::AllStars);
      battle->GameOver();
    }
    MissionBattleBase::DoFinishMission();
  }
};
COMPONENT(MissionBattleVictory)

// Teaches the player to choose a boss before the battle. The countdown to the battle stops meanwhile, if the guide hand
// is shown. The lesson counts no progress. The one without a certain task is given until the player has chosen a boss,
// or a boss has fought: with automatic battles (自动), some players never send one out.
class MissionBattleBossSelect : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(UIBattlePrepare::OnUIBattlePrepareOpened, [this](UIBattlePrepare& panel, bool opened) {
      if (opened) PointAtCard(panel);
    });
    Listen(UIBattlePrepare::OnUIBattlePrepareSelectBoss, &MissionBattleBossSelect::OnSelectBoss);
  }

  // Points at the boss that the lesson is about, and stops the countdown. Without a guide hand, words must do.
  void PointAtCard(UIBattlePrepare& panel) {
    const auto is_known = [last_chosen = Preferences::Int(LastChosenKey, 0)](const Ref<UIAvatarItem>& card) {
      return card->MyInst && (card->MyInst->ID == last_chosen || Boss::HasFought(*card->MyInst));
    };
    const bool is_learnt = MyData()->TaskID == 0 && std::ranges::any_of(panel.BossItemList(), is_known);
    if (is_learnt) return Object().Destroy();
    for (const Ref<UIAvatarItem>& card : panel.BossItemList()) {
      if (!card->MyInst || !IsTarget(card->MyInst->ProtoID)) continue;
      m_cur_step = MStep::PointButton;
      if (PointWithWords(card->UIBtnMsgClick.Get(), "")) return panel.ChangePause(true);
      After(UntilCardsRest, [this, card, panel = Ref(panel)] { ShowWords(card.Get(), panel.Get()); });
      return;
    }
  }

  // A tribe of a higher grade gets no guide hand. It only reads how to choose a boss, while the countdown goes on.
  void ShowWords(const UIAvatarItem* card, UIBattlePrepare* panel) {
    if (!card || !panel || m_cur_step != MStep::PointButton) return;
    constexpr float BelowTheCard = 110;  // the space above the card is taken by the description of the boss
    SceneObject* words = Common::ShowWordsTips(&card->Object(), Texts::Get("WordsTipsBoss"), Anchor::TopLeft, false);
    if (!words) return;
    words->SetParent(&panel->Object(), KeepPlace::InWorld);
    words->Position.y -= BelowTheCard;
  }

  // Points at the button that starts the battle. For a tired boss, at the one that gives him power.
  void OnSelectBoss(UIBattlePrepare& panel, AvatarInst& boss) {
    if (m_cur_step != MStep::PointButton || !IsTarget(boss.ProtoID)) return;
    Preferences::SetInt(LastChosenKey, boss.ID);
    Preferences::Save();
    Common::CloseWordsTips();
    panel.ChangePause(false);  // even for a tired boss, whose meal may be too expensive
    const Ref<Button>& next = Boss::IsTired(boss) ? panel.UIBtnAddPower : panel.UIBtnStart;
    const bool covers_other_buttons = false;  // the player may retreat now
    ShowUIPointerDelay(next.Get(), true, UsualDelay, {}, covers_other_buttons);
  }

  static constexpr float UntilCardsRest = 0.6f;  // seconds in which the cards move to their places
  static constexpr const char* LastChosenKey = "LastChosenBoss";
};
COMPONENT(MissionBattleBossSelect)
