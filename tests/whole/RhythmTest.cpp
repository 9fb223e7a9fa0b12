#include "model/social/MailInst.h"
#include "tests/support/Touchscreen.h"
#include "tests/whole/AtAnyPlace.h"
#include "tests/whole/Openers.h"

namespace {

int Diamonds() { return AccountInfo::MyTribe()->Diamond; }

// Taps that a player repeats so often that he no longer looks, such as delivering orders. When the goods run out,
// another button may appear in the same place. Then the taps must not spend anything valuable by mistake.
struct TapRoutine {
  const char* What;
  void (*Open)();  // opens the panel
  // Steps that prepare the first round: "game ..." is a command to the sandbox, "open" calls Open again, and "see
  // OBJECT" only remembers where the object is. All others are objects to tap.
  std::vector<std::string> Before;
  // Objects to tap, again and again. The player looks only once where each object is. If its name begins with "*", he
  // looks before each tap.
  std::vector<std::string> Taps;
  int (*Treasure)() = Diamonds;  // counts something that the taps must not spend
  std::string Tribe = "grown";   // the kind of tribe that the sandbox creates, such as "young"
  Vec2 Part{0.5f, 0.5f};         // where on each button the player taps, from {0, 0} to {1, 1}
};

void PrintTo(const TapRoutine& routine, std::ostream* out) { *out << routine.What; }

// The player looks for each button once, and from then on taps the same place without looking. But if a name
// in TapRoutine::Taps begins with "*", the player looks for this button before each tap.
class Rhythm : public AtAnyPlace, public testing::WithParamInterface<TapRoutine> {
 protected:
  // Does one step of TapRoutine::Before.
  void Prepare(const std::string& step) {
    if (step == "open") {
      UIManager::ClearUIs();
      Run(0.5f);
      GetParam().Open();
    } else if (step.starts_with("see ")) {
      AwaitAndCloseRecruits([&] { return Remember(step.substr(4)); });
    } else if (step.starts_with("game ")) {
      sandbox.Tell(step);
    } else {
      AwaitAndCloseRecruits([&] { return Hand::Click(step).empty(); });
    }
    AwaitReplies();
    Run(1);
  }
  // Waits for the condition, and closes panels that show new warriors meanwhile.
  template <class Condition>
  void AwaitAndCloseRecruits(const Condition& condition) {
    Await([&] {
      Hand::Click("UIAvatarRecruit/UIBtnContinue");
      return condition();
    });
  }
  // Stores where the button is, unless that is known already. Names with a "*" are looked up each time. Returns false
  // if the place is still unknown.
  bool Remember(const std::string& name) {
    const bool looks_again = name.starts_with("*");
    if (!looks_again && m_places.contains(name)) return true;
    const Vec2 place = Touchscreen::FreePlaceOf(name.substr(looks_again ? 1 : 0), GetParam().Part);
    if (place != Vec2()) m_places[name] = place;
    return m_places.contains(name);
  }
  // Taps the place that the player remembers for this button, even if something else is there now. Then does nothing
  // for `pause` seconds. The server replies `lateness` seconds after the tap.
  void TapFromMemory(const std::string& name, float pause, float lateness) {
    Await([&] { return Remember(name); });
    if (lateness > 0) sandbox.Tell("game stall");
    Touchscreen::Tap(m_places[name]);
    if (lateness > 0) {
      Touchscreen::Rest(lateness);
      sandbox.Tell("game go-on");
    }
    AwaitReplies();
    Touchscreen::Rest(pause - lateness);
  }

  std::map<std::string, Vec2> m_places;

 private:
  Touchscreen m_screen{{768, 384}};
};

// Plays the routine several times: with short and long pauses between the taps, and with a server that replies at once
// or late. The taps must not spend what the routine's function Treasure counts.
TEST_P(Rhythm, TappingFromMemoryCostsNothing) {
  constexpr int Rounds = 3;
  int accounts = 0;
  for (const float pause : {0.5f, 0.8f, 1.2f}) {
    for (const float lateness : {0.0f, 0.4f}) {
      SCOPED_TRACE(FormatText("{0} s a tap, the server {1} s late", pause, lateness));
      Enter(GetParam().Tribe + std::to_string(accounts++));
      m_places.clear();
      Prepare("open");
      for (const std::string& step : GetParam().Before) Prepare(step);
      for (const std::string& each : GetParam().Taps) Remember(each);
      const int treasure = GetParam().Treasure();
      for (int round = 0; round < Rounds; ++round) {
        for (const std::string& each : GetParam().Taps) TapFromMemory(each, pause, lateness);
      }
      EXPECT_GE(GetParam().Treasure(), treasure);
    }
  }
}

// Each row has the columns What, Open, Before, Taps, Treasure, Tribe and Part. The command "game take PRODUCT COUNT"
// takes goods away from the tribe. What is left is enough for a few rounds of the routine at most.
const TapRoutine routines[] = {
    {"Orders",
     [] { UIManager::ShowOrder(); },
     {"Order_1", "UIBtnReject", "ConfirmRejectOrder/UIBtnConfirm"},
     {"Order_0", "OrderInfoRoot/UIBtnFinish"},
     Diamonds,
     "grown",
     {0.5f, 0.3f}},
    {"Buildings",
     [] {},
     {"BtnStore", "see StoreBuilding105/UIBtnCatelog", "StoreBuilding105/UIBtnCatelog", "see Goods503/UIBtnBuy",
      "Goods503/UIBtnBuy", "see UIBtnMoveOK", "UIBtnMoveOK", "game take 5 190000", "BtnStore"},
     {"StoreBuilding105/UIBtnCatelog", "Goods503/UIBtnBuy", "UIBtnMoveOK"}},
    {"Sweeps", ToLevel<110101>, {"game take 19 69", "Task110101/UIBtnClick"}, {"UIBtnSkipLevel", "BtnDone"}},
    {"Cargo",
     ToPort<1201>,
     {"UIBtnStart", "game take 3101 8990", "game take 3102 8990"},
     {"BoxItemList8/UIBtnIcon", "MyEventInfo/UIBtnGo"},
     Diamonds,
     "sailor"},
    {"Factory",
     Strip::Factory,
     {"game take 3102 8995"},
     {"FactoryItem_3004/UIBtnMsgClick", "UIBtnProduceCurrent"},
     Diamonds,
     "grown",
     {0.65f, 0.5f}},
    {"Equipment",
     ToChief,
     {"PrefabUIBtnEquipUpgrade/UIBtnBG", "Equip_Hair/UIBtnBG", "game take 3601 95"},
     {"CurEquipInfo/UIBtnQuickUpgrade", "CurEquipInfo/UIBtnUpgrade"}},
    {"Grades",
     ToWarrior<Strip::Spearman>,
     {"UIBtnAddExp", "see UIWarriorLevelUpConfirm/UIBtnConfirm", "UIWarriorLevelUpConfirm/UIBtnClose",
      "game take 6 330"},
     {"UIBtnAvatarUpgrade", "UIWarriorLevelUpConfirm/UIBtnConfirm"}},
    {"Islands", SailToIsland, {"game clock 20000"}, {"*Plate/UIBtnIcon", "UIBtnFreeReset"}},
    {"Ports",
     ToPort<1202>,
     {"DiscoverShip/UIBtnGo", "open", "UIBtnAchieve"},
     {"UIBtnFinish", "*Task1202/UIBtnClick"},
     Diamonds,
     "sailor"},
    {"HardLevels",
     ToLevel<110111>,
     {"Task110111/UIBtnClick", "see UIBtnBattle", "UIBtnSkipLevel3", "BtnDone", "UIAvatarActivityBossTask/BtnLater",
      "open"},
     {"Task110111/UIBtnClick", "UIBtnBattle"}},
    {"Market",
     ToMarket,
     {"UIBtnRefresh", "UIBtnRefresh", "UIBtnRefresh", "UIBtnRefresh"},
     {"UIBtnRefresh", "Box_0", "UIBtnNo"}},
    {"Eggs",
     Strip::Eggs,
     {"game take 63 69", "see UIBtnBigGroup", "UIBtnBigGroup", "see UIGetReward/UIBtnFinish"},
     {"UIGetReward/UIBtnFinish", "UIBtnBigGroup"}},
    {"EggsAgain",
     Strip::Eggs,
     {"game take 63 70", "see UIBtnBigGroup", "UIBtnBigGroup", "see UIGetReward/UIBtnFinish"},
     {"UIGetReward/UIBtnFinish", "UIBtnAgain", "UIBtnAgain"}},
    {"EggsAgainAtTheUpperEdge",
     Strip::Eggs,
     {"game take 63 70", "see UIBtnSmall", "UIBtnSmall", "see UIGetReward/UIBtnFinish"},
     {"UIGetReward/UIBtnFinish", "UIBtnAgain", "UIBtnAgain"},
     Diamonds,
     "grown",
     {0.85f, 0.9f}},
    {"MerchantsShip",
     ToPort<1204>,
     {"UIBtnStart"},
     {"MarketWare/UIBtnGo", "UIBtnYes"},
     [] { return SeaMap::MyTask(1204)->MyState() == TaskState::Running ? 1 : 0; },
     "sailor",
     {0.6f, 0.5f}},
    {"Dismissals",
     [] { UIManager::ShowUIAvatarRecycle(); },
     {},
     {"Card_100500", "UIBtnRecycle", "UIBtnYes", "Card_100218", "UIBtnRecycle", "UIBtnYes"},
     [] { return AccountInfo::MyTribe()->FindAvatarInstByProtoID(100400) ? 1 : 0; }},
    {"Mounts",
     ToChief,
     {"PrefabUIBtnHorse/UIBtnBG"},
     {"Horse_7002/UIBtnIcon", "CurInfo/UIBtnChange", "Horse_7003/UIBtnIcon", "CurInfo/UIBtnChange"},
     [] { return AccountInfo::MyStock(8); }},
    {"Mails",
     [] {},
     {"BtnMail"},
     {"MailRow", "UIBtnReward"},
     [] {
       const auto is_report = [](MailInst* mail) { return mail->RewardList().empty(); };
       return static_cast<int>(std::ranges::count_if(AccountInfo::MyTribe()->MailInstList(), is_report));
     },
     "grown",
     {0.4f, 0.5f}},
    {"Stars",
     ToWarrior<Strip::Spearman>,
     {"UIBtnUpStar", "see UIBtnConfirm", "UIBtnConfirm", "game take 5001 390"},
     {"Card_100500", "UIBtnUpStar", "UIBtnConfirm", "UIBtnAvatarUpgrade"},
     [] {
       int others = 0;
       for (const AvatarInst* each : AccountInfo::MyTribe()->RecruitedAvatars(AvatarType::Warrior))
         others += each->ProtoID == Strip::Spearman ? 0 : each->Grade;
       return -others;
     }},
};
INSTANTIATE_TEST_SUITE_P(Everyday, Rhythm, testing::ValuesIn(routines),
                         [](const auto& test) { return test.param.What; });

}  // namespace
