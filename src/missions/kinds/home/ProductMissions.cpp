// Missions about goods that the village makes.

#include <map>

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/home/VillageMission.h"
#include "model/base/CommonManager.h"
#include "model/buildings/QueueInst.h"
#include "model/tribe/TribeInfo.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "ui/avatars/warriors/UIWarriorUpMain.h"
#include "ui/common/cards/UIAvatarItem.h"
#include "ui/home/buildings/UIBuildingPopMenu.h"
#include "ui/home/goods/UIFactory.h"
#include "ui/home/goods/UIFactoryItems.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/production/BuildingProductItem.h"

namespace {
bool IsProducer(const Building& building) {
  return building.MyType == BuildingType::Production || building.MyType == BuildingType::Factory;
}

bool Makes(const Building& building, const ProductData& product) {
  return building.ProductID() == product.ID || building.MyData()->MyProductType() == product.MyType();
}

// On some buildings, finished products wait in a bubble until the player taps it. Returns the bubble with this
// product, or null if there is none.
BuildingProductItem* BubbleOf(const Building& building, int product_id) {
  for (BuildingProductItem* each : building.ProductItemList()) {
    if (each->ProductID() == product_id) return each;
  }
  return nullptr;
}

// Chooses the best building for this product, preferably one that has some of it ready.
Building* MakerOf(const ProductData& product, std::vector<Building*> buildings) {
  std::erase_if(buildings, [&product](const Building* each) { return !IsProducer(*each) || !Makes(*each, product); });
  for (Building* each : buildings) {
    const bool is_some_ready = BubbleOf(*each, product.ID) != nullptr;
    if (is_some_ready) return each;
  }
  // Prefers a building that makes exactly this product to one that only makes the same type of product.
  for (Building* each : buildings) {
    const bool is_for_this_product = each->MyData()->ProductID == product.ID;
    if (is_for_this_product) return each;
  }
  return buildings.empty() ? nullptr : buildings.front();
}
}  // namespace

// --- making goods ---

// Goal: make a number of products in a certain building (TargetID), or in any factory if the mission names no building.
class MissionFactory : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    UpdateIconByProduct(TargetID());
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (TryPointBackToHome()) return;
    UIManager::ClearUIs();
    if (Building* factory = First(TargetID() > 0 ? BuildingsOf(TargetID()) : BuildingsOfType(BuildingType::Factory))) {
      Indicate(*factory);
    } else if (const BuildingData* row = DataBank().BuildingDB.Find(TargetID())) {
      Warn("BuildingFirst", row->Name);
    }
  }

 private:
  void Created() override {
    VillageMission::Created();
    Listen(BuildingInst::OnBuldingInstFinishProduce, [this](BuildingInst& building, int, int count) {
      if (IsTarget(building.ProtoID)) DoMissionAction(count);
    });
  }
};

// Goal: make a number of products of a certain type (TargetID).
class MissionProductType : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    const auto& products = DataBank().GetProductsByType(ProductType(TargetID()));
    if (!products.empty()) UpdateIconByProduct(products.front()->ID);
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (TargetID() == ProductType::None || TryPointBackToHome()) return;
    UIManager::ClearUIs();
    Building* maker = First(AllBuildings(), [this](const Building& each) {
      return IsIn(each, BuildingInstState::Idle) && IsProducer(each) && each.MyData()->ProductType == TargetID();
    });
    if (maker) m_cur_point_building = maker;
    if (m_cur_point_building) Indicate(*m_cur_point_building);
  }

 private:
  void Created() override {
    VillageMission::Created();
    Listen(BuildingInst::OnBuldingInstFinishProduce, [this](BuildingInst&, int product_id, int count) {
      const ProductData* product = DataBank().ProductDB.Find(product_id);
      if (product && product->Type == TargetID()) DoMissionAction(count);
    });
  }

  bool OnBuildingPopOpened(UIBuildingPopMenu& menu) override {
    if (m_cur_step != MStep::WaitUIBuildingPop) return false;
    m_cur_step = MStep::WaitUIMain;
    if (menu.OwnerBuilding.Get() == m_cur_point_building.Get()) PointAtOperation(menu);
    return true;
  }

  Ref<Building> m_cur_point_building;
};

// Goal: collect a number of a certain product (TargetID) from the buildings that make it. Products that the player
// orders to be made immediately (SubmitFactorNow) also count.
class MissionProduct : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    m_product_data = DataBank().ProductDB.Find(TargetID());
    UpdateIconByProduct(TargetID());
  }

  // Finds out whether a factory has finished the product, or has room and no order for it yet.
  void CheckMissionCanAction() override {
    if (!IsOpen()) return;
    CanAction = First(BuildingsOfType(BuildingType::Factory), [this](const Building& each) {
      const bool is_maker =
          m_product_data && !each.MyInst->IsSite() && each.MyData()->MyProductType() == m_product_data->MyType();
      return is_maker && (BubbleOf(each, TargetID()) || CanBeQueued(*each.MyInst));
    });
    VillageMission::CheckMissionCanAction();
  }

  // Points at finished goods, at a building that can make them, or at the button that finishes them at once.
  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    if (!m_product_data) return;
    UIManager::ClearUIs();
    if (Building* maker = FindMaker()) m_cur_point_building = maker;
    if (!m_cur_point_building) return WarnOfMissingMaker();
    if (TryPointBackToHome()) return;
    const BuildingProductItem* bubble = BubbleOf(*m_cur_point_building, TargetID());
    const bool can_be_finished_now = TrySkip && m_cur_point_building->ProductID() == TargetID();
    if (!bubble && !can_be_finished_now) return Indicate(*m_cur_point_building);
    WorldManager::Instance->MoveCameraToTarget(*m_cur_point_building, /*delta_x=*/0, /*time=*/1, /*check_bound=*/true);
    if (bubble) {
      PointAt(bubble->UIBtnClick);
    } else {
      PointAtFinishNow(m_cur_point_building->InstID, 0);
    }
  }

 protected:
  void Created() override {
    VillageMission::Created();
    Listen(BuildingProductItem::OnBuildingProductItemCreate, &MissionProduct::OnBuildingProductItemCreate);
    Listen(BuildingInst::OnBuldingInstAddQueueNum, [this](BuildingInst&, int product_id, bool has_started) {
      if (!has_started || m_cur_step != MStep::PointButton || product_id != TargetID()) return;
      m_cur_step = MStep::PointSkip;
      // OnFactoryClosed runs when the factory's panel closes. If the panel is closed already, calls it now.
      After(0.3f, [this] {
        if (m_cur_step == MStep::PointSkip && !UIManager::Find<UIFactory>()) OnFactoryClosed();
      });
    });
    Listen(UIFactory::OnUIFactoryOpened,
           [this](UIFactory& panel, bool opened) { opened ? OnFactoryOpened(panel) : OnFactoryClosed(); });
    Listen(UIFactory::OnProductPageOpened, [this](UIFactory& panel, int product_id) {
      if (m_cur_step != MStep::PointButton) return;
      if (product_id == TargetID()) PointAt(panel.UIBtnProduceCurrent);
      if (product_id == 0) PointAtProduct(panel);
    });
    // The product was taken from a building's stock. The mission counts it only when the server has answered, so the
    // number is stored until then.
    Listen(BuildingInfo::OnBuldingStorageUsed, [this](BuildingInst& building, int product_id, int count) {
      if (product_id == TargetID() && &building != MyTribe->MyStoreBuilding()) m_taken[building.ID] += count;
    });
    Listen(BuildingMessages::OnGatherBuildingStorageData, &MissionProduct::OnGatherBuildingStorageData);
    Listen(BuildingMessages::OnProductMadeNow, [this](int product_id) {
      if (product_id != TargetID() || !IsOpen()) return;
      const bool was_guiding = IsGuiding();
      DoMissionAction(1);
      // Closes the guide hand, because it still points at a button that the player no longer needs.
      if (was_guiding && !IsOpen()) Common::CloseUIPointer();
    });
  }

 private:
  // Whether the factory has room for another order, and has no order yet for the product that the mission asks for.
  bool CanBeQueued(const BuildingInst& factory) const {
    const auto is_target = [this](const QueueInst* slot) { return slot->ProtoID == TargetID(); };
    return std::ranges::none_of(factory.ProduceQueueList(), is_target) && factory.IsProduceQueueValible();
  }

  // Counts the goods that the player has collected from a building.
  void OnGatherBuildingStorageData(int building_inst_id, const ProductStacks& asked_for) {
    const auto stack = std::ranges::find(asked_for, TargetID(), &ProductStack::ProtoID);
    if (stack == asked_for.end()) return;
    const int taken = std::exchange(m_taken[building_inst_id], 0);
    DoMissionAction(stack->Count > 0 ? stack->Count : taken);  // the count 0 stands for the whole stack
    CheckMissionCanAction();
  }

  // The building at which the guide hand points. Prefers a building that can take another order; factories with a full
  // queue are the second choice.
  Building* FindMaker() const {
    if (m_product_data->MyType() == ProductType::Idol) return First(BuildingsOf(CommonManager::GodHallProtoID));
    Buildings idle = AllBuildings();
    std::erase_if(idle, [](const Building* each) { return !IsIn(*each, BuildingInstState::Idle); });
    Buildings free = idle;
    std::erase_if(free, [](const Building* each) {
      return each->MyType == BuildingType::Factory && !each->MyInst->IsProduceQueueValible();
    });
    Building* maker = MakerOf(*m_product_data, free);
    return maker ? maker : MakerOf(*m_product_data, idle);
  }

  // Warns the player that he first needs a building that makes this type of product, and names such a building.
  void WarnOfMissingMaker() const {
    for (const auto& [id, row] : DataBank().BuildingDB) {
      if (row.MyProductType() != m_product_data->MyType()) continue;
      Warn("NeedFactory", row.Name);
      return;
    }
  }

  bool OnBuildingPopOpened(UIBuildingPopMenu& menu) override {
    if (m_cur_step != MStep::WaitUIBuildingPop || !m_product_data) return false;
    m_cur_step = MStep::WaitUIMain;
    const Building* owner = menu.OwnerBuilding.Get();
    if (owner && owner == m_cur_point_building.Get() && Makes(*owner, *m_product_data)) PointAtOperation(menu);
    return true;
  }

  void OnFactoryOpened(UIFactory& panel) {
    if (m_cur_step != MStep::WaitUIMain) return;
    m_factory_ui = panel;
    PointAtProduct(panel);
  }

  void PointAtProduct(const UIFactory& panel) {
    const UIFactoryIcon* icon =
        panel.CurItemList().Find([this](const UIFactoryIcon& each) { return each.ProductID == TargetID(); });
    if (!icon) return;
    m_cur_step = MStep::PointButton;
    PointAt(icon->UIBtnMsgClick);
  }

  void OnFactoryClosed() {
    if (!TrySkip || !m_cur_point_building) return;
    if (m_cur_point_building->ProductID() > 0 && m_cur_step == MStep::PointSkip) {
      PointAtFinishNow(m_cur_point_building->InstID, 0);
    } else if (const auto bubbles = m_cur_point_building->ProductItemList(); !bubbles.empty()) {
      PointAt(bubbles.back()->UIBtnClick);
    }
  }

  // If a finished product appears on the building that the guide hand has shown, points at the product.
  void OnBuildingProductItemCreate(BuildingProductItem& bubble) {
    if (!IsOpen() || !bubble.OwnerBuilding || bubble.ProductID() != TargetID()) return;
    const bool is_over_maker = bubble.OwnerBuilding.Get() == m_cur_point_building.Get();
    if (!NoIndicator && is_over_maker && !m_factory_ui) PointAt(bubble.UIBtnClick);
    CheckMissionCanAction();
  }

  const ProductData* m_product_data = nullptr;
  Ref<Building> m_cur_point_building;
  Ref<UIFactory> m_factory_ui;
  std::map<int, int> m_taken;  // collected goods that the mission has not counted yet, by the ID of the building
};

// Goal: get a certain idol (TargetID). If the list of bosses opens during the guidance, the guide hand points at the
// boss to whom this idol belongs.
class MissionProductIdol : public MissionProduct {
  void Created() override {
    MissionProduct::Created();
    Listen(UIWarriorUpMain::OnUIWarriorUpMainOpened, &MissionProductIdol::OnUIWarriorMainOpened);
  }

  void OnUIWarriorMainOpened(UIWarriorUpMain& list) {
    constexpr int BossIdMinusIdolId = 1900;
    if (m_cur_step != MStep::WaitUIMain) return;
    if (!list.OwnerBuilding || list.OwnerBuilding->ProtoID != CommonManager::GodHallProtoID) return;
    const UIAvatarItem* card = list.WarriorItemList().Find(
        [this](const UIAvatarItem& each) { return each.MyData && each.MyData->ID - BossIdMinusIdolId == TargetID(); });
    if (!card) return;
    m_cur_step = MStep::PointWarrior;
    PointAt(card->UIBtnMsgClick);
  }
};

// --- gaining goods from any source ---

// Goal: gain an amount of a certain product (TargetID), for example by collecting it or as a reward.
class MissionGatherToTribe : public VillageMission {
 public:
  void Create(MissionInst& inst) override {
    VillageMission::Create(inst);
    UpdateIconByProduct(TargetID());
  }

  void UpdateIndicator() override {
    VillageMission::UpdateIndicator();
    UIManager::ClearUIs();
    if (TryPointBackToHome()) return;
    const ProductData* product = DataBank().ProductDB.Find(TargetID());
    Building* maker = product ? MakerOf(*product, AllBuildings()) : nullptr;
    const BuildingProductItem* bubble = maker ? BubbleOf(*maker, TargetID()) : nullptr;
    if (!bubble) return ShowThatNothingIsReady(maker);
    WorldManager::Instance->MoveCameraToTarget(*maker, /*delta_x=*/0, /*time=*/2, /*check_bound=*/true);
    PointAt(bubble->UIBtnClick, 0.1f);
  }

 protected:
  virtual void ShowThatNothingIsReady(Building* maker) {
    if (maker) Indicate(*maker);
  }

  void Created() override {
    VillageMission::Created();
    Listen(TribeInfo::OnTribeGain, [this](TribeInst& tribe, int product_id, int count) {
      if (HomeManager::Instance && &tribe == MyTribe && product_id == TargetID()) DoMissionAction(count);
    });
  }
};

// Goal: gain an amount of a product. What the player's islands pay as tribute counts, too. The class does the same as
// MissionGatherToTribe; it exists because an object template names it.
class MissionGatherTribute : public MissionGatherToTribe {};

// Like MissionGatherToTribe. But with NoToSkip, the mission is achieved if the guide hand finds no finished product to
// point at.
class MissionGatherStorage : public MissionGatherToTribe {
  void ShowThatNothingIsReady(Building* maker) override {
    if (NoToSkip) {
      DoMissionAction(MyData()->TotalCount);
    } else {
      MissionGatherToTribe::ShowThatNothingIsReady(maker);
    }
  }

  bool NoToSkip = false;

  FIELDS(MissionGatherStorage, NoToSkip)
};

COMPONENT(MissionFactory)
COMPONENT(MissionProductType)
COMPONENT(MissionProduct)
COMPONENT(MissionProductIdol)
COMPONENT(MissionGatherToTribe)
COMPONENT(MissionGatherTribute)
COMPONENT(MissionGatherStorage)
