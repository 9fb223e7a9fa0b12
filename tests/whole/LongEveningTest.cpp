#include <malloc.h>

#include <cstdio>
#include <map>

#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "net/protocol/messages/TribeMessages.h"
#include "platform/base/LiveCounts.h"
#include "platform/sound/Sound.h"
#include "tests/whole/Everywhere.h"
#include "ui/seamap/routes/UIFalseBoat.h"

namespace {

using ObjectsByPath = std::map<std::string, int>;

void CountObjects(const SceneObject& object, const std::string& above, ObjectsByPath& counts) {
  const std::string path = above + "/" + object.Name();
  ++counts[path];
  for (const SceneObject* each : object.Children()) CountObjects(*each, path, counts);
}

std::string AllThatIsRead(const SceneObject& object) {
  std::string texts;
  for (const Label* each : object.AllBelow<Label>()) texts += each->Letters() + "|";
  return texts;
}

class Evening : public Everywhere {
 protected:
  struct Stock {
    Stock() { CountObjects(Engine::Root(), "", Objects); }

    // But for the one of each battle that the list of the tribe's battles shows.
    int Records = LiveCounts::Records - static_cast<int>(Tribe().CombatInstList().size());
    // But for the two of each ship: one comes into each port when its hour has come.
    int Subscriptions = LiveCounts::Subscriptions - 2 * static_cast<int>(Engine::Root().AllBelow<UIFalseBoat>().size());
    std::size_t Bytes = mallinfo2().uordblks;
    ObjectsByPath Objects;
  };

  // The least of a while, since figures talk and sparkles come and go.
  Stock TakeStock() {
    ForgetLog();
    constexpr float LongerThanAnySound = 1000;
    Sound::Step(LongerThanAnySound);  // only the program's own loop lets them ring out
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

  void SailFightAndReturn() {
    sandbox.Tell("game give 50 6");  // power
    GoToMap();
    GoToBattle();
    WinAndReturn();
    Await([] {
      UIManager::ClearUIs();  // the chapter's board opens again
      return Hand::Click("UIBtnBackToHome").empty();
    });
    Run(1);
  }
};

TEST_F(Evening, FiftyBattlesLeaveNothingBehind) {
  Enter("sailor");
  LetPass(600);  // so that all goods are ripe from the beginning, also where the fights take long
  const auto play = [this](int rounds) {
    for (; rounds > 0 && !HasFailure(); --rounds) SailFightAndReturn();
    return TakeStock();
  };
  Stock second = play(2);
  const std::size_t bytes_halfway = play(23).Bytes;
  const Stock last = play(25);
  const int ports = static_cast<int>(DataBank().GetTasksByType(TaskType::Port, false).size());
  for (const auto& [path, count] : last.Objects) {
    const bool is_ship = path.ends_with("/FalseBoat(Clone)");
    EXPECT_LE(count, is_ship ? ports : second.Objects[path]) << path;
  }
  EXPECT_LE(last.Records, second.Records);
  EXPECT_LE(last.Subscriptions, second.Subscriptions);
  constexpr std::size_t HistoryOfABattle = 4 * 1024;
  EXPECT_LE(last.Bytes, bytes_halfway + 25 * HistoryOfABattle);
  std::printf("%zu kB halfway, %zu kB at the end\n", bytes_halfway / 1024, last.Bytes / 1024);
}

class BrokenEvening : public Everywhere, public testing::WithParamInterface<int> {};

TEST_P(BrokenEvening, GoesOnAfterALostConnectionAndLeavesNothingToTheNextPlayer) {
  const Whereabouts place(GetParam());
  ASSERT_NO_FATAL_FAILURE(GoTo(place, "Anna"));
  const int first_tribe = AccountInfo::TribeInstID;
  const std::string scene = place == Whereabouts::Loading ? "home" : Engine::SceneName();

  sandbox.Tell("game drop");
  sandbox.Tell("game good");
  Await([] { return CommonNetwork::Instance->IsReconnectingGame(); });
  bool is_back = false;
  Listener ear;
  ear.Listen(TribeMessages::OnValidateLoginToken, [&is_back] { is_back = true; });
  Await([&] { return is_back && !IsShown("ConnectingDlg"); });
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
  EXPECT_EQ(AllThatIsRead(Engine::Root()).find("Anna"), std::string::npos);
}

INSTANTIATE_TEST_SUITE_P(In, BrokenEvening, testing::Range<int>(Whereabouts::FirstBattle, Whereabouts::Replay + 1),
                         [](const auto& each) { return std::string(Whereabouts(each.param).Name()); });

}  // namespace
