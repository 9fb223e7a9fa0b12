// Lessons about the beginning and the end of a fight.

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "missions/MissionBattleBase.h"
#include "model/avatars/Boss.h"
#include "platform/storage/Preferences.h"
#include "scene/avatars/Avatar.h"
#include "ui/battle/prepare/UIBattlePrepare.h"
#include "ui/common/cards/UIAvatarItem.h"

// A dialog, so many seconds after its turn has come as the row's target says.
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

// So many units fall, and the battle is won.
class MissionBattleVictory : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(Avatar::OnAvatarDeath, [this](Avatar& unit) {
      if (BattleManager::Instance && BattleManager::Instance->IsFighting() && IsTarget(unit.ProtoID))
        DoMissionAction(1);
    });
  }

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

// Holds the countdown before a battle until the boss has been chosen, as long as a hand shows how. It counts nothing.
// The lesson of no task is given until a boss has fought or was chosen once: on 自动 nobody may ever send him out.
class MissionBattleBossSelect : public MissionBattleBase {
  void Created() override {
    MissionBattleBase::Created();
    Listen(UIBattlePrepare::OnUIBattlePrepareOpened, [this](UIBattlePrepare& panel, bool opened) {
      if (opened) PointAtCard(panel);
    });
    Listen(UIBattlePrepare::OnUIBattlePrepareSelectBoss, &MissionBattleBossSelect::OnSelectBoss);
  }

  // The hand follows a card that is still growing in.
  void PointAtCard(UIBattlePrepare& panel) {
    const auto is_known = [last_chosen = Preferences::Int(LastChosenKey, 0)](const Ref<UIAvatarItem>& card) {
      return card->MyInst && (card->MyInst->ID == last_chosen || Boss::HasFought(*card->MyInst));
    };
    if (MyData()->TaskID == 0 && std::ranges::any_of(panel.BossItemList(), is_known)) return Object().Destroy();
    for (const Ref<UIAvatarItem>& card : panel.BossItemList()) {
      if (!card->MyInst || !IsTarget(card->MyInst->ProtoID)) continue;
      m_cur_step = MStep::PointButton;
      if (PointWithWords(card->UIBtnMsgClick.Get(), "")) return panel.ChangePause(true);
      After(UntilCardsRest, [this, card, panel = Ref(panel)] { SpeakOf(card.Get(), panel.Get()); });
      return;
    }
  }

  // To a grown tribe, which no hand leads any more, and for which the countdown runs on.
  void SpeakOf(const UIAvatarItem* card, UIBattlePrepare* panel) {
    if (!card || !panel || m_cur_step != MStep::PointButton) return;
    constexpr float BelowTheCard = 110;  // above it stands what a boss is good for
    SceneObject* words = Common::ShowWordsTips(&card->Object(), Texts::Get("WordsTipsBoss"), Anchor::TopLeft, false);
    if (!words) return;
    words->SetParent(&panel->Object(), KeepPlace::InWorld);
    words->Position.y -= BelowTheCard;
  }

  void OnSelectBoss(UIBattlePrepare& panel, AvatarInst& boss) {
    if (m_cur_step != MStep::PointButton || !IsTarget(boss.ProtoID)) return;
    Preferences::SetInt(LastChosenKey, boss.ID);
    Preferences::Save();
    Common::CloseWordsTips();
    panel.ChangePause(false);  // also for a tired one, whose meal may be too dear
    const Ref<Button>& next = Boss::IsTired(boss) ? panel.UIBtnAddPower : panel.UIBtnStart;
    ShowUIPointerDelay(next.Get(), true, 0.3f, {}, false);  // from now on he may also retreat
  }

  static constexpr float UntilCardsRest = 0.6f;
  static constexpr const char* LastChosenKey = "LastChosenBoss";
};
COMPONENT(MissionBattleBossSelect)
