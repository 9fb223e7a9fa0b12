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

// Goal: break a number of eggs. The guide hand leads to the god hall, where the player breaks eggs with hammers. (The
// code also calls the hammers bombs.) TargetID is the hammer that counts, or 0 for all hammers. With TargetIsAvatar,
// the goal is to find warriors in the eggs, and TargetID is the kind of warrior that counts, or 0 for all kinds.
class MissionBombEgg : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    CountUpTo(DoneBefore());
    SetIcon("Mission", "TaskBomb");
  }

  // Sets CanAction if the player can break an egg for free now. Otherwise checks again when the next free hammer is
  // due. In the code, the hammers are called bombs. Only a few small hammers are free each day; when they are used up,
  // only the big hammer counts.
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
      if (IsTutorial()) PointAt(rewards.UIBtnFinish);
    });
  }

  // Whether this is a mission of the tutorial or of the story, without the flag NoIndicator. Only for such missions,
  // the guide hand also points at buttons in the panel with the hammers (UIBombBoard) and in the panel with the
  // rewards.
  bool IsTutorial() const { return MyData()->IsNewbieAce() && !NoIndicator; }

  // The progress that counts although the player made it before the mission began:
  // - If the mission is about a certain warrior, it counts that the tribe already has him.
  // - If a mission of the tutorial is about the small or the big hammer, it counts eggs that the player has recently
  //   broken with a free hammer of this kind. Otherwise he might have to wait for the next free hammer.
  int DoneBefore() const {
    if (TargetIsAvatar) return TargetID() > 0 && MyTribe->FindAvatarInstByProtoID(TargetID()) ? 1 : 0;
    if (!MyData()->IsNewbieAce()) return 0;
    if (TargetID() == Small) return MyTribe->GetFreeSmallBombCountToday();
    // After the player has used a free big hammer, he has to wait for the next one. So if he has to wait now, he has
    // broken an egg with it, which counts as 1.
    return TargetID() == Big && MyTribe->GetRemainFreeBombTime(Big) > 0 ? 1 : 0;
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

  // Called when the panel with the hammers has opened. In the tutorial, points at a hammer that the mission accepts and
  // that costs nothing now. If there is none, but the mission accepts the huge hammer, points at the button that breaks
  // ten eggs with the huge hammer.
  void OnBoardOpened(const UIBombBoard& board) {
    m_is_hammer_panel_open = true;
    if (!IsTutorial() || !IsOpen()) return;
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
    if (IsTutorial() && MyInst->MyStep() == MissionStep::Achieve) OnMissionTryPoint(*this);
    FinishIfWaiting();
  }

  void DoFinishMission() override {
    m_wait_to_finish = MyType() == MissionType::Story && !NoIndicator && m_is_hammer_panel_open;
    if (!m_wait_to_finish) VillageMission::DoFinishMission();
  }

  bool TargetIsAvatar = false;
  // Whether the panel with the hammers is open, or will open again after the player has seen the rewards.
  bool m_is_hammer_panel_open = false;
  TimedCall m_recheck;  // the next call of CheckMissionCanAction

  FIELDS(MissionBombEgg, TargetIsAvatar)
};

COMPONENT(MissionBombEgg)
