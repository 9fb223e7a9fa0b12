// Missions for players who pay with real money, and the gifts that they get each day.

#include "app/Common.h"
#include "data/LocalDataManager.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "data/rows/StoreRows.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/base/CommonManager.h"
#include "model/buildings/GoodsInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/records/RecordEvents.h"
#include "ui/common/UIPromotionBtn.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/store/UIStoreContentBase.h"
#include "ui/store/UIVipInfo.h"
#include "world/HomeManager.h"

// Goal: buy something with real money a number of times.
class MissionPayment : public GuidedMission {
 public:
  int Reached() const override {
    return MyType() == MissionType::Daily ? MyTribe->GetPaymentCountToday() : MyTribe->PaymentCount;
  }
  // The guide hand does not have to lead to the store: the panel for the first purchase (UIMissionFirstPay) has a
  // button that opens it.
  bool ShowsWay() const override { return false; }
};

// Base class of the missions that guide the player to the button for payments.
class PayMission : public VillageMission {
 public:
  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    m_cur_step = MStep::WaitUIMain;
    const UITribeInfo* hud = UITribeInfo::Instance.Get();
    if (!hud) return;
    for (const Ref<UIPromotionBtn>& each : {hud->UIBtnFirstPay, hud->UIBtnPay}) {
      if (each && each->Object().IsShownSelf()) return PointAt(each->UIBtnIcon, 0.1f);
    }
  }
};

// Goal: reach a grade with the tribe. The grade counts only for players who have paid at least once.
class MissionPayReturn : public PayMission {
 public:
  void Create(MissionInst& inst) override {
    PayMission::Create(inst);
    CountGrade();
  }

 private:
  void Created() override {
    PayMission::Created();
    Listen(TribeInfo::OnTribeDiamondAdd, [this](int tribe_id) {
      if (tribe_id == MyTribe->ID) CountGrade();
    });
    Listen(TribeInst::OnTribeInstUpgrade, [this](TribeInst& tribe) {
      if (&tribe == MyTribe) CountGrade();
    });
  }

  void CountGrade() {
    if (MyTribe->PaymentCount > 0) WaitToAchieve();
    if (MyInst->MyStep() == MissionStep::WaitToAchieve) CountUpTo(MyTribe->Grade);
  }
};

// Goal: reach a VIP level.
class MissionVipGift : public PayMission {
 public:
  int Reached() const override { return MyTribe->VIP; }
};

// Base class of the daily gifts for players who have paid. These gifts look like missions, but are claimed with
// requests of their own.
class DailyGiftMission : public PayMission {
 public:
  void Create(MissionInst& inst) override {
    PayMission::Create(inst);
    UpdateStatus();
  }

  void GetReward(bool) override {
    if (CanSend()) SubmitClaim();
  }

 protected:
  void Created() override {
    PayMission::Created();
    Listen(RecordEvents::OnGetTribeInstData, [this](TribeInst& tribe) {
      if (&tribe == MyTribe) CatchUp();
    });
    Listen(HomeManager::OnHomeLoadTribeFinish, &DailyGiftMission::CatchUp);
  }

  virtual std::optional<ProductStacks> Gift() const = 0;
  virtual bool IsEntitled() const = 0;
  virtual bool IsTakenToday() const = 0;
  virtual void SubmitClaim() = 0;

  // If the player has a right to the gift, marks the mission as achieved or, if he has taken today's gift, as finished.
  void UpdateStatus() {
    DataBank().GetMissionDataByID(MyInst->ProtoID)->SetRewardList(Gift());  // the mission boards show this list
    MyInst->GetFinishCount();                                               // on a new day, this call resets the record
    if (MyInst->CurStepValue > MissionStep::Achieve || !IsEntitled()) return;
    if (IsTakenToday()) {
      OnClaimAnswered(true);
    } else {
      DoMissionAction(1);
    }
  }

  // If the player has got today's gift, finishes the mission for today.
  void OnClaimAnswered(bool is_given) {
    if (!is_given || !Common::CheckCurrentMyTribe()) return;
    if (ChangeMissionStep(MissionStep::Finished, false)) DoFinishMission();
  }

 private:
  // Finishes the mission if the player already has today's gift. This is needed if the server's answer to the claim was
  // lost, or came during a visit to another tribe.
  void CatchUp() {
    if (IsEntitled() && IsTakenToday()) OnClaimAnswered(true);
  }
  void ShowPopReward() override {}
};

// The daily gift for a VIP level.
class MissionVipDailyReward : public DailyGiftMission {
 public:
  void Create(MissionInst& inst) override {
    DailyGiftMission::Create(inst);
    SetIcon("Common", "VIP");
  }

 private:
  void Created() override {
    DailyGiftMission::Created();
    Listen(StoreMessages::OnGetVipDailyRewardsData, &MissionVipDailyReward::OnClaimAnswered);
    Listen(TribeInst::OnTribeInstPlusVIP, [this](TribeInst& tribe) {
      if (&tribe == MyTribe) UpdateStatus();
    });
  }

  std::optional<ProductStacks> Gift() const override { return MyTribe->GetVipDailyRewards(MyTribe->VIP); }
  bool IsEntitled() const override { return MyTribe->VIP > 0; }
  bool IsTakenToday() const override { return !MyTribe->ValidGetVipDailyRewards(); }
  void SubmitClaim() override { StoreMessages::SubmitGetVipDailyRewards(); }
};

// The diamonds that a month card brings each day.
class MissionMothlyCard : public DailyGiftMission {
 public:
  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = IsEntitled() && !IsTakenToday();
    DailyGiftMission::CheckMissionCanAction();
  }

 private:
  static constexpr int Card = ProductType::DiamondCard;  // ID of the month card; equal to its product type

  void Created() override {
    DailyGiftMission::Created();
    Listen(StoreMessages::OnGetMonthlyCardDiamondData, &MissionMothlyCard::OnClaimAnswered);
    Listen(GoodsInfo::OnPayGoodsToTribeFinish, [this](TribeInst& tribe, const GoodsData& goods) {
      if (&tribe == MyTribe && goods.MyType() == ShopType::Treasure && goods.TheID == Card) UpdateStatus();
    });
    Listen(UIStoreContentBase::OnStoreContentOpened, [this](UIStoreContentBase& shop, ShopType type) {
      if (type != ShopType::Treasure || m_cur_step != MStep::WaitUIMain) return;
      // The shop may show the VIP privileges instead of its articles. ShowGoods shows the articles again, so that the
      // guide hand can point at the month card.
      if (shop.MyVipInfo) shop.MyVipInfo->ShowGoods();
      PointAtArticle(shop, Card, {0, -60, 0});
    });
  }

  std::optional<ProductStacks> Gift() const override {
    ProductStacks gift = MyData()->RewardList();
    if (gift.empty()) gift.emplace_back();
    gift.front() = {CommonManager::DiamondProductID, CommonManager::MyCommonData().MonthlyCardDiamonds};
    return gift;
  }
  bool IsEntitled() const override { return MyTribe->ValidMonthlyCardExpiration(); }
  bool IsTakenToday() const override { return MyTribe->AlreadyGetMonthlyCardDiamonds(); }
  void SubmitClaim() override { StoreMessages::SubmitGetMonthlyCardDiamonds(); }
};

COMPONENT(MissionPayment)
COMPONENT(MissionPayReturn)
COMPONENT(MissionVipGift)
COMPONENT(MissionVipDailyReward)
COMPONENT(MissionMothlyCard)
