/*
 * Plays a village through simulated taps and checks that quick or repeated taps have the effect
 * that the player wants, and no costly other one. Most tests are tables: an opener brings up a
 * panel or place, a list of object names is tapped in order, and a condition on the game's state
 * or on what is shown decides the result. The position of the last touch is carried from tap to
 * tap, so the name "" needs an earlier tap. A second fixture taps more slowly, repeats a tap until
 * a component on the target reports a press, and limits how many taps that may take.
 */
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
#include "tests/whole/Everywhere.h"
#include "tests/whole/Openers.h"
#include "ui/seamap/routes/UIBoat.h"
#include "world/production/BuildingProductItem.h"

// Notices that its object hears a finger.
class Ear : public Component {
 public:
  // One flag shared by all objects that carry this component, so it must be cleared before each
  // series of taps.
  static inline bool HasHeard = false;

 private:
  // The argument is ignored, so a call with either value counts as heard.
  void Pressed(bool) override { HasHeard = true; }
};
COMPONENT(Ear)

namespace {

// Taps as they come from a player who knows his way: on the clock, and some of them in one place.
class QuickHand : public Everywhere, public Village {
 protected:
  // Led there by a tap, as the hand is: what comes by itself is dark for a second.
  static void GoOn(const std::function<void()>& open) {
    {
      // Lives only while the opener runs. The block ends before the rest, so that time passing
      // afterwards no longer counts as part of this tap.
      const Touches::ByPlayer tap;
      open();
    }
    Touchscreen::Rest(1);
  }
  // Four a second, each as soon as its target is there; "" is once more in the same place.
  void TapOn(const std::string& name) {
    constexpr float Pause = 0.25f;
    if (name == "Escape") {
      Touchscreen::Key(SDL_KEYDOWN, SDLK_ESCAPE);
    } else {
      // An empty name skips the search and the waiting. The tap then hits whatever lies at the
      // last position now, even if the object tapped before has gone.
      Touchscreen::Tap(name.empty() ? Touches::Position() : PlaceWhenThere(name));
    }
    if (!Engine::HasFixedSteps) AwaitReplies();  // the server is quick, too; a fight would go on meanwhile
    Touchscreen::Rest(Pause);
  }
  // Waits until the object can be tapped, with Vec2() meaning that it can't yet. The name "an
  // order" is looked up anew at each attempt, so an order that only becomes ready during the wait
  // is found too.
  Vec2 PlaceWhenThere(const std::string& name) {
    Vec2 place;
    Await([&] { return (place = Touchscreen::FreePlaceOf(name == "an order" ? OrderToDeliver() : name)) != Vec2(); });
    return place;
  }
  // Goes through Order_0 to Order_19 and takes the first that shows its mark and can be reached.
  // If Order_0 has no mark and Order_3 has both, the result is "Order_3".
  static std::string OrderToDeliver() {
    for (int i = 0; i < 20; ++i) {
      const std::string name = "Order_" + std::to_string(i);
      if (IsShown(name + "/UISpriteAchieved") && Touchscreen::FreePlaceOf(name) != Vec2()) return name;
    }
    return "";
  }
  // Gives the yard and its first product the names that the tables use. After a harvest the list
  // of products can be empty, so the bubble is only named if there is one.
  static void ToLumberyard() {
    Building& yard = Standing(Lumberyard);
    WorldManager::Instance->MoveCameraToTarget(yard, 0, 0.01f, true);
    yard.Object().SetName("House");
    if (!yard.ProductItemList().empty()) yard.ProductItemList()[0]->Object().SetName("Bubble");
  }
  // Far from the border of what is known of the sea, so that the boat stays in the middle of the screen.
  static void ToBoat() {
    // The map must be shown before its fog is cleared, and the fog cleared before the view moves,
    // because the view can only centre on the boat within the explored part.
    HomeManager::Instance->ShowMap(MapType::Task, FirstLevel);
    UIManager::ClearUIs();
    TaskBoard().ImmediatelyClearFog({-2000, -2000});
    TaskBoard().UpdateMapBoard();
    SceneObject& boat = TaskBoard().FindBoat(120301)->Object();
    boat.SetName("OwnBoat");
    View().MoveTo(SeaMap::PlaceOf(boat));
  }

 private:
  // A member of the fixture, so that the same screen serves from the first tap of a test to the
  // last.
  Touchscreen m_screen{{768, 384}};
};

// All ways run one after the other in the same account, so each starts from what the earlier ones
// have left behind. Changing their order or adding one can change the result of those that follow.
TEST_F(QuickHand, IsHeardAtEachStepOfItsWay) {
  // Sweeps must equal the number of "UIBtnSkipLevel" entries in the last way, as its condition
  // multiplies the cost of the level by it.
  constexpr int Sweeps = 4, Orders = 10, Grades = 3;
  Enter("grown");
  const int grade = Standing(Lumberyard).MyInst->Grade;
  const int warriors_grade = Tribe().FindAvatarInstByProtoID(Strip::Spearman)->Grade;
  // Set in the loop below, after the table has been built. The condition for the sweeps must
  // therefore capture it by reference.
  int power = 0;
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Taps;
    // Repeats the whole list of taps, not just its last entry: ten orders with two taps each make
    // 20 taps.
    int Times;
    std::function<bool()> IsHeard;
  } ways[] = {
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
  for (const auto& way : ways) {
    SCOPED_TRACE(way.What);
    GoOn(way.Open);
    // Read after opening and before the first tap, so that the difference shows just what the taps
    // have used. Three sweeps instead of four would fail, since the condition asks for equality.
    power = Tribe().Power;
    for (int i = 0; i < way.Times; ++i) {
      for (const std::string& each : way.Taps) TapOn(each);
    }
    // TapOn doesn't wait for replies while the engine has fixed steps, so the last ones are
    // awaited here before the state is checked.
    AwaitReplies();
    EXPECT_TRUE(way.IsHeard());
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

// The first tap goes to the named object, the others to the same place, where the new panel may
// have put something else. With Taps = 3, the loop from 1 adds two taps to the first.
TEST_F(QuickHand, OnlyOpensByADoubleClick) {
  Enter("grown");
  ToLumberyard();
  const struct {
    const char *Target, *Opened;
    int Taps = 2;
  } doors[] = {{"House", "UIBuildingPopMenu"},
               {"BtnBag", "UIBag"},
               {"BtnOrder", "UIOrderBoard", 3},
               {"BtnMap", "UIBtnBackToHome", 3}};
  for (const auto& [target, opened, taps] : doors) {
    SCOPED_TRACE(target);
    TapOn(target);
    for (int i = 1; i < taps; ++i) TapOn("");
    Touchscreen::Rest(0.5f);
    EXPECT_TRUE(IsShown(opened));
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

TEST_F(QuickHand, OnlyClosesByADoubleClick) {
  Enter("grown");
  for (const char* door : {"BtnOrder", "PrefabUIBtnHelpMe/UIButtonFriend"}) {
    SCOPED_TRACE(door);
    ClickSoon(door);
    Touchscreen::Rest(1);
    TapOn("UIBtnClose");
    // Makes sure that the second tap has something to press by mistake. If the layout changed and
    // nothing lay below the cross, the final check would pass without proving anything.
    const SceneObject* below = Touches::Pick(Touches::Position());
    EXPECT_EQ(below ? below->Name() : "", "UIButtonFriend") << "lies below the cross";
    TapOn("");
    Touchscreen::Rest(0.5f);
    EXPECT_FALSE(Opened::IsAnythingShown());
  }
}

// The third tap lands where the button for producing was. If it chose another product there, that
// button would be shown again, which the last line rules out.
TEST_F(QuickHand, ChoosesNoOtherGoodByADoubleClickThatQueuesOne) {
  Enter("grown");
  GoOn([] { UIManager::ShowFactory(Standing(Bakery)); });
  TapOn("FactoryItem_3001/UIBtnMsgClick");
  TapOn("UIBtnProduceCurrent");
  TapOn("");
  AwaitReplies();
  EXPECT_FALSE(IsShown("UIBtnProduceCurrent"));
}

// The second tap comes a quarter of a second after the first, while the view is still on its way.
// Two seconds later the hall must be reachable, so the tap may not have ended the movement.
TEST_F(QuickHand, IsLedToTheEndOfTheWayByADoubleClick) {
  Enter("young");
  GoOn([] { UIManager::ShowMission(); });
  TapOn("Mission5008/UIBtnGo");
  TapOn("");
  Touchscreen::Rest(2);
  EXPECT_NE(Touchscreen::FreePlaceOf("GodHall"), Vec2()) << "it has come into sight";
}

// What waits for a hand to rest must not lie where the tap before has just been.
TEST_F(QuickHand, FindsWhatItWantsNextInAPlaceOfItsOwn) {
  Enter("grown");
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Taps;
    std::function<bool()> IsHeard;
  } ways[] = {
      {"the evolution of a warrior who has all his items",
       ToWarrior<Strip::Spearman>,
       {"UIBtnQuickEquip", "", "", "UIBtnEvolution"},
       [] { return Tribe().FindAvatarInstByProtoID(Strip::Spearman)->Level == 1; }},
      {"a ware of the lower row", ToMarket, {"Box_8", "UIBtnYes"}, [] { return IsShown("Box_8/UISpriteFinished"); }},
      {"an island", SailToIsland, {"Plate/UIBtnIcon", "UIBtnBattle"}, [] { return Ticket().CurCombatInst != nullptr; }},
  };
  // These ways share one account as well. A target that never becomes reachable fails in the
  // waiting of TapOn, and one that ignores its tap fails in the condition at the end.
  for (const auto& way : ways) {
    SCOPED_TRACE(way.What);
    GoOn(way.Open);
    for (const std::string& each : way.Taps) TapOn(each);
    AwaitReplies();
    EXPECT_TRUE(way.IsHeard());
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

TEST_F(QuickHand, PaysForNothingThatHasJustComeToLieWhereItTapsOn) {
  Enter("grown");
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Steps;  // the last is tapped on
    // Counts all taps on the last step, including the first. Together with the rests, taps are 0.4
    // seconds apart, so 14 of them span 13 × 0.4 = 5.2 seconds.
    int Taps = 5;
  } places[] = {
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
      {"the next golden egg, which he only hurries", Strip::Eggs, {"UIBtnBig", "UIBtnAgain"}, 14},
      {"the next leg of a boat", ToBoat, {"OwnBoat/UIBtnBoat"}, 8},
      {"a battle before its captain is chosen",
       [] { HomeManager::Instance->ShowMap(MapType::Task, FirstLevel); },
       {"Task110101/UIBtnClick", "UIBtnBattle"},
       12},
  };
  // Counts every product in the table, so that a payment is noticed whatever product it is made
  // in.
  const auto stock = [] {
    std::map<int, int> counts;
    for (const auto& [product, row] : DataBank().ProductDB) counts[product] = AccountInfo::MyStock(product);
    return counts;
  };
  for (const auto& each : places) {
    SCOPED_TRACE(each.What);
    Touches::Reset();  // what he pressed in the last place may have lain there, too
    GoOn(each.Open);
    // The steps before the last are made slowly, with a second after each, so that they surely
    // work. A single step leaves this loop empty, but the list itself must not be empty, as its
    // size minus one would wrap around.
    for (const std::string& step : std::span(each.Steps).first(each.Steps.size() - 1)) {
      ClickSoon(step);
      Touchscreen::Rest(1);
    }
    TapOn(each.Steps.back());
    Touchscreen::Rest(0.15f);
    // Taken after the first tap, which is allowed to pay. Only the taps that follow are tested.
    const std::map<int, int> before = stock();
    for (int i = 1; i < each.Taps; ++i) {
      TapOn("");
      Touchscreen::Rest(0.15f);
    }
    // Stocks may grow, as taps can also bring in goods, but none may shrink.
    for (const auto& [product, count] : stock()) EXPECT_GE(count, before.at(product)) << product;
    EXPECT_FALSE(BattleManager::Instance && Battle().IsFighting());
    UIManager::ClearUIs();
    Touchscreen::Rest(0.5f);
  }
}

// Has yet to learn its way: it taps a button once it has seen it, and again while that does nothing.
class LookingHand : public QuickHand, public testing::WithParamInterface<float> {
 protected:
  static constexpr float UntilSeen = 0.35f;

  // How many taps it takes. "" is what the one before has laid bare.
  int TapUntilHeard(const std::string& name) {
    // Waiting ends after 1000 frames of 1/45 second, about 22 seconds. Twenty taps are enough to
    // fail the limit of six seconds even at the quickest pace: 19 × 0.45 = 8.55.
    constexpr int MostTaps = 20, MostFrames = 1000;
    for (int frame = 0; !name.empty() && Touchscreen::FreePlaceOf(name) == Vec2(); ++frame) {
      if (frame == MostFrames) throw std::runtime_error(name + " never came");
      Touchscreen::Rest(1.0f / 45);
    }
    Touchscreen::Rest(UntilSeen);
    // Looked up again after the rest, since the object may have moved in the meantime.
    const Vec2 place = name.empty() ? Touches::Position() : Touchscreen::FreePlaceOf(name);
    // Listens on the object that really lies at this place, which may be a part of the named one
    // or something in front of it.
    Touches::Pick(place)->Add<Ear>();
    Ear::HasHeard = false;
    Touchscreen::Tap(place);
    // The first tap counts, so a button that reacts to the third returns 3, after two pauses.
    int taps = 1;
    for (; !Ear::HasHeard && taps < MostTaps; ++taps) {
      Touchscreen::Rest(GetParam());
      Touchscreen::Tap(place);
    }
    AwaitReplies();
    return taps;
  }
};

TEST_P(LookingHand, IsHeardWithinSixSeconds) {
  const struct {
    const char* What;
    void (*Open)();
    std::vector<std::string> Taps;
  } ways[] = {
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
  for (const auto& way : ways) {
    SCOPED_TRACE(way.What);
    // Each way gets an account of its own, so that what one buys doesn't change prices or stocks
    // for the next.
    Enter("grown" + std::to_string(accounts++));
    GoOn(way.Open);
    for (const std::string& each : way.Taps) {
      const int pauses = TapUntilHeard(each) - 1;
      // The slower the pace, the fewer taps fit: 13 pauses of 0.45 seconds (5.85), 8 of 0.7 (5.6)
      // or 6 of 1.0.
      EXPECT_LE(static_cast<float>(pauses) * GetParam(), 6) << each;
    }
  }
}

// The panel is opened without GoOn, so it isn't taken as the answer to a tap. At the quickest pace
// the third tap comes at least 0.35 + 2 × 0.45 = 1.25 seconds after the button can be reached.
TEST_P(LookingHand, BreaksOneEggAfterTheOther) {
  constexpr int MostTaps = 3;
  for (const char* egg : {"UIBtnSmall", "UIBtnBig"}) {
    SCOPED_TRACE(egg);
    Enter(std::string("grown") + egg);
    sandbox.Tell("game take 62 69");  // so that further golden ones cost diamonds
    Strip::Eggs();
    for (const char* each : {egg, "UIBtnAgain", "UIBtnAgain"}) {
      EXPECT_LE(TapUntilHeard(each), MostTaps);
      Touchscreen::Rest(UntilSeen);
      Touchscreen::Tap(Touches::Position());  // before it sees that it was heard
    }
  }
}

// Seconds between repeated taps. Both tests of LookingHand run once for each value.
INSTANTIATE_TEST_SUITE_P(Paces, LookingHand, testing::Values(0.45f, 0.7f, 1.0f));

}  // namespace
