#include <malloc.h>

#include <cstdio>
#include <map>

#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/LiveCounts.h"
#include "platform/sound/Sound.h"
#include "tests/whole/AtAnyPlace.h"
#include "ui/seamap/routes/UIFalseBoat.h"

namespace {

using ObjectsByPath = std::map<std::string, int>;

// Counts how many objects have the same path. A path consists of the names of all parents and the object's own.
void CountObjects(const SceneObject& object, const std::string& above, ObjectsByPath& counts) {
  const std::string path = above + "/" + object.Name();
  ++counts[path];
  for (const SceneObject* each : object.Children()) CountObjects(*each, path, counts);
}

std::string AllVisibleTexts(const SceneObject& object) {
  std::string texts;
  for (const Label* each : object.AllBelow<Label>()) texts += each->Letters() + "|";
  return texts;
}

// Finds memory leaks: plays many battles, and checks what is left of them once the player is home again.
class Evening : public AtAnyPlace {
 protected:
  // Counts the objects, records and subscriptions that exist at the moment, and the memory in use.
  struct Stock {
    Stock() { CountObjects(Engine::Root(), "", Objects); }

    // Without the records of battles: the tribe has one more after each battle, for its list of battles.
    int Records = LiveCounts::Records - static_cast<int>(Tribe().CombatInstList().size());
    // Ships enter the ports as time passes, whether there are battles or not, and a ship has at most one subscription.
    // Subtracts two subscriptions for each ship, so that a new ship never looks like a leak.
    int Subscriptions = LiveCounts::Subscriptions - 2 * static_cast<int>(Engine::Root().AllBelow<UIFalseBoat>().size());
    std::size_t Bytes = mallinfo2().uordblks;  // memory in use on the heap
    ObjectsByPath Objects;
  };

  // Counts objects, records and subscriptions again and again for twenty seconds, and returns the lowest count of each.
  // Otherwise, speech bubbles and effects, which come and go, could look like leaks. The memory in use is only measured
  // once, at the beginning.
  Stock TakeStock() {
    ForgetLog();
    constexpr float LongerThanAnySound = 1000;
    Sound::Step(LongerThanAnySound);  // ends all sounds; in the game, the main loop calls Step
    Stock least;
    for (int i = 0; i < 25; ++i) {
      Run(0.8f);
      Stock now;
      for (auto& [path, count] : least.Objects) count = std::min(count, now.Objects[path]);
      least.Records = std::min(least.Records, now.Records);
      least.Subscriptions = std::min(least.Subscriptions, now.Subscriptions);
    }
    return least;
  }

  // Plays one battle on the sea map, wins it and returns home.
  void SailFightAndReturn() {
    sandbox.Tell("game give 50 6");  // gives the tribe 6 points of power
    GoToMap();
    GoToBattle();
    WinAndReturn();
    Await([] {
      UIManager::ClearUIs();  // closes the chapter's board, which opens again after the battle
      return Hand::Click("UIBtnBackToHome").empty();
    });
    Run(1);
  }
};

// After the first two battles, 48 more may leave nothing behind but the records of these battles. New ships are
// allowed, because they also come without battles.
TEST_F(Evening, FiftyBattlesLeakNoMemory) {
  Enter("sailor");
  LetPass(600);  // so that the bubbles of all goods already exist when TakeStock counts objects for the first time
  const auto play = [this](int rounds) {
    for (; rounds > 0 && !HasFailure(); --rounds) SailFightAndReturn();
    return TakeStock();
  };
  Stock after_two = play(2);
  const std::size_t bytes_halfway = play(23).Bytes;
  const Stock last = play(25);
  const int ports = static_cast<int>(DataBank().GetTasksByType(TaskType::Port, false).size());
  for (const auto& [path, count] : last.Objects) {
    const bool is_ship = path.ends_with("/FalseBoat(Clone)");
    EXPECT_LE(count, is_ship ? ports : after_two.Objects[path]) << path;
  }
  EXPECT_LE(last.Records, after_two.Records);
  EXPECT_LE(last.Subscriptions, after_two.Subscriptions);
  constexpr std::size_t HistoryOfABattle = 4 * 1024;
  EXPECT_LE(last.Bytes, bytes_halfway + 25 * HistoryOfABattle);
  std::printf("%zu kB halfway, %zu kB at the end\n", bytes_halfway / 1024, last.Bytes / 1024);
}

// Drops the connection in each place of the game after the login. The player must return to the same scene with the
// same tribe. Then another player logs in on this device, and must not see anything of the first one.
class LostConnection : public AtAnyPlace, public testing::WithParamInterface<int> {};

// The parameter is the place of the game where the connection is lost.
TEST_P(LostConnection, IsRestoredAndTheNextPlayerSeesNothingOfTheFirst) {
  const Whereabouts place(GetParam());
  ASSERT_NO_FATAL_FAILURE(GoTo(place, "Anna"));
  const int first_tribe = AccountInfo::TribeInstID;
  const std::string scene = place == Whereabouts::Loading ? "home" : Engine::SceneName();

  sandbox.Tell("game drop");
  sandbox.Tell("game good");
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  bool is_logged_in = false;
  Listener ear;
  ear.Listen(TribeMessages::OnValidateLoginToken, [&is_logged_in] { is_logged_in = true; });
  Await([&] { return is_logged_in && !IsShown("ConnectingDlg"); });
  AwaitScene(scene);
  AwaitReplies();
  EXPECT_EQ(AccountInfo::TribeInstID, first_tribe);

  if (place == Whereabouts::Loading) {
    AwaitHome();
    LeaveHomeFor(place);
  }
  CommonNetwork::Instance->ReturnToLogin();
  sandbox.Tell("game good");
  Await(IsAtLogin);
  Enter("youngBen");
  EXPECT_NE(Tribe().ID, first_tribe);
  EXPECT_EQ(HomeManager::Instance->TribeInstID(), Tribe().ID);
  EXPECT_FALSE(HomeManager::Instance->CurShowMap());
  EXPECT_FALSE(Ticket().CurCombatInst);
  EXPECT_EQ(Read("UILabelGrade"), "1");
  EXPECT_EQ(AllVisibleTexts(Engine::Root()).find("Anna"), std::string::npos);
}

INSTANTIATE_TEST_SUITE_P(In, LostConnection, testing::Range<int>(Whereabouts::FirstBattle, Whereabouts::Replay + 1),
                         [](const auto& each) { return std::string(Whereabouts(each.param).Name()); });

}  // namespace
