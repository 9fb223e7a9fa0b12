#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingPlan.h"
#include "model/tribe/TribeInst.h"
#include "ui/home/buildings/UIBuildingMove.h"
#include "ui/store/UIMainStore.h"
#include "ui/store/UIStoreContentBase.h"
#include "world/buildings/BuildingOverlays.h"

// Goal: own a number of buildings of a certain kind (TargetID). Unfinished buildings do not count.
class MissionBuild : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    for (const BuildingInst* each : MyTribe->FindBuildingInstsByProtoID(TargetID())) {
      if (each->IsSite()) WaitToAchieve();
    }
    UpdateIconByProduct(TargetID());
  }

  int Reached() const override {
    const auto stands = [](const BuildingInst* each) {
      return !each->IsSite() && each->MyState() != BuildingInstState::Locked;
    };
    return static_cast<int>(std::ranges::count_if(MyTribe->FindBuildingInstsByProtoID(TargetID()), stands));
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    if (DataBank().ProductDB.Find(TargetID())) {
      const BuildingPlan plan(*MyTribe, TargetID());
      CanAction = plan.IsAllowed() && MyTribe->ValidStorage(plan.Price);
    }
    VillageMission::CheckMissionCanAction();
  }

  // If the building is not under construction yet, points at the empty plot, where the player can buy it.
  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (TryPointBackToHome()) return;
    CatchUp();
    const Building* site = First(BuildingsOf(TargetID()), [](const Building& each) { return each.MyInst->IsSite(); });
    if (!site) {
      TryPointBuildingOperation(CommonManager::BlockProtoID);
    } else if (TrySkip) {
      PointAtFinishNow(site->InstID, 0.3f);
    }
  }

 private:
  bool IsTargetKind(const Ref<Building>& building) const { return building && building->ProtoID == TargetID(); }

  void Created() override {
    VillageMission::Created();
    RecheckOnStock();
    Listen(Building::OnBuildingFinishBuild, [this](Building& building) {
      if (IsTargetKind(building)) CatchUp();
    });
    Listen(Building::OnBuldingChangeState, &MissionBuild::OnBuldingChangeState);
    Listen(UIMainStore::OnStoreUpdate, &MissionBuild::OnStoreUpdate);
    Listen(UIStoreContentBase::OnStoreContentOpened, &MissionBuild::OnStoreContentOpened);
    Listen(UIBuildingMove::OnUIBuildingMoveOpened, [this](UIBuildingMove& arrows) {
      if (IsGuiding() && IsTargetKind(arrows.OwnerBuilding)) PointAt(arrows.UIBtnMoveOK);
    });
    Listen(UIBuildingInBuild::OnUIBuildingInBuildOpen, [this](UIBuildingInBuild& marker) {
      if (IsGuiding() && TrySkip && IsTargetKind(marker.OwnerBuilding)) PointAt(marker.UIBtnFinish);
    });
  }

  // The tribe has started to build. If this is the last building that the mission needs, the player only has to wait
  // now.
  void OnBuldingChangeState(Building& building, BuildingInstState state) {
    if (state != BuildingInstState::InBuild || !IsTargetKind(building)) return;
    const bool is_last_one = AddSaturating(MyInst->GetFinishCount(), 1) >= MyInst->TotalCount();
    if (!is_last_one) return;
    WaitToAchieve();
    OnMissionWaitToAchieve(*this);
  }

  // The store shows its list of shops: points at the shop that sells the building.
  void OnStoreUpdate(UIMainStore& store) {
    if (!IsGuiding()) return;
    m_cur_step = MStep::PointButton;
    const BuildingData* row = DataBank().BuildingDB.Find(TargetID());
    const UIStoreCatelog* tab = store.CatelogList().Find([row](const UIStoreCatelog& each) {
      return each.MyStoreType == ShopType::Building && row && each.MyArg == row->Type;
    });
    if (tab) PointAt(tab->UIBtnCatelog);
  }

  void OnStoreContentOpened(UIStoreContentBase& shop, ShopType type, int) {
    if (type != ShopType::Building || !IsGuiding()) return;
    m_cur_step = MStep::WaitUIBuildingPop;
    PointAtArticle(shop, TargetID());
  }
};

// Goal: place a boss on a pedestal. If TargetID is set, only this boss counts. The pedestals are checked whenever the
// base class calls DoMissionAction.
class MissionBuildBossIdol : public MissionBuild {
 public:
  void DoMissionAction(int) override {
    const auto holds_target = [this](const Building& pedestal) {
      const AvatarInst* boss = AvatarInfo::GetInst(pedestal.MyInst->BindFighterInstID);
      return boss && IsTarget(boss->ProtoID);
    };
    if (First(BuildingsOfType(BuildingType::Boss), holds_target)) MissionBuild::DoMissionAction(1);
  }
};

COMPONENT(MissionBuild)
COMPONENT(MissionBuildBossIdol)
