// Missions that exist only during a battle: MissionBattleStart shows a dialog, MissionBattleBossSelect teaches the
// player to choose a boss, and MissionBattleVictory, once achieved, ends the battle as a victory.

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "missions/MissionBattleBase.h"
#include "model/avatars/Boss.h"
#include "platform/storage/Preferences.h"
#include "scene/avatars/Avatar.h"
#include "ui/battle/prepare/UIBattlePrepare.h"
#include "ui/common/cards/UIAvatarItem.h"

// A lesson that only shows a dialog. For this kind of mission, TargetID is no ID but the delay of the dialog in
// seconds.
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

// This mission teaches nothing and shows no hints. It ends the battle as a victory as soon as enough units of a certain
// kind have died.
class MissionBattleVictory : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(Avatar::OnAvatarDeath, [this](Avatar& unit) {
      if (BattleManager::Instance && BattleManager::Instance->IsFighting() && IsTarget(unit.ProtoID))
        DoMissionAction(1);
    });
  }

  // Ends the battle. If its outcome is not decided yet, the attackers win with all stars.
  void DoFinishMission() override {
    BattleManager* battle = BattleManager::Instance.Get();
    if (!battle) return;
    // The attackers have no stars until the battle ends. If they have some now, GameOver was called already, and takes
    // care of the report to the server. Then it is enough to end the fight as a victory and to show the result.
    const bool has_attacker_stars = battle->FinishStars() > 0;
    if (has_attacker_stars) {
      battle->ReallyGameOver(/*att_win=*/true);
      battle->DoShowResultUI();
    } else {
      battle->SetFinishStars(BattleManager::AllStars);  // does nothing if the outcome is decided already
      battle->GameOver();                               // reports the result to the server, and then shows it
    }
    MissionBattleBase::DoFinishMission();
  }
};
COMPONENT(MissionBattleVictory)

// Teaches the player to choose a boss as a helper before the battle. While the guide hand points at the boss, the
// countdown to the battle stops.
//
// If the lesson is for all levels (TaskID 0), it is repeated whenever the player can choose a boss for a level, until
// he has chosen one. That he has done so is only stored on his device. On another device, the lesson is left out if one
// of his bosses has already fought in a battle.
class MissionBattleBossSelect : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(UIBattlePrepare::OnUIBattlePrepareOpened, [this](UIBattlePrepare& panel, bool opened) {
      if (opened) PointAtCard(panel);
    });
    Listen(UIBattlePrepare::OnUIBattlePrepareSelectBoss, &MissionBattleBossSelect::OnSelectBoss);
  }

  // Points the guide hand at the card of the boss, and stops the countdown to the battle. Only tribes of a low grade
  // get the hand; others see a speech bubble instead. If the lesson is for all levels, and the player already knows how
  // to choose a boss, ends the lesson.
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

  // Explains in a speech bubble how to choose a boss. Tribes whose grade is above UIHelpIndicator::LastGuidedGrade see
  // this bubble instead of the guide hand. Meanwhile, the countdown to the battle goes on.
  void ShowWords(const UIAvatarItem* card, UIBattlePrepare* panel) {
    if (!card || !panel || m_cur_step != MStep::PointButton) return;
    constexpr float BelowTheCard = 110;  // the description of the boss is above the card
    SceneObject* words = Common::ShowWordsTips(&card->Object(), Texts::Get("WordsTipsBoss"), Anchor::TopLeft, false);
    if (!words) return;
    words->SetParent(&panel->Object(), KeepPlace::InWorld);
    words->Position.y -= BelowTheCard;
  }

  // Called when the player has chosen a boss. Points at the button that starts the battle or, if the boss is too tired
  // to fight, at the button that gives the boss new power.
  void OnSelectBoss(UIBattlePrepare& panel, AvatarInst& boss) {
    if (m_cur_step != MStep::PointButton || !IsTarget(boss.ProtoID)) return;
    Preferences::SetInt(LastChosenKey, boss.ID);
    Preferences::Save();
    Common::CloseWordsTips();
    // The countdown to the battle continues. At its end, the battle starts by itself, so the player is not stuck if he
    // cannot pay for the new power of a tired boss.
    panel.ChangePause(false);
    const Ref<Button>& next = Boss::IsTired(boss) ? panel.UIBtnAddPower : panel.UIBtnStart;
    const bool covers_other_buttons = false;  // so that the player can retreat
    ShowUIPointerDelay(next.Get(), true, UsualDelay, {}, covers_other_buttons);
  }

  static constexpr float UntilCardsRest = 0.6f;  // seconds until the cards have moved to their places
  static constexpr const char* LastChosenKey = "LastChosenBoss";
};
COMPONENT(MissionBattleBossSelect)
