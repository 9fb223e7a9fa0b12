#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "ui/home/buildings/UIBuildingMove.h"
#include "ui/store/UIMainStore.h"
#include "ui/store/UIStoreContentBase.h"
#include "world/buildings/BuildingOverlays.h"

// Have so many buildings of the target's row stand. The end of an upgrade counts as one more.
class MissionBuild : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    int standing = 0;
    for (const BuildingInst* each : MyTribe->FindBuildingInstsByProtoID(TargetID())) {
      IsSite(*each) ? WaitToAchieve() : void(++standing);
    }
    CountUpTo(standing);
    UpdateIconByProduct(TargetID());
  }

  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    if (const ProductData* plan = DataBank().ProductDB.Find(TargetID())) {
      CanAction = MyTribe->Grade >= plan->BuildingGrade && MyTribe->ValidStorage(plan->StorageInstList());
    }
    VillageMission::CheckMissionCanAction();
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (TryPointBackToHome()) return;
    const Building* target = First(BuildingsOf(TargetID()));
    if (!target) {
      TryPointBuildingOperation(CommonManager::BlockProtoID);
    } else if (!IsSite(*target->MyInst)) {
      DoMissionAction(1);
    } else if (TrySkip) {
      PointAtFinishNow(target->InstID, 0.3f);
    }
  }

 private:
  static bool IsSite(const BuildingInst& building) {
    return building.MyState() == BuildingInstState::PreBuild || building.MyState() == BuildingInstState::InBuild;
  }
  bool IsMine(const Ref<Building>& building) const { return building && building->ProtoID == TargetID(); }

  void Created() override {
    VillageMission::Created();
    RecheckOnWoods();
    Listen(Building::OnBuildingFinishBuild, [this](Building& building) {
      if (IsMine(building)) DoMissionAction(1);
    });
    Listen(Building::OnBuldingChangeState, &MissionBuild::OnBuldingChangeState);
    Listen(UIMainStore::OnStoreUpdate, &MissionBuild::OnStoreUpdate);
    Listen(UIStoreContentBase::OnStoreContentOpened, &MissionBuild::OnStoreContentOpened);
    Listen(UIBuildingMove::OnUIBuildingMoveOpened, [this](UIBuildingMove& arrows) {
      if (IsGuiding() && TrySkip && IsMine(arrows.OwnerBuilding)) PointAt(arrows.UIBtnMoveOK);
    });
    Listen(UIBuildingInBuild::OnUIBuildingInBuildOpen, [this](UIBuildingInBuild& marker) {
      if (TrySkip && IsMine(marker.OwnerBuilding)) PointAt(marker.UIBtnFinish);
    });
  }

  void OnBuldingChangeState(Building& building, BuildingInstState state) {
    if (state != BuildingInstState::InBuild || !IsMine(building)) return;
    if (AddKept(MyInst->GetFinishCount(), 1) < MyInst->TotalCount()) return;
    WaitToAchieve();
    OnMissionWaitToAchieve(*this);
  }

  void OnStoreUpdate(UIMainStore& store) {
    if (!IsGuiding()) return;
    m_cur_step = MStep::PointButton;
    const UIStoreCatelog* tab =
        store.CatelogList().Find([](const UIStoreCatelog& each) { return each.MyStoreType == ShopType::Building; });
    if (tab) PointAt(tab->UIBtnCatelog);
  }

  void OnStoreContentOpened(UIStoreContentBase& shop, ShopType type, int building_type) {
    if (type != ShopType::Building || !IsGuiding()) return;
    m_cur_step = MStep::WaitUIBuildingPop;
    const BuildingData* row = DataBank().BuildingDB.Find(TargetID());
    if (building_type == 0 || (row && row->Type == building_type)) PointAtArticle(shop, TargetID());
  }
};

// Have the target, a boss, stand on a pedestal. It looks for him whenever a MissionBuild would count.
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
