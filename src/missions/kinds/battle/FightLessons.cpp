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
    const bool is_already_won = battle->FinishStars() > 0;
    if (is_already_won) {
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

// Teaches the player to choose a boss as a helper before the battle.
class MissionBattleBossSelect : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(UIBattlePrepare::OnUIBattlePrepareOpened, [this](UIBattlePrepare& panel, bool opened) {
      if (opened) PointAtCard(panel);
    });
    Listen(UIBattlePrepare::OnUIBattlePrepareSelectBoss, &MissionBattleBossSelect::OnSelectBoss);
  }

  // Points the guide hand at the card of a boss, or shows a speech bubble. Players who know how to choose a boss get
  // neither.
  void PointAtCard(UIBattlePrepare& panel) {
    const auto is_known = [last_chosen = Preferences::Int(LastChosenKey, 0)](const Ref<UIAvatarItem>& card) {
      return card->MyInst && (card->MyInst->ID == last_chosen || Boss::HasFought(*card->MyInst));
    };
    const bool is_for_all_levels = MyData()->TaskID == 0;
    const bool is_learnt = is_for_all_levels && std::ranges::any_of(panel.BossItemList(), is_known);
    if (is_learnt) return Object().Destroy();
    for (const Ref<UIAvatarItem>& card : panel.BossItemList()) {
      if (!card->MyInst || !IsTarget(card->MyInst->ProtoID)) continue;
      m_cur_step = MStep::PointButton;
      if (PointWithWords(card->UIBtnMsgClick.Get(), "")) return panel.ChangePause(true);
      After(UntilCardsRest, [this, card, panel = Ref(panel)] { ShowWords(card.Get(), panel.Get()); });
      return;
    }
  }

  // Explains in a speech bubble how to choose a boss.
  void ShowWords(const UIAvatarItem* card, UIBattlePrepare* panel) {
    if (!card || !panel || m_cur_step != MStep::PointButton) return;
    constexpr float BelowTheCard = 110;  // the description of the boss is above the card
    SceneObject* words = Common::ShowWordsTips(&card->Object(), Texts::Get("WordsTipsBoss"), Anchor::TopLeft, false);
    if (!words) return;
    words->SetParent(&panel->Object(), KeepPlace::InWorld);
    words->Position.y -= BelowTheCard;
  }

  // Points at the button that starts the battle or, if the chosen boss is too tired, at the button that gives him new
  // power.
  void OnSelectBoss(UIBattlePrepare& panel, AvatarInst& boss) {
    if (m_cur_step != MStep::PointButton || !IsTarget(boss.ProtoID)) return;
    Preferences::SetInt(LastChosenKey, boss.ID);
    Preferences::Save();
    Common::CloseWordsTips();
    panel.ChangePause(false);  // lets the countdown to the battle continue
    const Ref<Button>& next = Boss::IsTired(boss) ? panel.UIBtnAddPower : panel.UIBtnStart;
    const bool covers_other_buttons = false;  // so that the player can retreat
    ShowUIPointerDelay(next.Get(), true, UsualDelay, {}, covers_other_buttons);
  }

  static constexpr float UntilCardsRest = 0.6f;  // seconds until the cards have moved to their places
  static constexpr const char* LastChosenKey = "LastChosenBoss";
};
COMPONENT(MissionBattleBossSelect)
