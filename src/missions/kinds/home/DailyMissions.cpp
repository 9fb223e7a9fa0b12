// Missions about what a player does every day, and a mission about the button that lets the warriors improve
// automatically.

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

// Goal: check in on a number of days.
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

  // If the player has checked in today, counts this check-in, unless it was counted before.
  void TryDoCheckIn() {
    if (!IsOpen() || !CommonManager::IsToday(MyTribe->LastCheckInTime())) return;
    // The daily reset also sets LastUpdateTime to today, but then the count is 0.
    const bool is_counted = MyInst->GetFinishCount() > 0 && CommonManager::IsToday(MyInst->LastUpdateTime());
    if (!is_counted || MyData()->IsNewbieAce()) DoMissionAction(1);
  }
};

// Goal: log in on a number of days.
class MissionDailyLogin : public GuidedMission {
 public:
  int Reached() const override { return MyTribe->TotalLoginDaysCount; }
  bool ShowsWay() const override { return false; }
};

// A daily gift of power. The goal is reached as soon as the gift is available, so the player only has to claim it.
class MissionDailyPower : public GuidedMission {
 public:
  int Reached() const override { return 1; }
  bool ShowsWay() const override { return false; }
};

// Goal: look at the board of the daily missions. The goal is reached when the player closes the board.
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

// Goal: switch on the automatic improvement of warriors. A figure that flies across the screen shows the player the
// right button.
class MissionDevelop : public GuidedMission {
 public:
  void UpdateIndicator() override {
    constexpr float ShowTime = 1, GrowTime = 0.3f;  // seconds
    constexpr float Enlarged = 2.5f;
    GuidedMission::UpdateIndicator();
    m_btn = UITribeInfo::Instance ? UITribeInfo::Instance->ShowBtnDevelop() : nullptr;
    SceneObject* figure = m_btn ? m_btn->GetSpiriteObj() : nullptr;
    if (!figure) return;
    m_btn->SetIconStatus(false);
    if (Spring* flight = figure->Get<Spring>()) flight->Stop();
    if (!m_figure_scale) m_figure_scale = figure->Scale;
    TweenScale::Begin(*figure, GrowTime, *m_figure_scale * Enlarged);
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
  // The normal scale of the small figure that stands on the button m_btn. Empty until the figure is enlarged for the
  // first time.
  std::optional<Vec3> m_figure_scale;
  TimedCall m_move_back;
};

COMPONENT(MissionCheckIn)
COMPONENT(MissionDailyLogin)
COMPONENT(MissionDailyPower)
COMPONENT(MissionDailyMission)
COMPONENT(MissionDevelop)
