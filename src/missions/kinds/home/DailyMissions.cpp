#include "app/Common.h"
#include "app/panels/UIManager.h"
#include "missions/kinds/GuidedMission.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/StoreMessages.h"
#include "ui/home/DevelopManager.h"
#include "ui/home/boards/UITribeCheckIn.h"
#include "ui/home/buttons/UIBtnCorner.h"
#include "ui/home/hud/UIBtnDevelop.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/home/missions/UIMissionBoard.h"

// Check in on so many days.
class MissionCheckIn : public GuidedMission {
 public:
  void Create(MissionInst& inst) override {
    GuidedMission::Create(inst);
    TryDoCheckIn();
  }

  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    if (TryPointBackToHomeAtOnce() || !UITribeInfo::Instance || !UITribeInfo::Instance->UIBtnHomeTop) return;
    UIManager::ClearUIs();
    const UIBtnCorner::Entries* entries = UITribeInfo::Instance->UIBtnHomeTop->GetPromotionBtnList(PromotionType::Top);
    if (!entries) return;
    for (const Ref<UIPromotionBtn>& each : *entries) {
      if (!each || each->Object().Name().find("CheckIn") == std::string::npos) continue;
      m_cur_step = MStep::WaitUIMain;
      return PointAt(each->UIBtnIcon);
    }
  }

 private:
  void Created() override {
    GuidedMission::Created();
    Listen(TribeInst::OnTribeInstCheckIn, [this](TribeInst& tribe) {
      if (&tribe == MyTribe) TryDoCheckIn();
    });
    Listen(StoreMessages::OnGetCheckInGiftData, [this](const ProductStacks& gifts) {
      if (!gifts.empty()) TryDoCheckIn();
    });
    Listen(UITribeCheckIn::OnUITribeCheckInOpened, [this](UITribeCheckIn& calendar, bool opened) {
      if (!opened || !IsGuiding() || !IsOpen()) return;
      const auto* today = calendar.CurItemList().Find([](const UITribeCheckInItem& day) { return day.CanCheckin; });
      if (today) PointAt(today->UIBtnIcon);
    });
  }

  void TryDoCheckIn() {
    if (!IsOpen() || !CommonManager::IsToday(MyTribe->LastCheckInTime())) return;
    // A daily record is also stamped when it begins its day, with nothing counted.
    const bool is_counted = MyInst->GetFinishCount() > 0 && CommonManager::IsToday(MyInst->LastUpdateTime());
    if (!is_counted || MyData()->IsNewbieAce()) DoMissionAction(1);
  }
};

// Log in on so many days.
class MissionDailyLogin : public GuidedMission {
 public:
  int Reached() const override { return MyTribe->TotalLoginDaysCount; }
  bool ShowsWay() const override { return false; }
};

// Come home.
class MissionDailyPower : public GuidedMission {
 public:
  int Reached() const override { return 1; }
  bool ShowsWay() const override { return false; }
};

// Have a look at the daily board. It counts once that closes.
class MissionDailyMission : public GuidedMission {
 public:
  void UpdateIndicator() override {
    GuidedMission::UpdateIndicator();
    TryPointToPromotionBtn(PromotionType::Objectives, "DailyMission");
    m_cur_step = MStep::WaitUIMain;
  }

 private:
  void Created() override {
    GuidedMission::Created();
    Listen(UIMissionBoard::OnMissionBoardOpened, [this](UIMissionBoard& board, bool opened) {
      if (!opened && board.MyMissionType == MissionType::Daily) DoMissionAction(1);
    });
  }
};

// Switch the automatic development on. Its figure shows itself in the middle of the screen, and then takes its place.
class MissionDevelop : public GuidedMission {
 public:
  void UpdateIndicator() override {
    constexpr float ShowTime = 1, GrowTime = 0.3f, Larger = 2.5f;
    GuidedMission::UpdateIndicator();
    m_btn = UITribeInfo::Instance ? UITribeInfo::Instance->ShowBtnDevelop() : nullptr;
    SceneObject* figure = m_btn ? m_btn->GetSpiriteObj() : nullptr;
    if (!figure) return;
    m_btn->SetIconStatus(false);
    if (Spring* flight = figure->Get<Spring>()) flight->Stop();
    if (!m_figure_scale) m_figure_scale = figure->Scale;
    TweenScale::Begin(*figure, GrowTime, *m_figure_scale * Larger);
    figure->SetParent(Common::Instance->UILayer());
    figure->Position = {};
    m_move_back = After(ShowTime, &MissionDevelop::MoveBack);
  }

 private:
  void Created() override {
    GuidedMission::Created();
    Listen(DevelopManager::OnChangeDevelop, [this](bool is_developing) {
      if (is_developing) DoMissionAction(1);
    });
  }

  void MoveBack() {
    SceneObject* figure = m_btn ? m_btn->GetSpiriteObj() : nullptr;
    if (!figure) return;
    figure->SetParent(&m_btn->Object(), KeepPlace::InWorld);
    TweenScale::Begin(*figure, 0.5f, *m_figure_scale);
    ListenOnce(Spring::Begin(*figure, {12, 12, 0}, 6).OnEnd, [this] {
      if (!m_btn) return;
      m_btn->SetIconStatus(true);
      if (IsOpen() && m_btn->ObjBtnBG) PointAt(m_btn->ObjBtnBG->Get<Button>());
    });
  }

  Ref<UIBtnDevelop> m_btn;
  std::optional<Vec3> m_figure_scale;  // at its place
  TimedCall m_move_back;
};

COMPONENT(MissionCheckIn)
COMPONENT(MissionDailyLogin)
COMPONENT(MissionDailyPower)
COMPONENT(MissionDailyMission)
COMPONENT(MissionDevelop)
