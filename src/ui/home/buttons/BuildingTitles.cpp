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

// The titles above the buildings of the village, and some buttons of menus. Only XML files create objects of these
// classes.

class UIBtnBuilding : public UIBtnBuildingTitle {};
class UIBtnProduction : public UIBtnBuildingTitle {};
class UIBtnWarehouse : public UIBtnBuildingTitle {};
COMPONENT(UIBtnBuilding)
COMPONENT(UIBtnProduction)
COMPONENT(UIBtnWarehouse)

// The title above the rock with eggs. If it has a badge, the player can break eggs without paying.
class UIBtnBomb : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOn(ActivityMessages::OnDoBreakEggData);
    Listen(MineEggBlock::OnMineEggBlockBombing, [this](bool start) { SetShown(UISpriteBG, !start); });
  }
  int Count() override {
    TribeInst& tribe = *MyTribe();
    if (HasLockedHall()) return 0;
    if (tribe.GetRemainProductStorage(CommonManager::HugeBombProtoID) > 0) return 1;
    float seconds_to_free_bomb = tribe.GetRemainFreeBombTime(CommonManager::BigBombProtoID);
    if (tribe.GetRemainFreeSmallBombCountToday() > 0) {
      seconds_to_free_bomb =
          std::min(seconds_to_free_bomb, tribe.GetRemainFreeBombTime(CommonManager::SmallBombProtoID));
    }
    if (seconds_to_free_bomb > 0) m_recount = After(seconds_to_free_bomb, [this] { UpdateTotalNums(); });
    return seconds_to_free_bomb <= 0;
  }
  void OnClickOwn() override {
    UIBtnBuildingTitle::OnClickOwn();
    Building* hall = WorldManager::OldestBuilding(CommonManager::GodHallProtoID);
    if (hall && HasLockedHall()) return hall->OnClick();  // tells the player which grade unlocks the hall
    HomeManager::Instance->GoToBuilding(CommonManager::GodHallProtoID);
  }
  bool HasLockedHall() const {
    const std::vector<BuildingInst*> halls = MyTribe()->FindBuildingInstsByProtoID(CommonManager::GodHallProtoID);
    return !halls.empty() && halls.front()->MyState() == BuildingInstState::Locked;
  }

  TimedCall m_recount;
};
COMPONENT(UIBtnBomb)

// Used twice: as the title above the god hall, and as a button in a menu.
class UIBtnBoss : public UIBtnBuildingTitle {
  void Subscribe() override { RecountOnWarriors(); }
  int Count() override { return GetAvatarChores(AvatarType::Boss); }
  void OnClickOwn() override { ClickIfBuildingExists(CommonManager::GodHallProtoID); }
};
COMPONENT(UIBtnBoss)

// Used twice: as the title above the training ground, and as a button in a menu.
class UIBtnWarriors : public UIBtnBuildingTitle {
  void Subscribe() override { RecountOnWarriors(); }
  int Count() override { return GetAvatarChores(AvatarType::Warrior); }
  void OnClickOwn() override { ClickIfBuildingExists(CommonManager::TechnologyProtoID); }
};
COMPONENT(UIBtnWarriors)

// The title and the menu button of a pedestal for a boss. A badge appears if the pedestal is empty while a boss of the
// tribe has none.
class UIBtnBossIdol : public UIBtnBuildingTitle {
  void Subscribe() override { RecountOn(BuildingMessages::OnBuildingChangeFighterData); }
  int Count() override {
    if (Record() && Record()->BindFighterInstID > 0) return 0;
    const std::vector<BuildingInst*> pedestals = MyTribe()->FindBuildingInstsByType(BuildingType::Boss);
    return std::ranges::any_of(MyTribe()->RecruitedAvatars(AvatarType::Boss), [&pedestals](const AvatarInst* boss) {
      return std::ranges::count(pedestals, boss->ID, &BuildingInst::BindFighterInstID) == 0;
    });
  }
};
COMPONENT(UIBtnBossIdol)

// The title and the menu button of a factory. The badge tells whether the queue has room for a product that the tribe
// can pay for.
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

// The title above the chief's home, and a button in menus. A badge appears if the chief can upgrade a skill, or put one
// into a free slot.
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

// The title above a market. Its badge reminds the player to look at the offers.
class UIBtnMarket : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    RecountOn(BuildingMessages::OnRefreshMarketData, TaskMessages::OnBoxInstGetRewardData);
  }
  int Count() override {
    BuildingInst* market = Record();
    if (!market) return 0;
    if (const int free_renewals = market->GetRemainFreeRefreshMarketToday()) return free_renewals;
    if (!CanAffordAny(*market)) return 0;
    const float age = CommonManager::CompareDateTime(market->LastUpdateMarketTime());
    const bool is_renewal_due = age >= static_cast<float>(DataBank().MyCommonData().RefreshMarketTime);
    const auto is_bought = [](BoxInst* box) { return box->MyState() == BoxState::Finish; };
    return is_renewal_due || std::ranges::none_of(market->BoxInstList(), is_bought);
  }
  bool CanAffordAny(const BuildingInst& market) const {
    return std::ranges::any_of(market.BoxInstList(), [this](BoxInst* box) {
      const std::optional<ProductStacks> price = box->Prices();
      return price && MyTribe()->ValidStorage(*price);
    });
  }
};
COMPONENT(UIBtnMarket)

// Used twice: as the title above the board with orders, and as a button in UITribeInfo. The badge tells whether an
// order can be delivered.
class UIBtnOrder : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    RecountOn(OrderManager::OnOrderBaseCreated, OrderManager::OnOrderReject, OrderManager::OnOrderFinish);
  }
  int Count() override { return GetOrderAvailableNums(); }
  void OnClickOwn() override { UIManager::ShowOrder(); }
};
COMPONENT(UIBtnOrder)

// Not used yet: the title above a pool. The badge tells whether the tribe has usable fishing floats.
class UIBtnPool : public UIBtnBuildingTitle {
  void Subscribe() override {
    RecountOnStock();
    Listen(UITribeInfo::OnTribeInfoOpened, [this](UITribeInfo&, bool opened) { SetShown(UISpriteBG, opened); });
  }
  int Count() override {
    for (const ProductData* each : DataBank().GetProductsByType(ProductType::Float)) {
      const int stock = each->BuildingGrade <= MyTribe()->Grade ? MyTribe()->GetRemainProductStorage(each->ID) : 0;
      if (stock > 0) return stock;
    }
    return 0;
  }
};
COMPONENT(UIBtnPool)
