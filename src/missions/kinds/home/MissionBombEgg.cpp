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

// Break so many eggs with the target, a hammer. Or find the target, a warrior, in them.
class MissionBombEgg : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    CountUpTo(DoneBefore());
    SetIcon("Mission", "TaskBomb");
  }

  void CheckMissionCanAction() override {
    m_recheck.Cancel();
    if (!IsOpen()) return;
    float wait = MyTribe->RemainFreeBigBombTime();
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
      if (IsLesson()) PointAt(rewards.UIBtnFinish);
    });
  }

  bool IsLesson() const { return MyData()->IsNewbieAce() && !NoIndicator; }

  // A lesson does not ask again for a free blow that the player has already struck.
  int DoneBefore() const {
    if (TargetIsAvatar) return TargetID() > 0 && MyTribe->FindAvatarInstByProtoID(TargetID()) ? 1 : 0;
    if (!MyData()->IsNewbieAce()) return 0;
    if (TargetID() == Small) return MyTribe->GetFreeSmallBombCountToday();
    return TargetID() == Big && MyTribe->GetRemainFreeBombTime(Big) > 0 ? 1 : 0;
  }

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

  void OnBoardOpened(const UIBombBoard& board) {
    m_is_at_the_hall = true;
    if (!IsLesson() || !IsOpen()) return;
    if (board.FreeSmall && IsTarget(Small)) {
      PointAt(board.UIBtnSmall);
    } else if (board.FreeBig && IsTarget(Big)) {
      PointAt(board.UIBtnBig);
    } else if (IsTarget(CommonManager::HugeBombProtoID)) {
      PointAt(board.UIBtnBigGroup);
    }
  }

  // The board also closes for a blow, and comes back after its rewards.
  void OnBoardClosed(const UIBombBoard& board) {
    if (!board.MyOwner || board.MyOwner->IsBombing()) return;
    m_is_at_the_hall = false;
    if (IsLesson() && MyInst->MyStep() == MissionStep::Achieve) OnMissionTryPoint(*this);
    FinishIfWaiting();
  }

  void DoFinishMission() override {
    m_wait_to_finish = MyType() == MissionType::Story && !NoIndicator && m_is_at_the_hall;
    if (!m_wait_to_finish) VillageMission::DoFinishMission();
  }

  bool TargetIsAvatar = false;
  bool m_is_at_the_hall = false;
  TimedCall m_recheck;  // when the next free blow is due

  FIELDS(MissionBombEgg, TargetIsAvatar)
};

COMPONENT(MissionBombEgg)
