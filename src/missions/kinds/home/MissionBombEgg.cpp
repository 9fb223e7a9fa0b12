#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "ui/home/boards/UIBombBoard.h"
#include "ui/home/rewards/UIGetReward.h"
#include "world/production/BuildingGodHall.h"

// Goal: break a number of eggs, or find a number of warriors in them. The player uses hammers, which the code also
// calls bombs.
class MissionBombEgg : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    CountUpTo(DoneBefore());
    SetIcon("Mission", "TaskBomb");
  }

  // Finds out whether the player can break an egg for free now. If not, checks again later.
  void CheckMissionCanAction() override {
    m_recheck.Cancel();
    if (!IsOpen()) return;
    float wait = MyTribe->RemainFreeBigBombTime();  // seconds
    if (MyTribe->GetRemainFreeSmallBombCountToday() > 0) wait = std::min(wait, MyTribe->RemainFreeSmallBombTime());
    CanAction = wait <= 0;
    if (!CanAction) m_recheck = After(wait, &MissionBase::OnUpdateMissionCanAction);
    VillageMission::CheckMissionCanAction();
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (TryPointBackToHome()) return;
    UIManager::ClearUIs();
    if (Building* hall = First(BuildingsOfType(BuildingType::Recruit))) Indicate(*hall);
    m_cur_step = MStep::WaitUIMain;
  }

 private:
  static constexpr int Small = CommonManager::SmallBombProtoID, Big = CommonManager::BigBombProtoID;

  void Created() override {
    VillageMission::Created();
    Listen(ActivityMessages::OnDoBreakEggData, &MissionBombEgg::OnDoBreakEggData);
    Listen(UIBombBoard::OnUIBombBoardOpen,
           [this](UIBombBoard& board, bool opened) { opened ? OnBoardOpened(board) : OnBoardClosed(board); });
    Listen(UIGetReward::OnGetRewardOpened, [this](UIGetReward& rewards) {
      if (GuidesInPanels()) PointAt(rewards.UIBtnFinish);
    });
  }

  bool GuidesInPanels() const { return MyData()->IsNewbieAce() && !NoIndicator; }

  // The progress for a warrior that the player already has or, in the tutorial, for eggs that he has lately broken for
  // free.
  int DoneBefore() const {
    if (TargetIsAvatar) return TargetID() > 0 && MyTribe->FindAvatarInstByProtoID(TargetID()) ? 1 : 0;
    if (!MyData()->IsNewbieAce()) return 0;
    if (TargetID() == Small) return MyTribe->GetFreeSmallBombCountToday();
    const bool has_used_big_hammer = TargetID() == Big && MyTribe->GetRemainFreeBombTime(Big) > 0;
    return has_used_big_hammer ? 1 : 0;
  }

  // The player has broken eggs: counts the eggs, or the warriors that were in them.
  void OnDoBreakEggData(int hammer_id, bool is_group, const ProductStacks& rewards, int breaks) {
    if (rewards.empty()) return;
    if (TargetIsAvatar) {
      int warriors = 0;
      for (const ProductStack& each : rewards) {
        const bool is_warrior = each.MyData() && each.MyData()->MyType() == ProductType::Warrior;
        if (is_warrior && IsTarget(each.ProtoID)) warriors = AddSaturating(warriors, each.Count);
      }
      DoMissionAction(warriors);
    } else if (IsTarget(hammer_id)) {
      DoMissionAction(EggBreak::EggsIn(breaks, is_group));
    }
    CheckMissionCanAction();
  }

  // In the tutorial, shows the player which hammer to use.
  void OnBoardOpened(const UIBombBoard& board) {
    m_is_hammer_panel_open = true;
    if (!GuidesInPanels() || !IsOpen()) return;
    if (board.FreeSmall && IsTarget(Small)) {
      PointAt(board.UIBtnSmall);
    } else if (board.FreeBig && IsTarget(Big)) {
      PointAt(board.UIBtnBig);
    } else if (IsTarget(CommonManager::HugeBombProtoID)) {
      PointAt(board.UIBtnBigGroup);
    }
  }

  // Called when the panel with the hammers has closed. Does nothing if the player is breaking an egg, because the panel
  // then opens again after he has seen the rewards.
  void OnBoardClosed(const UIBombBoard& board) {
    if (!board.MyOwner || board.MyOwner->IsBombing()) return;
    m_is_hammer_panel_open = false;
    if (GuidesInPanels() && MyInst->MyStep() == MissionStep::Achieve) OnMissionTryPoint(*this);
    FinishIfWaiting();
  }

  void DoFinishMission() override {
    m_wait_to_finish = MyType() == MissionType::Story && !NoIndicator && m_is_hammer_panel_open;
    if (!m_wait_to_finish) VillageMission::DoFinishMission();
  }

  // If true, TargetID is the warrior that the player has to find in an egg. Otherwise, TargetID is the hammer with
  // which he has to break eggs.
  bool TargetIsAvatar = false;
  // Whether the panel with the hammers is open, or will open again after the player has seen the rewards.
  bool m_is_hammer_panel_open = false;
  TimedCall m_recheck;  // the next call of CheckMissionCanAction

  FIELDS(MissionBombEgg, TargetIsAvatar)
};

COMPONENT(MissionBombEgg)
