#include "app/openers/GoodsOpeners.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/CommonData.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/tasks/BoxInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "ui/home/buttons/UIBtnBuildingTitle.h"
#include "ui/home/hud/UITribeInfo.h"
#include "world/HomeManager.h"
#include "world/OrderManager.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"
#include "world/scenery/MineEggBlock.h"

// What the title of each kind of building counts. Only templates name these classes.

class UIBtnBuilding : public UIBtnBuildingTitle {};
class UIBtnProduction : public UIBtnBuildingTitle {};
class UIBtnWarehouse : public UIBtnBuildingTitle {};
COMPONENT(UIBtnBuilding)
COMPONENT(UIBtnProduction)
COMPONENT(UIBtnWarehouse)

// A bomb that can be used now. It stands on the egg block, and leads to where eggs are broken.
class UIBtnBomb : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOn(ActivityMessages::OnDoBreakEggData);
    Listen(MineEggBlock::OnMineEggBlockBombing, [this](bool start) { SetShown(UISpriteBG, !start); });
  }
  int Count() override {
    TribeInst& tribe = *MyTribe();
    if (HasLockedHall()) return 0;
    if (tribe.GetRemainProductStorage(CommonManager::HugeBombProtoID) > 0) return 1;
    float wait = tribe.GetRemainFreeBombTime(CommonManager::BigBombProtoID);
    if (tribe.GetRemainFreeSmallBombCountToday() > 0) {
      wait = std::min(wait, tribe.GetRemainFreeBombTime(CommonManager::SmallBombProtoID));
    }
    if (wait > 0) m_recount = After(wait, [this] { UpdateTotalNums(); });
    return wait <= 0;
  }
  void OnClickOwn() override {
    UIBtnBuildingTitle::OnClickOwn();
    Building* hall = WorldManager::OldestBuilding(CommonManager::GodHallProtoID);
    if (hall && HasLockedHall()) return hall->OnClick();  // which says when it will open
    HomeManager::Instance->GoToBuilding(CommonManager::GodHallProtoID);
  }
  bool HasLockedHall() const {
    const std::vector<BuildingInst*> halls = MyTribe()->FindBuildingInstsByProtoID(CommonManager::GodHallProtoID);
    return !halls.empty() && halls.front()->MyState() == BuildingInstState::Locked;
  }

  TimedCall m_recount;
};
COMPONENT(UIBtnBomb)

class UIBtnBoss : public UIBtnBuildingTitle {
  void Subscribe() override { RecountOnWarriors(); }
  int Count() override { return GetAvatarChores(AvatarType::Boss); }
  void OnClickOwn() override { ClickIfStanding(CommonManager::GodHallProtoID); }
};
COMPONENT(UIBtnBoss)

class UIBtnWarriors : public UIBtnBuildingTitle {
  void Subscribe() override { RecountOnWarriors(); }
  int Count() override { return GetAvatarChores(AvatarType::Warrior); }
  void OnClickOwn() override { ClickIfStanding(CommonManager::TechnologyProtoID); }
};
COMPONENT(UIBtnWarriors)

// An empty pedestal, while a boss stands on none.
class UIBtnBossIdol : public UIBtnBuildingTitle {
  void Subscribe() override { RecountOn(BuildingMessages::OnBuildingChangeFighterData); }
  int Count() override {
    if (Record() && Record()->BindFighterInstID > 0) return 0;
    const std::vector<BuildingInst*> idols = MyTribe()->FindBuildingInstsByType(BuildingType::Boss);
    return std::ranges::any_of(MyTribe()->RecruitedAvatars(AvatarType::Boss), [&idols](const AvatarInst* each) {
      return std::ranges::count(idols, each->ID, &BuildingInst::BindFighterInstID) == 0;
    });
  }
};
COMPONENT(UIBtnBossIdol)

// A product that can be begun now.
class UIBtnFactory : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    RecountOn(BuildingInfo::OnBuildingUpgrade, BuildingInst::OnBuldingInstAddQueueNum,
              BuildingInst::OnBuldingInstRemoveQueueNum);
  }
  int Count() override {
    const BuildingInst* factory = Record();
    if (!factory || !factory->MyData()) return 0;
    if (factory->MyState() != BuildingInstState::Idle || !factory->IsProduceQueueValible()) return 0;
    const auto& products = DataBank().GetProductsByType(ProductType(factory->MyData()->ProductType));
    return std::ranges::any_of(products, [this, factory](const ProductData* each) {
      return each->BuildingGrade <= factory->Grade && MyTribe()->ValidStorage(each->StorageInstList());
    });
  }
};
COMPONENT(UIBtnFactory)

class UIBtnHero : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    RecountOn(AvatarInfo::OnAvatarInstUpgrade, AvatarInfo::OnAvatarInstUpgradeSkill, AvatarInfo::OnAvatarInstAddSkill,
              AvatarInfo::OnAvatarInstChangeSkill);
  }
  int Count() override { return GetSkillUpgradeNums() || GetCanAddSkill(); }
};
COMPONENT(UIBtnHero)

class UIBtnHorse : public UIBtnBuildingTitle {
  void Subscribe() override { RecountOn(TribeInst::OnTribeInstAddHorse); }
  int Count() override { return GetHorseBuyNums(); }
};
COMPONENT(UIBtnHorse)

// The free renewals that are left; else an offer that is due, or untouched, unless all of it is too dear.
class UIBtnMarket : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    RecountOn(BuildingMessages::OnRefreshMarketData, TaskMessages::OnBoxInstGetRewardData);
  }
  int Count() override {
    BuildingInst* market = Record();
    if (!market) return 0;
    if (const int free = market->GetRemainFreeRefreshMarketToday()) return free;
    if (!CanAffordAny(*market)) return 0;
    const float age = CommonManager::CompareDateTime(market->LastUpdateMarketTime());
    return age >= static_cast<float>(DataBank().MyCommonData().RefreshMarketTime) ||
           std::ranges::none_of(market->BoxInstList(), [](BoxInst* box) { return box->MyState() == BoxState::Finish; });
  }
  bool CanAffordAny(const BuildingInst& market) const {
    return std::ranges::any_of(market.BoxInstList(), [this](BoxInst* box) {
      const std::optional<ProductStacks> price = box->Prices();
      return price && MyTribe()->ValidStorage(*price);
    });
  }
};
COMPONENT(UIBtnMarket)

// Also on the display, without a building.
class UIBtnOrder : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    RecountOn(OrderManager::OnOrderBaseCreated, OrderManager::OnOrderReject, OrderManager::OnOrderFinish);
  }
  int Count() override { return GetOrderAvailableNums(); }
  void OnClickOwn() override { UIManager::ShowOrder(); }
};
COMPONENT(UIBtnOrder)

// How many the tribe has of the first float that it may use.
class UIBtnPool : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    Listen(UITribeInfo::OnTribeInfoOpened, [this](UITribeInfo&, bool opened) { SetShown(UISpriteBG, opened); });
  }
  int Count() override {
    for (const ProductData* each : DataBank().GetProductsByType(ProductType::Float)) {
      const int held = each->BuildingGrade <= MyTribe()->Grade ? MyTribe()->GetRemainProductStorage(each->ID) : 0;
      if (held > 0) return held;
    }
    return 0;
  }
};
COMPONENT(UIBtnPool)
