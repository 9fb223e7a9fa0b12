#include "tests/ui/battle/InBattle.h"

namespace {

constexpr const char* Note = "UIUnderAttackNote";

// Another tribe attacks the village while the game is in the background for five minutes.
class UnderAttack : public InBattle {
 protected:
  void ComeBackToAnAttack() {
    sandbox.Tell("game attack");
    Clock::Set(Clock::LocalNow());
    Engine::OnPause(true);
    Clock::Advance(300);
    Engine::OnPause(false);
    Clock::UseDeviceTime();
    AwaitShown(Note);
  }
  void ExpectNoteUntilEndOfAttack(const std::string& scene) {
    sandbox.Tell("game clock 300");  // moves the clock on by the time that an attack takes
    AwaitText(std::string(Note) + "/UILabelRemainTime", "0秒");
    Run(40);
    AwaitReplies();
    EXPECT_TRUE(IsShown(Note));
    EXPECT_EQ(Said(Texts::Get("CannotConnectToGameServer")), 0);
    sandbox.Tell("game peace");
    Await([] { return !IsShown(Note); });
    Run(40);
    EXPECT_EQ(Engine::SceneName(), scene);
  }
};

TEST_F(UnderAttack, ThePlayerStaysAtHomeDuringTheAttack) {
  Enter("grown");
  ComeBackToAnAttack();
  Run(0.5f);
  Snap("AttackedAtHome");
  Click("BtnBag");
  Run(0.5f);
  Snap("AttackedAtThePanel");
  ExpectNoteUntilEndOfAttack("home");
}

TEST_F(UnderAttack, ABattleContinuesDuringAnAttackOnTheHome) {
  FightTask("grown", 110101);
  ComeBackToAnAttack();
  Run(0.5f);
  Snap("AttackedInBattle");
  EXPECT_TRUE(Battle().IsFighting());
  ExpectNoteUntilEndOfAttack("battle");
}

}  // namespace
