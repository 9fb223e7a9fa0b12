/*
 * Plays whole battles in the real scene and checks what the screen shows, what the battle holds
 * and what the tribe has afterwards. A test enters as a prepared tribe, begins a level through
 * Ticket() and waits for the fight. It then lets game time pass with Run, Frame, PlayFor or
 * PlayUntil. Between these steps it touches controls by their names, or changes the battle
 * directly to reach a rare state quickly. A finished battle is either left with Leave or begun
 * again in the same scene with TryReplayGame. HeroOnTheField prepares the scene in which the chief
 * himself can be steered.
 */
#include <gmock/gmock.h>

#include "battle/UIStarRuleItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/BuildingRows.h"
#include "data/rows/SkillRows.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/messages/TribeMessages.h"
#include "scene/MeshColor.h"
#include "scene/effects/EffectManager.h"
#include "scene/skills/Bullet.h"
#include "scene/skills/FightSkill.h"
#include "tests/ui/battle/InBattle.h"
#include "ui/battle/controls/BattleLine.h"
#include "ui/battle/controls/BtnCreateSkill.h"

namespace {

constexpr int Shallows = 110101, Flagship = 110105;

// Returns 0 if the product is not among the stacks, so a missing reward compares like an empty
// one. The first matching stack is counted, and further stacks of the same product are not added
// to it.
int CountAmong(const ProductStacks& stacks, int product_id) {
  const auto found = std::ranges::find(stacks, product_id, &ProductStack::ProtoID);
  return found == stacks.end() ? 0 : found->Count;
}

// Heroes share the list with warriors and are skipped here. The result is null while the team has
// no warrior, and tests use that as a condition. As the answer can change whenever a unit appears
// or dies, a test that follows one unit keeps it in a Ref instead of asking again.
Avatar* FirstWarrior(int team) {
  return BattleManager::Instance->TotalAvatarList[static_cast<std::size_t>(team)].First(
      [](const Avatar& unit) { return !unit.IsHero(); });
}

TEST_F(InBattle, ANewTribeWinsItsFirstBattleWithBorrowedWarriorsAndThenChoosesAChief) {
  SetOut("new");
  AwaitFight();
  // Counted while the borrowed warriors are in the field, and compared after the battle: they must
  // not have joined the tribe for good.
  const std::size_t own_avatars = Tribe().AvatarInstList().size();
  Run(1);
  Snap("FirstBattle");
  EXPECT_FALSE(IsShown("UIBtnPause"));
  EXPECT_EQ(Battle().TotalAvatarList[DefendingTeam].size(), 2);
  EXPECT_EQ(Battle().FighterBtnList().size(), 4);

  // Each round touches either the open dialogue or the place that the lesson points at, and then
  // plays 0.3 seconds. The limit of 120 seconds keeps a lesson that is stuck from looping forever;
  // the victory check below then fails.
  for (const double end = Engine::Time() + 120; Battle().IsRunning() && Engine::Time() < end; Run(0.3f)) {
    Hand::Touch(IsShown("UIGodDialog") ? "UIGodDialog/UILabelWords" : "Fingertip");
  }
  ASSERT_TRUE(Battle().HasPlayerWon());
  AwaitShown("UIBtnDetail");
  Click("UIBtnDetail");
  Run(1);
  EXPECT_TRUE(IsShown("Victim")) << "the warriors' victims are listed";
  Snap("FirstBattleDetails");
  Click("UIBtnContinue");
  AwaitScene("prepare");
  EXPECT_EQ(Tribe().AvatarInstList().size(), own_avatars);
  EXPECT_EQ(Tribe().MasterInstID, 0);
}

TEST_F(InBattle, ALostFirstBattleCanBeFoughtAgainOrLeft) {
  SetOut("new");
  // The first round ends with a replay, which leads to the fight that the second round waits for.
  // The second round leaves, so the test ends at home. Swapping the buttons would leave no fight
  // for the second round.
  for (const char* button : {"UIBtnReplay", "UIBtnContinue"}) {
    AwaitFight();
    Run(1);
    EXPECT_EQ(Battle().FighterBtnList().size(), 4);
    EXPECT_FALSE(IsShown("AutoWarrior") || IsShown("AutoHero"));
    // The server reports that the player was away for five minutes, while a lesson is running.
    TribeMessages::OnPlayerWasAway(300.5f);
    // The dialogue of the lesson can lie over the result, so each try touches it first and then
    // tries the button. The wait ends when the click returns an empty text.
    Await([&] {
      Hand::Touch("UIGodDialog/UILabelWords");
      return Hand::Click(button).empty();
    });
  }
  AwaitHome();
}

// The whole way through a level: power, cards, souls, victory and rewards.
TEST_F(InBattle, ALevelCostsPowerIsPlayedWithCardsAndGivesTheServersRewards) {
  Enter("young");
  // Both values are taken before the battle begins, because BeginTask already takes the power. One
  // battle costs 6, so a second start by the double tap would show up as a difference of 12.
  const int power = Tribe().Power, money = Tribe().Money();
  ASSERT_TRUE(Ticket().BeginTask(Shallows));
  EXPECT_FALSE(Ticket().BeginTask(Shallows)) << "a double tap starts only one battle";
  EXPECT_EQ(Tribe().Power, power - 6);
  AwaitFight();
  Run(1.5f);
  ASSERT_EQ(Battle().FighterBtnList().size(), 2);

  // Holding the card for 0.4 seconds opens its tip. The release closes the tip and still plays the
  // card, which is why the food is spent afterwards and a warrior appears.
  Press("Card/UIBtnClick");
  Run(0.4f);
  EXPECT_TRUE(IsShown("UIPopTips"));
  Snap("CardTip");
  Release("Card/UIBtnClick");
  Run(0.3f);
  EXPECT_FALSE(IsShown("UIPopTips"));
  EXPECT_FALSE(Battle().FighterBtnList()[0]->Enable()) << "the food is spent";
  Run(2);
  EXPECT_EQ(Battle().FighterBtnList().size(), 2) << "another card has taken its place";
  ASSERT_TRUE(FirstWarrior(AttackingTeam));
  // The mark on the battle line has to follow the warrior: PlaceOnLine converts his position in
  // the world to a place on the line, and a difference of up to 2 is accepted.
  EXPECT_NEAR(Hand::Find("SpotWarrior")->Position.x,
              Hand::Find("BattleLine")->Get<BattleLine>()->PlaceOnLine(FirstWarrior(AttackingTeam)->CurPos().x), 2);

  PlayFor(18);
  Snap("Task");
  // PlayUntil also returns when the fight ends or after 300 seconds, so its return alone does not
  // prove that the camp has fallen. The checks below do that.
  PlayUntil([] { return Home(DefendingTeam).IsDestroyed(); });
  Run(0.6f);
  Snap("HomeFalls");
  // The battle is still in its fighting stage 0.6 seconds after the camp fell, but the units move
  // at a quarter of their speed while it collapses.
  EXPECT_TRUE(Battle().IsFighting());
  EXPECT_EQ(FirstWarrior(AttackingTeam)->CurAnimSpeed(), 0.25f);
  Home(AttackingTeam).ToDie(nullptr);  // does not change the result any more, as the battle is decided
  const ProductStacks rewards = AwaitRewards();
  EXPECT_EQ(Battle().FinishStars(), 7);
  EXPECT_GT(Battle().CurSoulCount, 0);
  EXPECT_EQ(CountAmong(rewards, CommonManager::ExpWaterProductID), 4) << "all souls are paid for all stars";
  // The id is read before leaving, as it is needed afterwards to look up the enemy tribe, which
  // must be gone by then.
  const int enemy = Ticket().TargetTribeInstID;
  Leave();
  EXPECT_EQ(Tribe().Money(), money + CountAmong(rewards, CommonManager::MoneyProductID));
  EXPECT_EQ(Tribe().FindTaskInstByProtoID(Shallows)->FinishStars, 7);
  EXPECT_FALSE(TribeInfo::GetInst(enemy));
}

// The same tribe and level lose 6 power in BeginTask, as the test above shows. Equal power at the
// end therefore means that quitting during the preparation gave it back.
TEST_F(InBattle, APlayerWhoLeavesBeforeTheFightKeepsHisPower) {
  Enter("young");
  const int power = Tribe().Power;
  ASSERT_TRUE(Ticket().BeginTask(Shallows));
  AwaitShown("UIBattlePrepare");
  Click("UIBattlePrepare/UIBtnQuit");
  AwaitRewards();
  AwaitShown("UIBattleResult/TextList2");
  EXPECT_NE(Read("TextList2"), Texts::Get("ResultByTime3")) << "the objectives of this level are shown instead";
  Leave();
  EXPECT_EQ(Tribe().Power, power);
}

// A level with a tower, a captain as its boss, and a skill of the chief that hits the foremost enemy.
TEST_F(InBattle, TheTowerShootsInArcsTheCaptainComesAndTheChiefHitsTheForemostEnemy) {
  // The button is cooling when the fight begins, so the skill cannot be used at once. After 20
  // seconds it must be ready, and using it starts the cooling again.
  FightTask("grown", Flagship);
  ASSERT_TRUE(IsShown("SkillButton"));
  const Ref<BtnCreateSkill> button = Hand::Find("SkillButton")->Get<BtnCreateSkill>();
  EXPECT_TRUE(button->IsCooling());
  Run(20);
  EXPECT_TRUE(button->Enable()) << "it stays ready until it is used";
  // Keeps this one enemy, since FirstWarrior would return another unit if he died from the hit,
  // and the hit points compared below would then belong to two different units.
  const Ref<Avatar> front = FirstWarrior(DefendingTeam);
  const float hit_points = front->CurHP();
  Click("SkillButton/UIBtnClick");
  Run(0.3f);
  Snap("Rockfall");
  Run(0.4f);
  Snap("Quake");
  EXPECT_LT(front->CurHP(), hit_points);
  EXPECT_TRUE(button->IsCooling());

  PooledRef<Bullet> stone;
  Listener ear;
  // Warriors shoot, too, so the listener takes only bullets whose skill belongs to a building.
  // PlayUntil keeps playing cards until such a bullet exists.
  ear.Listen(Bullet::OnBulletCreated, [&](const FightSkill& skill, Bullet& bullet) {
    if (skill.OwnerBuilding) stone = &bullet;
  });
  PlayUntil([&] { return stone.Get(); });
  ASSERT_TRUE(stone);
  // A shot in an arc rises first. A bullet that flew straight at a target on the ground would not
  // be higher 0.15 seconds later.
  const float start_height = stone->GetLocalPosition().y;
  Run(0.15f);
  Snap("Tower");
  EXPECT_GT(stone->GetLocalPosition().y, start_height);

  PlayUntil([] { return !Battle().EnermyBossList().empty(); }, 60);
  ASSERT_EQ(Battle().EnermyBossList().size(), 1);
  EXPECT_TRUE(IsShown("SpotBoss"));
  PlayFor(5);
  Snap("Captain");
}

// Places an enemy and six of the player's warriors in a row. Gives each warrior a different buff, and expects to see
// the effects of all buffs. Also kills the enemy, whose soul has to fly to the counter of souls.
TEST_F(InBattle, BuffsAreShownOnTheirUnitsAndASoulFliesToItsCounter) {
  constexpr int Spearman = 100500, Sailor = 2001, AncestorCall = 9016, Poison = 121;
  FightTask("young", Shallows);
  std::vector<Avatar*> row;
  // The places are 1250, 1100, 950, 800, 650, 500 and 350; the next one, 200, ends the loop. So
  // row[0] is the enemy and row[1] to row[6] are the player's six warriors. The buffs below are
  // given by these indexes.
  for (float x = 1250; x > 300; x -= 150) {
    const int team = row.empty() ? 1 : 0;
    row.push_back(Battle().CreateWarrior(Battle().BattleRecord(team ? Sailor : Spearman, 1)->ID,
                                         {.Team = team, .Position = {x}}));
    row.back()->SetAIFighter(false);
  }
  Run(2);
  // One skill of the hero serves twice: as the source that AddBuff needs for each buff, and later
  // as a skill that is itself used on the field.
  FightSkill& call = *Common::CreateSkillObj(*Battle().HeroAvatarList[AttackingTeam], AvatarType::Hero,
                                             *DataBank().GetSkillData(AncestorCall), nullptr);
  const auto add_buff = [&](int id, std::size_t on) {
    const BuffData& buff = *DataBank().GetBuffData(id);
    row.at(on)->AddBuff(buff, &call, TargetType(buff.TargetType));
  };
  add_buff(Poison, 1);
  Run(1);  // waits until the poison works for the first time
  row[0]->ToDie(nullptr);
  call.UseSkill(Vec2{1450, 40}, false, false);
  // Poison is already on row[1], so the five other buffs go to row[2] to row[6]: 122 to row[2],
  // 123 to row[3], and at last 202 to row[6]. One more id would make row.at throw.
  std::size_t next = 2;
  for (const int id : {122, 123, 212, 214, 202}) add_buff(id, next++);
  Run(0.25f);
  Snap("Buffs");
  for (const char* effect : {"Poisoned", "Skid", "Stunned", "Healed", "Slowed", "Empowered", "Summon"}) {
    EXPECT_TRUE(IsShown(effect)) << effect;
  }
  Run(0.4f);
  Snap("BuffsLater");
  Await([] { return Read("UILabelCollection") == "1"; });
}

TEST_F(InBattle, ABuildingWithoutATemplateIsLeftOut) {
  Enter("grown");
  constexpr int PirateTower = 1111;
  // Changes the shared building data, which is otherwise constant. This has to happen before
  // BeginTask, so that the battle is set up with the name of a template that does not exist.
  const_cast<BuildingData*>(DataBank().BuildingDB.Find(PirateTower))->PrefabName = "Lost";
  Ticket().BeginTask(Flagship);
  AwaitFight();
  Logged();
  for (const Ref<Building>& each : WorldManager::Instance->BuildingList()) EXPECT_NE(each->ProtoID, PirateTower);
  PlayFor(5);
  // The rest of the level must still work: the enemy's camp can fall, the report is answered and
  // the player wins.
  Home(DefendingTeam).ToDie(nullptr);
  AwaitRewards();
  EXPECT_TRUE(Battle().HasPlayerWon());
}

// The player can choose the speeds X1, X2 and X4. If he repeats the battle, it begins at the same speed.
TEST_F(InBattle, TheSpeedIsSavedAndAPauseStopsEverything) {
  FightTask("young", Shallows);
  // Each click moves on by one speed, and X1 follows X4. Four clicks from X1 end at X2, which is
  // the speed that the repeated battle must have at the end of this test.
  for (const char* speed : {"X2", "X4", "X1", "X2"}) {
    Click("BtnSpeed");
    EXPECT_EQ(Read("SpeedLabel"), speed);
  }
  // Both teams need a warrior here, since the function below reads the positions of both without
  // checking for null.
  PlayUntil([] { return FirstWarrior(AttackingTeam) && FirstWarrior(DefendingTeam); });
  Run(0.5f);
  Back();
  ASSERT_EQ(Battle().CurBattleStage(), BattleStage::Pause);
  // Collects values that change in a running fight: one position for each team and the time of the
  // battle. They must be exactly equal after two seconds of pause.
  const auto state = [] {
    return std::tuple(FirstWarrior(AttackingTeam)->CurPos().x, FirstWarrior(DefendingTeam)->CurPos().x,
                      Battle().CurBattleTime());
  };
  const auto paused = state();
  Run(2);
  EXPECT_EQ(state(), paused);
  // The same key that opened the pause closes it, and the warrior walks on from the place where he
  // was stopped.
  Back();
  Run(0.5f);
  EXPECT_TRUE(Battle().IsFighting());
  EXPECT_GT(FirstWarrior(AttackingTeam)->CurPos().x, std::get<0>(paused));

  // Quitting sets the time scale back to 1, although X2 is chosen. Back must not open the pause in
  // a battle that is over. The replay then has to take the speed from the saved choice, as the
  // running scale no longer holds it.
  Battle().DoQuit();
  EXPECT_EQ(Engine::TimeScale, 1);
  Back();
  EXPECT_EQ(Battle().CurBattleStage(), BattleStage::Over);
  AwaitShown("UIBtnContinue");
  ASSERT_TRUE(Battle().TryReplayGame());
  AwaitFight();
  EXPECT_EQ(Engine::TimeScale, 2);
}

// `defeats` are four ways to lose. After each defeat, the battle begins again in the same scene, and nothing of the
// lost battle may be left.
TEST_F(InBattle, ABattleIsLostByItsCampByTimeAndByQuittingAndCanStartAgainInTheSameScene) {
  FightTask("young", Shallows);
  const Ref<BattleScreen> scene = Battle();
  // Counted before the first card is played. After each replay the count must be the same again,
  // or units of the lost battle are still in the world.
  const std::size_t at_first = WorldManager::Instance->AvatarRoot->ChildCount();
  // Losing by time does not wait for the whole battle. SuperTime is first set 156 seconds ahead,
  // and 9 seconds later the stage with super food must have begun. Then it is set 1 second ahead,
  // so that the time runs out while the loop below waits for the rewards.
  const std::function<void()> defeats[] = {[] { Home(AttackingTeam).TakeDamage(1e6f, 0, nullptr, nullptr, false); },
                                           [] {
                                             Battle().SuperTime = Battle().CurBattleTime() + 156;
                                             Run(9);
                                             EXPECT_TRUE(Battle().IsSuperFood());
                                             EXPECT_TRUE(IsShown("SlotFlame"));
                                             Snap("SuperFood");
                                             Battle().SuperTime = Battle().CurBattleTime() + 1;
                                           },
                                           [] { Battle().DoQuit(); }, [] { TribeMessages::OnPlayerWasAway(300.5f); }};
  for (const auto& lose : defeats) {
    PlayFor(8);
    // Puts a soul in the air just before the defeat, so that there is surely something under
    // DynamicRoot that the replay has to remove.
    EffectManager::CreateEffect(Common::Instance->PrefabEffectFlyingSoul, Battle().DynamicRoot.Get());
    lose();
    EXPECT_THAT(AwaitRewards(), testing::IsEmpty());
    EXPECT_FALSE(Battle().HasPlayerWon());

    ASSERT_TRUE(Battle().TryReplayGame());
    AwaitFight();
    // The screen must be the same object as at the start. It is not built anew, so units, marks,
    // hit points, star rules and results all have to be reset by the replay itself.
    ASSERT_EQ(&Battle(), scene.Get());
    EXPECT_FALSE(FirstWarrior(AttackingTeam) || FirstWarrior(DefendingTeam) || IsShown("SpotWarrior") ||
                 IsShown("SlotFlame"));
    EXPECT_EQ(WorldManager::Instance->AvatarRoot->ChildCount(), at_first);
    EXPECT_EQ(Battle().DynamicRoot->ChildCount(), 0) << "flying souls do not count for the next battle";
    EXPECT_EQ(Home(AttackingTeam).CurHP(), Home(AttackingTeam).MaxHP);
    EXPECT_EQ(Battle().StarRuleItemList().size(), 3);
    EXPECT_THAT(Battle().AvatarResultDB, testing::IsEmpty());
  }
}

// Begins a level in the scene "battle_hero" with the chief of the "grown" tribe on the field. The
// scene's name must be set before BeginTask. The enemy's camp gets a million hit points, as
// maximum and as current value, so that it does not fall and end the battle during a test. `chief`
// keeps the first hero, even when another one takes his place in HeroAvatarList.
class HeroOnTheField : public InBattle {
 protected:
  void SetUp() override {
    Enter("grown");
    Common::Instance->SceneBattle = "battle_hero";
    ASSERT_TRUE(Ticket().BeginTask(Shallows));
    AwaitFight();
    Run(2);
    Home(DefendingTeam).SetInitialHP(Home(DefendingTeam).MaxHP = 1e6f);
    chief = Battle().HeroAvatarList[AttackingTeam];
  }

  // The result has a sign: it is positive to the right and negative to the left. A hero who stands
  // still gives exactly 0.
  float WayIn(float seconds) const {
    const float from = chief->CurPos().x;
    Run(seconds);
    return chief->CurPos().x - from;
  }
  // Adds a full MaxNu, so the rage can begin whatever amount the hero had before.
  void Enrage(Avatar& hero) {
    hero.AddNu(hero.MaxNu);
    ASSERT_TRUE(hero.TryChangeRageState(true));
  }

  Ref<Avatar> chief;
};

// The player can let the hero walk with buttons or with a joystick. WayIn(3) plays 3 seconds, and returns how far the
// hero has walked meanwhile.
TEST_F(HeroOnTheField, WalksWithEachKindOfControl) {
  Press("BtnMoveRight");
  EXPECT_GT(WayIn(3), 200);
  Release("BtnMoveRight");
  EXPECT_EQ(WayIn(0.5f), 0);
  Press("Joystick");
  // The joystick rests in the middle, at 0.5. The value 0.2 lies left of it, so the hero walks to
  // the left and WayIn is negative.
  Hand::Find("Joystick")->Get<Slider>()->SetValue(0.2f);
  EXPECT_LT(WayIn(1), -50);
  Release("Joystick");
  Frame();
  EXPECT_EQ(WayIn(0.5f), 0);

  // The button and the joystick above belong to the scene. Templates can also use two other classes for such controls,
  // HeroMovementControl and JoystickH. So adds one of each, and tests them, too.
  const SceneObject* controls = Templates::Declare("Test/Controls", R"(
    <Object>
      <Sprite.Button.HeroMovementControl Name="Pad" SpriteName="Battle/Walk" MoveDir="Right" Position="0,100"/>
      <Sprite.Slider.JoystickH Name="Stick" LocalScrollBar="Stick" SpriteName="Common/BarBack" Value="0.5"/>
    </Object>)");
  SceneObject::Copy(controls, Hand::Find("DynamicRoot"));
  Frame();
  Press("Pad");
  EXPECT_GT(WayIn(1), 50);
  Release("Pad");
  Hand::Find("Stick")->Get<Slider>()->SetValue(0.2f);
  EXPECT_LT(WayIn(1), -50);
  // A click is a press and a release. The release must bring the stick to rest, although its value
  // was set to 0.2 just before.
  Click("Stick");
  EXPECT_EQ(WayIn(0.5f), 0);
}

TEST_F(HeroOnTheField, HitsTheEnemyBeforeHimAndKeepsHisCards) {
  const std::size_t cards = Battle().FighterBtnList().size();
  // Here each fighter has a card from the start. Using one does not put another in its place,
  // unlike in a battle without a steered hero, so the count stays the same after PlayFor.
  EXPECT_EQ(cards, Battle().FighterInstList[AttackingTeam].size());
  Press("BtnMoveRight");
  // Walks until an enemy is less than 60 away from the hero's front edge. The null check comes
  // first, as there may be no enemy yet.
  Await([&] {
    return FirstWarrior(DefendingTeam) && FirstWarrior(DefendingTeam)->FarFromHere(chief->CurEdgeFrontPos()) < 60;
  });
  Release("BtnMoveRight");
  const Ref<Avatar> pirate = FirstWarrior(DefendingTeam);
  Click("AttackButton/UIBtnClick");
  Run(0.5f);
  Snap("Hero");
  EXPECT_LT(pirate->CurHP(), pirate->MaxHP);
  PlayFor(1);
  EXPECT_EQ(Battle().FighterBtnList().size(), cards);
}

TEST_F(HeroOnTheField, HasAnotherSkillAndNoCardsInHisRage) {
  Enrage(*chief);
  Run(3.2f);
  EXPECT_FALSE(IsShown("Card"));
  // With full food, a lack of food cannot be the reason why nothing happens. The icon is pressed
  // through the battle itself, since the hidden card cannot be clicked, and food that is still
  // full shows that no warrior was bought.
  chief->SetCurFood(chief->MaxFood);
  Battle().PressFighterIcon(*Battle().FighterInstList[AttackingTeam].front());
  EXPECT_EQ(chief->CurFood(), chief->MaxFood) << "a hidden card cannot be used";
  EXPECT_TRUE(Hand::Find("SkillButton")->Get<BtnCreateSkill>()->MyData()->RageMode);
  Click("SkillButton/UIBtnClick");
  Run(0.6f);
  Snap("Rage");
}

TEST_F(HeroOnTheField, FlashesWhenHeIsNearlyDeadAndIsReplacedByTheNextHero) {
  Await([] { return FirstWarrior(DefendingTeam) != nullptr; });
  // The record is taken while the enemy is alive. It is used after the chief's death to send a new
  // enemy at once, so that the camera has somebody to show.
  const RecordPtr<AvatarInst> pirates = FirstWarrior(DefendingTeam)->MyInst();
  Enrage(*chief);
  chief->SetCurHP(chief->MaxHP * 0.34f);
  EXPECT_TRUE(chief->CurMeshColor()->IsFlashing());
  // Leaves exactly one hero waiting. He must come into the field, after which the list is empty.
  Battle().WaitHeroInstList[AttackingTeam].resize(1);
  chief->ToDie(nullptr);
  Battle().TryCreateWarriorByResources(pirates, {.Team = DefendingTeam});
  PlayUntil(
      [] {
        return FirstWarrior(DefendingTeam) && WorldManager::Instance->CurBindTarget() == FirstWarrior(DefendingTeam);
      },
      10);
  EXPECT_FALSE(Battle().HeroAvatarList[AttackingTeam]) << "the camera shows the enemy until the next hero comes";
  // A hero in the list is not enough: he must also differ from the dead chief, whom the test still
  // holds.
  PlayUntil([&] { return Battle().HeroAvatarList[AttackingTeam] && Battle().HeroAvatarList[AttackingTeam] != chief; },
            10);
  EXPECT_THAT(Battle().WaitHeroInstList[AttackingTeam], testing::IsEmpty());
  Run(1);
  EXPECT_TRUE(IsShown("Card")) << "the new hero is not in a rage";
}

TEST_F(HeroOnTheField, LosesTheBattleWhenHeGivesUpAndIsTheLastHero) {
  // With nobody waiting, giving up the chief loses the whole battle instead of bringing the next
  // hero.
  Battle().WaitHeroInstList[AttackingTeam].clear();
  Enrage(*chief);
  Frame();
  EXPECT_FALSE(IsShown("Card"));
  Click("UIBtnQuit");
  Click("UIBtnYes");
  EXPECT_TRUE(IsShown("Card")) << "his rage has ended";
  AwaitRewards();
  EXPECT_FALSE(Battle().HasPlayerWon());
}

TEST_F(InBattle, AnArrowKeyThatIsHeldWhenTheBattleEndsIsReleased) {
  Enter("grown");
  Common::Instance->SceneBattle = "battle_hero";
  ASSERT_TRUE(Ticket().BeginTask(Shallows));
  AwaitFight();
  Run(1);
  // Sends the press of the key without a release. The held key counts as one touch, and leaving
  // the battle must remove it, or it would still be held at home.
  Touches::Handle({.What = InputEvent::Kind::Key, .Key = KeyCode::Right});
  EXPECT_EQ(Touches::Count(), 1);
  Leave();
  EXPECT_EQ(Touches::Count(), 0);
}

}  // namespace
