#include <span>

#include "app/openers/BuildingOpeners.h"
#include "app/openers/GoodsOpeners.h"
#include "app/openers/HomeOpeners.h"
#include "app/openers/MissionOpeners.h"
#include "app/openers/StoreOpeners.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/Opened.h"
#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/tribe/TribeInst.h"
#include "tests/support/Touchscreen.h"
#include "tests/whole/AtAnyPlace.h"
#include "tests/whole/Openers.h"
#include "ui/seamap/routes/UIBoat.h"
#include "world/production/BuildingProductItem.h"

// Notices when its object is pressed.
class TapDetector : public Component {
 public:
  static inline bool WasPressed = false;

 private:
  void Pressed(bool) override { WasPressed = true; }
};
COMPONENT(TapDetector)

namespace {

// A player who knows the game taps four times a second, sometimes twice in the same place. The game ignores some taps
// that come too early. But the taps that this player needs must work, and no tap may pay for something that the player
// has not had the time to see.
class QuickTaps : public AtAnyPlace, public Village {
 protected:
  // Opens a panel as if by a tap. A panel that opens by itself would ignore taps for at least a second.
  static void OpenByTap(const std::function<void()>& open) {
    {
      const Touches::ByPlayer tap;
      open();
    }
    Touchscreen::Rest(1);
  }
  // Taps an object as soon as it can be reached, and waits for a quarter of a second. "" taps the same place again, and
  // "Escape" presses that key.
  void TapOn(const std::string& name) {
    constexpr float Pause = 0.25f;
    if (name == "Escape") {
      Touchscreen::Key(SDL_KEYDOWN, SDLK_ESCAPE);
    } else {
      Touchscreen::Tap(name.empty() ? Touches::Position() : PlaceWhenThere(name));
    }
    // Waits for the server's replies. Game time stands still meanwhile, so that the server seems to reply at once. In a
    // battle, game time would go on, so the test does not wait there.
    if (!Engine::HasFixedSteps) AwaitReplies();
    Touchscreen::Rest(Pause);
  }
  Vec2 PlaceWhenThere(const std::string& name) {
    Vec2 place;
    Await([&] { return (place = Touchscreen::FreePlaceOf(name == "an order" ? OrderToDeliver() : name)) != Vec2(); });
    return place;
  }
  // Returns the name of an order for which the tribe has all goods, or "".
  static std::string OrderToDeliver() {
    for (int i = 0; i < 20; ++i) {
      const std::string name = "Order_" + std::to_string(i);
      if (IsShown(name + "/UISpriteAchieved") && Touchscreen::FreePlaceOf(name) != Vec2()) return name;
    }
    return "";
  }
  // Shows the lumberyard, and names it "House" and the bubble with its wood "Bubble", so that tests can tap them.
  static void ToLumberyard() {
    Building& yard = Standing(Lumberyard);
    WorldManager::Instance->MoveCameraToTarget(yard, 0, 0.01f, true);
    yard.Object().SetName("House");
    if (!yard.ProductItemList().empty()) yard.ProductItemList()[0]->Object().SetName("Bubble");
  }
  // Opens the sea map with one of the tribe's boats in the middle, and names the object of this boat "OwnBoat", so that
  // tests can tap it. Before that, explores a far corner of the map. The map only scrolls within its explored part, so
  // the boat would not stay in the middle otherwise.
  static void ToBoat() {
    HomeManager::Instance->ShowMap(MapType::Task, FirstLevel);
    UIManager::ClearUIs();
    TaskBoard().ImmediatelyClearFog({-2000, -2000});
    TaskBoard().UpdateMapBoard();
    SceneObject& boat = TaskBoard().FindBoat(120301)->Object();
    boat.SetName("OwnBoat");
    View().MoveTo(SeaMap::PlaceOf(boat));
  }

 private:
  Touchscreen m_screen{{768, 384}};
};

// Each case is a series of quick taps, and some series are repeated. Each tap must have its effect.
TEST_F(QuickTaps, WorkAtEachStep) {
  constexpr int Sweeps = 4, Orders = 10, Grades = 3;
  Enter("grown");
  const int grade = Standing(Lumberyard).MyInst->Grade;
  const int warriors_grade = Tribe().FindAvatarInstByProtoID(Strip::Spearman)->Grade;
  int power = 0;
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Taps;
    int Times;
    std::function<bool()> HasWorked;
  } cases[] = {
      {"a bubble and the house behind it",
       ToLumberyard,
       {"Bubble", ""},
       1,
       [] { return IsShown("UIBuildingPopMenu"); }},
      {"a building, its menu, its upgrade",
       ToLumberyard,
       {"House", "BtnUpgrade", "UIBtnUpgrade"},
       1,
       [=] { return Standing(Lumberyard).MyInst->Grade > grade; }},
      {"a new building and its place",
       [] { UIManager::ShowStoreBuilding(); },
       {"Goods503/UIBtnBuy", "UIBtnMoveLeft", "UIBtnMoveOK"},
       1,
       [] { return WorldManager::Instance->FindBuildingsByID(MilletField).back()->MyInst->IsSite(); }},
      {"a menu, its entry, the cross",
       [] {},
       {"BtnMore", "BtnFriendship", "UIBtnClose"},
       1,
       [] { return !IsShown("UIBtnClose"); }},
      {"one grade after the other",
       ToWarrior<Strip::Spearman>,
       {"UIBtnAvatarUpgrade"},
       Grades,
       [&] { return Tribe().FindAvatarInstByProtoID(Strip::Spearman)->Grade == warriors_grade + Grades; }},
      {"portraits",
       ToWarrior<Strip::Spearman>,
       {"Card_100400", "Card_100401"},
       2,
       [] { return IsShown("UIBtnRecruit"); }},
      {"the bag and Escape", [] {}, {"BtnBag", "Escape"}, 3, [] { return !IsShown("UIWarehouse"); }},
      {"calls for help and Escape",
       [] {},
       {"PrefabUIBtnHelpMe/UIButtonFriend", "Escape"},
       3,
       [] { return !IsShown("UIShareBoard"); }},
      {"eggs", Strip::Eggs, {"UIBtnSmall", "UIBtnAgain", "UIBtnFinish"}, 1, [] { return IsShown("UIBombBoard"); }},
      {"orders",
       [] { UIManager::ShowOrder(); },
       {"an order", "OrderInfoRoot/UIBtnFinish"},
       Orders,
       [] { return Tribe().GetOrderFinishCountToday() == Orders; }},
      {"sweeps",
       [] { HomeManager::Instance->ShowMap(MapType::Task, FirstLevel); },
       {"Task110101/UIBtnClick", "UIBtnSkipLevel", "BtnDone", "UIBtnSkipLevel", "BtnDone", "UIBtnSkipLevel", "BtnDone",
        "UIBtnSkipLevel"},
       1,
       [&] { return power - Tribe().Power == Sweeps * Task(FirstLevel).MyData()->Power(); }},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.What);
    OpenByTap(test.Open);
    power = Tribe().Power;
    for (int i = 0; i < test.Times; ++i) {
      for (const std::string& each : test.Taps) TapOn(each);
    }
    AwaitReplies();
    EXPECT_TRUE(test.HasWorked());
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

// The second tap of a double tap must not close the panel again, or press a button in it.
TEST_F(QuickTaps, OnlyOpenAPanelByADoubleTap) {
  Enter("grown");
  ToLumberyard();
  const struct {
    const char *Target, *Opened;
    int Taps = 2;
  } cases[] = {{"House", "UIBuildingPopMenu"},
               {"BtnBag", "UIBag"},
               {"BtnOrder", "UIOrderBoard", 3},
               {"BtnMap", "UIBtnBackToHome", 3}};
  for (const auto& [target, opened, taps] : cases) {
    SCOPED_TRACE(target);
    TapOn(target);
    for (int i = 1; i < taps; ++i) TapOn("");
    Touchscreen::Rest(0.5f);
    EXPECT_TRUE(IsShown(opened));
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

// The second tap must not press the button that was covered by the panel's close button.
TEST_F(QuickTaps, OnlyCloseAPanelByADoubleTap) {
  Enter("grown");
  for (const char* opener : {"BtnOrder", "PrefabUIBtnHelpMe/UIButtonFriend"}) {
    SCOPED_TRACE(opener);
    ClickSoon(opener);
    Touchscreen::Rest(1);
    TapOn("UIBtnClose");
    const SceneObject* below = Touches::Pick(Touches::Position());
    EXPECT_EQ(below ? below->Name() : "", "UIButtonFriend") << "lies below the cross";
    TapOn("");
    Touchscreen::Rest(0.5f);
    EXPECT_FALSE(Opened::IsAnythingShown());
  }
}

TEST_F(QuickTaps, ChooseNoOtherProductByADoubleTapThatQueuesOne) {
  Enter("grown");
  OpenByTap([] { UIManager::ShowFactory(Standing(Bakery)); });
  TapOn("FactoryItem_3001/UIBtnMsgClick");
  TapOn("UIBtnProduceCurrent");
  TapOn("");
  AwaitReplies();
  EXPECT_FALSE(IsShown("UIBtnProduceCurrent"));
}

TEST_F(QuickTaps, DoNotStopTheCameraOnItsWayToAMission) {
  Enter("young");
  OpenByTap([] { UIManager::ShowMission(); });
  TapOn("Mission5008/UIBtnGo");
  TapOn("");
  Touchscreen::Rest(2);
  EXPECT_NE(Touchscreen::FreePlaceOf("GodHall"), Vec2()) << "it has come into sight";
}

// Some buttons ignore quick taps if they appear where the player has just tapped. Buttons that a quick player needs
// next must therefore appear in another place.
TEST_F(QuickTaps, FindTheNextButtonInAnotherPlace) {
  Enter("grown");
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Taps;
    std::function<bool()> HasWorked;
  } cases[] = {
      {"the evolution of a warrior who has all his items",
       ToWarrior<Strip::Spearman>,
       {"UIBtnQuickEquip", "", "", "UIBtnEvolution"},
       [] { return Tribe().FindAvatarInstByProtoID(Strip::Spearman)->Level == 1; }},
      {"a ware of the lower row", ToMarket, {"Box_8", "UIBtnYes"}, [] { return IsShown("Box_8/UISpriteFinished"); }},
      {"an island", SailToIsland, {"Plate/UIBtnIcon", "UIBtnBattle"}, [] { return Ticket().CurCombatInst != nullptr; }},
  };
  for (const auto& test : cases) {
    SCOPED_TRACE(test.What);
    OpenByTap(test.Open);
    for (const std::string& each : test.Taps) TapOn(each);
    AwaitReplies();
    EXPECT_TRUE(test.HasWorked());
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

// Taps the same place again and again, while the button there is replaced by another one that costs something. The new
// button must not react to these taps.
TEST_F(QuickTaps, PayForNothingThatHasJustAppearedUnderTheFinger) {
  Enter("grown");
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Steps;  // the last of these objects is tapped again and again
    int Taps = 5;                    // how often
  } cases[] = {
      {"another building behind what this one costs",
       [] { UIManager::ShowStoreBuilding(); },
       {"Goods502/PriceRoot/UIPriceItemList0", "BtnDone"}},
      {"a new building that could be finished at once",
       [] { UIManager::ShowStoreBuilding(); },
       {"Goods503/UIBtnBuy", "UIBtnMoveLeft", "UIBtnMoveOK"}},
      {"the market once nothing is free any more",
       ToMarket,
       {"UIBtnRefresh", "UIBtnRefresh", "UIBtnRefresh", "UIBtnRefresh"}},
      {"the next goods there", ToMarket, {"Box_0", "UIBtnYes"}},
      {"the next golden egg, when the taps should only speed up the animation",
       Strip::Eggs,
       {"UIBtnBig", "UIBtnAgain"},
       14},
      {"the next leg of a boat", ToBoat, {"OwnBoat/UIBtnBoat"}, 8},
      {"a battle before its captain is chosen",
       [] { HomeManager::Instance->ShowMap(MapType::Task, FirstLevel); },
       {"Task110101/UIBtnClick", "UIBtnBattle"},
       12},
  };
  const auto stock = [] {
    std::map<int, int> counts;
    for (const auto& [product, row] : DataBank().ProductDB) counts[product] = AccountInfo::MyStock(product);
    return counts;
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.What);
    Touches::Reset();  // forgets the taps of the case before, as they may have been in the same place
    OpenByTap(each.Open);
    for (const std::string& step : std::span(each.Steps).first(each.Steps.size() - 1)) {
      ClickSoon(step);
      Touchscreen::Rest(1);
    }
    TapOn(each.Steps.back());
    Touchscreen::Rest(0.15f);
    const std::map<int, int> before = stock();
    for (int i = 1; i < each.Taps; ++i) {
      TapOn("");
      Touchscreen::Rest(0.15f);
    }
    for (const auto& [product, count] : stock()) EXPECT_GE(count, before.at(product)) << product;
    EXPECT_FALSE(BattleManager::Instance && Battle().IsFighting());
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

// A player who does not know the game yet taps a button after seeing it, and taps again as long as nothing happens. The
// parameter is the time between these taps, in seconds.
class RepeatedTaps : public QuickTaps, public testing::WithParamInterface<float> {
 protected:
  static constexpr float SecondsToSee = 0.35f;

  // Taps the object until it reacts, and returns how many taps that has taken. "" taps whatever has appeared in the
  // place of the last tap.
  int TapUntilPressed(const std::string& name) {
    constexpr int MostTaps = 20, MostFrames = 1000;
    for (int frame = 0; !name.empty() && Touchscreen::FreePlaceOf(name) == Vec2(); ++frame) {
      if (frame == MostFrames) throw std::runtime_error(name + " never came");
      Touchscreen::Rest(1.0f / 45);
    }
    Touchscreen::Rest(SecondsToSee);
    const Vec2 place = name.empty() ? Touches::Position() : Touchscreen::FreePlaceOf(name);
    Touches::Pick(place)->Add<TapDetector>();
    TapDetector::WasPressed = false;
    Touchscreen::Tap(place);
    int taps = 1;
    for (; !TapDetector::WasPressed && taps < MostTaps; ++taps) {
      Touchscreen::Rest(GetParam());
      Touchscreen::Tap(place);
    }
    AwaitReplies();
    return taps;
  }
};

// For a moment after some buttons have appeared or changed, the game ignores taps on them. This must never last so long
// that the player thinks a button is broken.
TEST_P(RepeatedTaps, WorkWithinSixSeconds) {
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Taps;
  } cases[] = {
      {"the boss that a sweep has found",
       ToLevel<110111>,
       {"Task110111/UIBtnClick", "UIBtnSkipLevel", "BtnDone", "UIAvatarActivityBossTask/UIBtnContinue"}},
      {"more power, which costs more each time",
       [] { UIManager::ShowUIBuyPowerDialog(); },
       {"UIBuyPowerDialog/UIBtnBuy", "UIBuyPowerDialog/UIBtnBuy"}},
      {"the market once nothing is free any more",
       ToMarket,
       {"UIBtnRefresh", "UIBtnRefresh", "UIBtnRefresh", "UIBtnRefresh", "UIBtnRefresh", "UIBtnRefreshDiamond"}},
      {"revenge for the fourth attack",
       [] {
         UIManager::ShowCombatList();
         Hand::Find("Combats/ItemRoot")->Position.y -= 3 * 136;
       },
       {"UIBtnRevenge", "UIPKTargetInfo/UIBtnBattle"}},
      {"a building behind what another one costs",
       [] { UIManager::ShowStoreBuilding(); },
       {"Goods502/PriceRoot/UIPriceItemList0", "BtnDone", ""}},
      {"somebody whom he follows, and then does not", [] {}, {"BtnRankings", "BtnFollow", "BtnFollow"}},
  };
  int accounts = 0;
  for (const auto& test : cases) {
    SCOPED_TRACE(test.What);
    Enter("grown" + std::to_string(accounts++));
    OpenByTap(test.Open);
    for (const std::string& each : test.Taps) {
      const int pauses = TapUntilPressed(each) - 1;
      EXPECT_LE(static_cast<float>(pauses) * GetParam(), 6) << each;
    }
  }
}

// Breaks three eggs of each kind. Each button must react after at most three taps, although the player also taps once
// too often after each egg.
TEST_P(RepeatedTaps, BreakOneEggAfterTheOther) {
  constexpr int MostTaps = 3;
  for (const char* egg : {"UIBtnSmall", "UIBtnBig"}) {
    SCOPED_TRACE(egg);
    Enter(std::string("grown") + egg);
    // Takes away most of the bombs that break golden eggs. When none is left, another golden egg costs diamonds.
    sandbox.Tell("game take 62 69");
    Strip::Eggs();
    for (const char* each : {egg, "UIBtnAgain", "UIBtnAgain"}) {
      EXPECT_LE(TapUntilPressed(each), MostTaps);
      Touchscreen::Rest(SecondsToSee);
      Touchscreen::Tap(Touches::Position());  // one tap too many, before the player sees that the last one has worked
    }
  }
}

INSTANTIATE_TEST_SUITE_P(Paces, RepeatedTaps, testing::Values(0.45f, 0.7f, 1.0f));

}  // namespace
