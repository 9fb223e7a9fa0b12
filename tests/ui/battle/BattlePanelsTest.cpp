/*
 * Drives the panels and controls of a battle the way a player would, from the preparation through
 * the fight, the pause and the buying back of a hero to the result and the way home. A test logs
 * in under an account name, starts a level through Ticket(), lets game time pass with Run and
 * Frame, clicks objects by their names, and compares labels, visibility and game state. The
 * account name decides what the tribe owns, so expectations hold for that account only. Steps that
 * depend on a panel or a reply first wait for it, because the game answers some frames later.
 * Messages to `sandbox` make the server give products, hold back its replies or refuse a request.
 */
#include <gmock/gmock.h>

#include "app/openers/HomeOpeners.h"
#include "app/panels/UIManager.h"
#include "battle/UIStarRuleItem.h"
#include "data/LocalDataManager.h"
#include "data/rows/ProductData.h"
#include "data/rows/SkillRows.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/PlayerInst.h"
#include "model/tasks/IslandInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Stage.h"
#include "platform/ui/touch/Touches.h"
#include "platform/ui/touch/WaitsUntilSeen.h"
#include "scene/avatars/outfit/Horse.h"
#include "scene/skills/Bullet.h"
#include "scene/skills/FightSkill.h"
#include "tests/support/Touchscreen.h"
#include "tests/ui/battle/InBattle.h"
#include "ui/battle/controls/BtnCreateSkill.h"
#include "ui/battle/hud/BattleCounters.h"
#include "ui/battle/hud/HeroButtons.h"
#include "ui/battle/hud/UIActRankBoard.h"
#include "ui/battle/hud/UIBtnAutoBattle.h"
#include "ui/battle/prepare/UIBattlePrepare.h"
#include "ui/battle/result/UIBattleResult.h"
#include "ui/common/UIActRankItem.h"
#include "ui/common/cards/UIAvatarItem.h"

namespace {

// Records the colours in which its object is drawn.
class ColorProbe : public Component {
 public:
  // Keeps its default value until the object is first drawn after the probe was added, so a frame
  // has to pass before it is read.
  Paint Look;

 private:
  // Copies the look that the stage has at this object, including what the objects above it have
  // set, and draws nothing itself. Each call overwrites the last value.
  void AddToStage(Stage& stage) override { Look = stage.Look; }
};
COMPONENT(ColorProbe)

class BattlePanels : public InBattle {
 protected:
  static constexpr int FirstLevel = 110101, CaptainsLevel = 110105, Sailor = 2001;

  // Logs in with this account name, begins the first level in this scene, and returns the panel in which the player
  // prepares for the battle.
  UIBattlePrepare& Prepare(const std::string& name, const std::string& scene) {
    // The login comes first because the ticket and the tribe belong to the account. The scene has
    // to be set before BeginTask, or the battle would begin in the scene set earlier.
    Enter(name);
    Common::Instance->SceneBattle = scene;
    Ticket().BeginTask(FirstLevel);
    AwaitShown("UIBattlePrepare");
    Run(0.6f);
    // The reference is valid only while the panel exists. It is gone once the fight has started.
    return *UIManager::Find<UIBattlePrepare>();
  }
  // `stars` is a bit mask with one bit for each objective: 0 is a defeat, 1 is a victory with the
  // first star, and 0b101 gives the first and the third star. Returns when the result can be
  // closed.
  void EndWith(int stars) {
    Battle().WaitToGameOver(0, stars);
    AwaitShown("UIBtnContinue");
  }
  template <class Kind>
  static Kind& The(std::string_view name) {
    // Neither the object nor the component is checked, so the name must belong to an object that
    // exists now and carries a Kind. A path such as "OwnBoard/UISliderHp" tells objects of the
    // same name apart.
    return *Hand::Find(name)->Get<Kind>();
  }
};

TEST_F(BattlePanels, ThePreparationIgnoresTheBackKeyAndStartsTheFightWhenItsCountdownEnds) {
  UIBattlePrepare& panel = Prepare("young", "battle");
  Snap("PrepareYoung");
  EXPECT_FALSE(IsShown("UIScrollViewBoss"));
  // Neither the back key nor a click beside the panel may close it. Otherwise the checks below
  // would find no countdown to read.
  Back();
  UIManager::WorldClicked(nullptr);
  panel.ChangePause(true);
  const std::string left = Read("UILabelTime");
  // Twenty seconds are longer than the whole countdown, which ends within 11 seconds once it is
  // resumed below. If the pause did not hold, the fight would have begun by now.
  Run(20);
  EXPECT_EQ(Read("UILabelTime"), left);
  EXPECT_FALSE(IsShown("UIBtnStart"));
  panel.ChangePause(false);
  // The two waits enclose the end of the countdown: after 8 seconds the fight has not begun, after
  // 11 it has.
  Run(8);
  EXPECT_FALSE(Battle().IsFighting());
  Run(3);
  EXPECT_TRUE(Battle().IsFighting());
  EXPECT_FALSE(IsShown("UIBattlePrepare"));
}

TEST_F(BattlePanels, TheCountdownBeginsWhenThePlayerHasStoppedTapping) {
  const Touchscreen screen{{768, 384}};
  const auto tap = [] {
    Touchscreen::Tap({3, 3});
    Run(0.3f);
  };
  Enter("young");
  Ticket().BeginTask(FirstLevel);
  // Taps at each check, so there is no gap in the tapping between the start of the level and the
  // appearance of the panel.
  Await([&tap] { return tap(), IsShown("UIBattlePrepare"); });
  const std::string left = Read("UILabelTime");
  // Ten taps with 0.3 seconds after each take 3 seconds, in which the label must not change. The
  // same 3 seconds without a tap must change it.
  for (int i = 0; i < 10; ++i) tap();
  EXPECT_EQ(Read("UILabelTime"), left);
  Run(3);
  EXPECT_NE(Read("UILabelTime"), left);
}

// The player swipes through the list of bosses, pays for the power of a tired boss, and chooses another horse. Each
// horse has a skill of its own.
TEST_F(BattlePanels, ThePreparationChoosesABossRestoresHisPowerAndChangesTheHorse) {
  UIBattlePrepare& panel = Prepare("grown", "battle_hero");
  // Without the pause, the countdown would start the fight while the test is still swiping and
  // waiting for replies.
  panel.ChangePause(true);
  Snap("Prepare");
  EXPECT_TRUE(IsShown("UIBtnNext")) << "no boss is chosen, and the list has a further one";
  // The items point to the tribe's own records, so `tired` shows the restored power later without
  // being fetched again.
  const AvatarInst& rested = *panel.BossItemList()[0]->MyInst;
  const AvatarInst& tired = *panel.BossItemList()[1]->MyInst;
  // The list starts at an empty item, which stands for no boss. Dragging it to the left brings the
  // first boss to the middle.
  Drag("EmptyItem", {-120, 0});
  Run(1);
  EXPECT_EQ(Read("UILabelCurBoss"), rested.MyData()->Name);
  EXPECT_FALSE(IsShown("UIBtnPrev") || IsShown("UIBtnAddPower"));
  ClickSoon("UIBtnNext");
  Run(1);
  Snap("PrepareBoss");
  EXPECT_FALSE(IsShown("UIBtnNext"));
  // The hidden button says that this is the last boss who can be chosen. The drag tries to pull
  // the list further by hand, and it has to come back to him.
  Drag(FormatText("Boss{0}", tired.ProtoID), {-130, 0});
  Run(1);
  EXPECT_EQ(Read("UILabelCurBoss"), tired.MyData()->Name) << "bosses that the tribe does not have cannot be chosen";

  // The expected balance is worked out before the click, while the diamonds are still unspent.
  const int diamonds = Tribe().Diamond - tired.GetPowerRecoverResources()->Count;
  Click("UIBtnAddPower");
  AwaitReplies();
  EXPECT_EQ(tired.Power, tired.MaxPower());
  EXPECT_EQ(Tribe().Diamond, diamonds);
  EXPECT_FALSE(IsShown("UIBtnAddPower"));

  // The same avatar stays on the field when the horse changes, so this reference can be used
  // before and after the click.
  const Avatar& chief = *Battle().HeroAvatarList[AttackingTeam];
  const auto skill_of = [](int horse) { return DataBank().GetSkillData(DataBank().HorseDB.Find(horse)->SkillID); };
  // Tells whether the skill of this horse has exactly one button. It also checks that the chief
  // carries the skill's buff exactly when the button is there, so that buttons and buffs cannot
  // drift apart unnoticed.
  const auto helps = [&](int horse) {
    const bool is_shown = std::ranges::count(Battle().SkillIDsOfButtons(), skill_of(horse)->ID) == 1;
    EXPECT_EQ(is_shown, !!chief.FindBuff(skill_of(horse)->Buff1));
    return is_shown;
  };
  // The chief starts on the first horse of the list, as the next check confirms. The second one is
  // therefore a real change.
  const int first = Tribe().HorseIDs.at(0), horse = Tribe().HorseIDs.at(1);
  EXPECT_TRUE(helps(first) && !helps(horse));
  Click(FormatText("Horse{0}/UIBtnIcon", horse));
  EXPECT_EQ(chief.CurHorse()->HorseID, horse);
  EXPECT_TRUE(helps(horse) && !helps(first));
  EXPECT_EQ(Read("HorseSkill"), skill_of(horse)->Name);

  panel.ChangePause(false);
  // Giving up during the preparation still leads to a result, and it counts as a battle that was
  // not won.
  Click("UIBattlePrepare/UIBtnQuit");
  AwaitShown("UIBtnContinue");
  EXPECT_FALSE(Battle().HasPlayerWon());
}

TEST_F(BattlePanels, TheBoardsShowHomesAndBossesAndTheBarsShowTheDistances) {
  FightTask("grown", CaptainsLevel);
  // The bar has to follow at once, since no frame passes before it is read. A quarter of the hit
  // points gives 0.25. The camp is healed afterwards so that the fight below is not lost early.
  Home(AttackingTeam).SetCurHP(Home(AttackingTeam).MaxHP / 4);
  EXPECT_FLOAT_EQ(The<ProgressBar>("OwnBoard/UISliderHp").Value(), 0.25f);
  Home(AttackingTeam).SetCurHP(Home(AttackingTeam).MaxHP);
  Run(8);
  PlayFor(5);
  const float own = The<Sprite>("UISpriteFriendBar").Fill(), enemy = The<Sprite>("UISpriteMonsterBar").Fill();
  EXPECT_GT(own, 0);
  // Both bars are shares of the same distance, so together they can fill it at most once. The
  // 0.001 allows for rounding.
  EXPECT_LE(own + enemy, 1.001f);

  // Read before the boss arrives, because he takes over this board. The name has to return when he
  // is gone.
  const std::string home = Read("EnemyBoard/UILabelName");
  Avatar& boss = *Battle().CreateWarrior(Battle().BattleRecord(100901, 3)->ID,
                                         {.Team = DefendingTeam, .Position = {1200, 0, 2}, .IsBoss = true});
  Run(0.5f);
  Snap("BossArrives");
  EXPECT_TRUE(IsShown("UIspriteBorn"));
  EXPECT_EQ(Read("EnemyBoard/UILabelName"), boss.MyData()->Name);
  // Runs over a copy of the list, so that removing units cannot disturb the loop.
  for (Avatar* unit : Battle().TotalAvatarList[AttackingTeam].Copy()) {
    // Removes the warriors, because the camera would follow the foremost one.
    if (!unit->IsHero()) unit->RemoveAvatar(false);
  }
  // Releases the camera and puts it back to the start. Otherwise it might already look at the
  // boss, and the click could not be shown to move it.
  WorldManager::Instance->StopBindingCamera();
  WorldManager::Instance->UpdateCameraPos({}, true);
  const float camera = WorldManager::Instance->CameraPos().x;
  Click("EnemyBoard/UIBtnIcon");
  Run(0.5f);
  EXPECT_EQ(WorldManager::Instance->CurBindTarget(), &boss);
  EXPECT_GT(WorldManager::Instance->CameraPos().x, camera);
  boss.RemoveAvatar(false);
  Await([] { return IsShown("UISpriteKill"); });
  EXPECT_EQ(Read("EnemyBoard/UILabelName"), home);
}

// The three objectives are to destroy the enemy's camp, to keep more than 60 % of the own camp's hit points, and to win
// in time.
TEST_F(BattlePanels, ObjectivesAreUpdatedDuringTheFightAndTheMetOnesGiveStars) {
  Enter("young");
  // Changes the row of the level in the loaded table. This has to happen before BeginTask, so that
  // the fight starts with the changed objective. The other two objectives stay as the table has
  // them.
  TaskData& level = *DataBank().TaskDB.Find(FirstLevel);
  level.StarRule2 = StarRule::HomeHPMoreThan;
  level.StarValue2 = 60;
  ASSERT_TRUE(Ticket().BeginTask(FirstLevel));
  AwaitFight();
  // A lit star is drawn in its own colours, that is with the default Color(). Any other tint means
  // that the objective is not met at the moment. Lines count from 0.
  const auto is_lit = [](std::size_t line) {
    return Battle().StarRuleItemList().at(line)->Object().FindBelow("UISpriteStar")->Get<Sprite>()->Color() == Color();
  };
  // Hurts the camp in steps of 1 so that it stops just at the wanted share and does not fall far
  // below it. With 1000 hit points, 0.61 ends at about 610, which is still more than 60 %, and
  // 0.59 at about 590, which is not.
  const auto hurt_camp_to = [](float share) {
    while (Home(AttackingTeam).CurHP() > Home(AttackingTeam).MaxHP * share)
      Home(AttackingTeam).TakeDamage(1, 0, nullptr, nullptr, false);
  };
  hurt_camp_to(0.61f);
  Run(1);
  // Keeping the camp healthy and winning in time count as met from the beginning and can be lost.
  // Destroying the enemy's camp is met only at the end.
  EXPECT_TRUE(!is_lit(0) && is_lit(1) && is_lit(2));
  const int seconds = Battle().StarRuleItemList()[2]->CurValue();
  hurt_camp_to(0.59f);
  Run(2);
  Snap("StarLines");
  EXPECT_FALSE(is_lit(1));
  // The third line counts the remaining seconds down. The tolerance of 1 is needed because the
  // value is a whole number and the two readings need not fall at the same point of a second.
  EXPECT_NEAR(Battle().StarRuleItemList()[2]->CurValue(), seconds - 2, 1);

  Home(DefendingTeam).ToDie(nullptr);
  AwaitRewards();
  Leave();
  // Bit 0 stands for the destroyed camp and bit 2 for the time. Bit 1 is missing because the own
  // camp ended at 59 %. The record is read after the return home.
  EXPECT_EQ(Tribe().FindTaskInstByProtoID(FirstLevel)->FinishStars, 0b101);
}

// There is automatic play for the cards, and another one for the hero. Both stay on in later battles. Automatic play
// for the cards ends when the player plays a card himself, and that for the hero when he uses a skill himself.
TEST_F(BattlePanels, AutomaticPlayStaysOnUntilThePlayerUsesACardOrSkillHimself) {
  FightTask("grown", FirstLevel);
  ClickSoon("AutoWarrior/UIBtnBG");
  Click("AutoHero/UIBtnBG");
  EXPECT_TRUE(Battle().AutoBattleWarrior());
  EndWith(0);
  Run(1);
  Snap("Defeat");
  EXPECT_EQ(Read("UILabelTips"), Texts::Get("YouLost"));
  // A defeat lists three tips.
  EXPECT_EQ(Hand::Find("FailTipRoot")->ChildCount(), 3);

  Click("UIBtnReplay");
  AwaitFight();
  // The second fight has a single camp of its own, so none is left over from the first one.
  EXPECT_EQ(Hand::Find("AttHomeRoot")->ChildCount(), 1);
  EXPECT_TRUE(Battle().AutoBattleWarrior());
  // Plays cards by hand for at most 30 seconds. The first card played this way has to end the
  // automatic play, both in the battle and in the stored option, while that of the hero goes on.
  PlayUntil([] { return !Battle().AutoBattleWarrior(); }, 30);
  EXPECT_FALSE(AccountInfo::Option().AutoBattleWarrior());
  EXPECT_TRUE(Battle().AutoBattleHero());

  BtnCreateSkill& skill = The<BtnCreateSkill>("SkillButton");
  UIBtnAutoBattle& toggle = The<UIBtnAutoBattle>("AutoHero");
  toggle.SetAutoBattle(false);  // so that the hero does not cast the skill before the player taps it
  Await([&] { return skill.Enable(); });
  // Automatic play has to be on again at the moment of the tap. Otherwise the check below would
  // hold even if the tap changed nothing.
  toggle.SetAutoBattle(true);
  skill.UIBtnClick->Click();
  EXPECT_FALSE(Battle().AutoBattleHero() || AccountInfo::Option().AutoBattleHero());
}

TEST_F(BattlePanels, AnAutomaticHeroCastsHisSkillWhenItIsReady) {
  FightTask("grown", FirstLevel);
  int casts = 0;
  Listener ear;
  // The event is also sent for actions that are no casts. Adding the bool counts 1 for a cast and
  // 0 for anything else.
  ear.Listen(BtnCreateIcon::OnBtnDoAction, [&](BtnCreateIcon&, bool is_cast) { casts += is_cast; });
  BtnCreateSkill& skill = The<BtnCreateSkill>("SkillButton");
  Await([&] { return skill.Enable(); });
  // The skill is ready, and for a whole second nobody uses it. This shows that the later cast
  // comes from the automatic play.
  Run(1);
  EXPECT_EQ(casts, 0);

  Click("AutoHero/UIBtnBG");
  Await([&] { return skill.IsCooling(); });
  EXPECT_EQ(casts, 1);
  // A cast made by the automatic play must not be taken for one of the player, which would switch
  // it off.
  EXPECT_TRUE(Battle().AutoBattleHero());
}

TEST_F(BattlePanels, TheChiefsSkillHitsTheForemostEnemyAtAnyDistance) {
  constexpr float FarAway = 6000;
  FightTask("grown", FirstLevel);
  BtnCreateSkill& button = The<BtnCreateSkill>("SkillButton");
  Await([&] { return button.Enable(); });
  // Makes sure that there is at least one enemy. All enemies are then moved to the same far place,
  // so it does not matter which of them counts as the foremost.
  Battle().CreateWarrior(Battle().BattleRecord(Sailor, 1)->ID, {.Team = DefendingTeam, .Position = {FarAway, 0, 0}});
  for (Avatar* enemy : Battle().TotalAvatarList[DefendingTeam].Copy()) enemy->SetPosition({FarAway, 0, 0});
  // Stays 0 if the skill creates no bullet, and 0 is far outside the accepted range of 5500 to
  // 6500.
  float place = 0;
  Listener ear;
  ear.Listen(Bullet::OnBulletCreated, [&](const FightSkill& skill, const Bullet& bullet) {
    // Other units create bullets too, so only those of the skill behind this button are recorded.
    if (&skill == button.MySkill()) place = bullet.GetLocalPosition().x;
  });
  button.UIBtnClick->Click();
  Run(2);
  EXPECT_NEAR(place, FarAway, 500);
}

// The player can walk with buttons, arrow keys and a joystick. During the hero's rage, the field is drawn in grey, but
// not the buttons.
TEST_F(BattlePanels, ThePlayerSteersTheHeroAndStartsHisRage) {
  Prepare("grown", "battle_hero");
  AwaitFight();
  // Switches the automatic hero on, so that the next check can show that walking by hand switches
  // it off.
  ClickSoon("AutoHero/UIBtnBG");
  const float x = Battle().HeroAvatarList[AttackingTeam]->CurPos().x;
  Press("BtnMoveRight");
  Run(1);
  Release("BtnMoveRight");
  EXPECT_FALSE(Battle().AutoBattleHero());
  EXPECT_GT(Battle().HeroAvatarList[AttackingTeam]->CurPos().x, x + 50);

  // Sends the left arrow key through the same entry as real input. Kind::Key holds it down until
  // Kind::KeyUp follows.
  const auto key = [](InputEvent::Kind what) { Touches::Handle({.What = what, .Key = KeyCode::Left}); };
  key(InputEvent::Kind::Key);
  Run(1);
  Click("AttackButton/UIBtnClick");
  EXPECT_FALSE(Battle().HeroAvatarList[AttackingTeam]->CurUsingSkillList.empty()) << "he can attack while he walks";
  Run(1);
  key(InputEvent::Kind::KeyUp);
  Run(0.5f);
  // He had walked more than 50 to the right. Two seconds to the left have to bring him back almost
  // to where he began or beyond, although he attacked on the way.
  EXPECT_LT(Battle().HeroAvatarList[AttackingTeam]->CurPos().x, x + 20);
  EXPECT_EQ(Battle().HeroAvatarList[AttackingTeam]->CurMovePressState(), 0);

  std::vector<MoveDirection> told;
  Listener ear;
  ear.Listen(UIHeroTouchCtlSlider::OnHeroCtrlStateChanged, [&](MoveDirection state) { told.push_back(state); });
  Press("Joystick");
  // The middle of the joystick is 0.5. The value 0.4 reports Left, 0.39 reports nothing because
  // the direction is the same, 0.5 reports None, 0.51 reports Right, and letting go reports None.
  // A frame after each value lets the control notice it.
  for (const float value : {0.4f, 0.39f, 0.5f, 0.51f}) {
    The<Slider>("Joystick").SetValue(value);
    Frame();
  }
  Release("Joystick");
  EXPECT_EQ(told, (std::vector<MoveDirection>{MoveDirection::Left, MoveDirection::None, MoveDirection::Right,
                                              MoveDirection::None}));

  Avatar& hero = *Battle().HeroAvatarList[AttackingTeam];
  // Adding the maximum fills the rage whatever the hero has gathered so far.
  hero.AddNu(hero.MaxNu);
  Run(0.5f);
  Snap("RageReady");
  EXPECT_TRUE(IsShown("RageFull"));
  // One probe sits above the units and the other above the buttons. They are added before the rage
  // starts, and the half second after the click lets them record its colours.
  const ColorProbe &field = Hand::Find("AvatarRoot")->Add<ColorProbe>(),
                   &display = Hand::Find("Display")->Add<ColorProbe>();
  Click("BtnRageOn");
  Run(0.5f);
  EXPECT_TRUE(field.Look.Grey);
  EXPECT_FALSE(display.Look.Grey);
  EXPECT_EQ(display.Look.Multiply, Color());
  EXPECT_FALSE(IsShown("BtnRageOn"));
  const std::string left = Read("RageOff/UILabelCountdown");
  // The call toggles: the first one pauses the fight and the second one resumes it.
  Battle().ChangePauseState();
  Run(2);
  EXPECT_EQ(Read("RageOff/UILabelCountdown"), left) << "the fight is paused";
  Battle().ChangePauseState();
  Click("BtnRageOff");
  Run(0.5f);
  EXPECT_FALSE(IsShown("BtnRageOff"));
}

// The buttons have to be above or below the area in which units are drawn, for all common shapes of screens.
TEST_F(BattlePanels, TheButtonsCoverNoFighterOnAnyScreenSize) {
  constexpr float TallestBoss = 345;
  Enter("grown");
  for (const char* scene : {"battle", "battle_hero"}) {
    Common::Instance->SceneBattle = scene;
    ASSERT_TRUE(Ticket().BeginTask(FirstLevel));
    AwaitFight();
    // Only a scene that shows the hero has rage buttons. Filling his rage brings them up, so that
    // their places are measured as well.
    if (Avatar* hero = Battle().ShowHero ? Battle().HeroAvatarList[AttackingTeam].Get() : nullptr)
      hero->AddNu(hero->MaxNu);
    // With a height of 768, these widths give shapes from about 1.3 to 2.33. For example, 1024 is
    // 4:3, 1366 is about 16:9, and 1792 is 2.33.
    for (const int width : {1000, 1024, 1214, 1366, 1792}) {
      Screen::Open({.Width = width, .Height = 768, .OpensWindow = false});
      Run(0.5f);
      // Measured again for each width, because the field may lie elsewhere after the layout has
      // changed.
      const Vec3 ground = GameBehaviour::AvatarRoot()->WorldPosition();
      // The highest point that a unit can cover: the ground, plus the furthest a unit can stand up
      // the field, plus the height of the tallest boss.
      const float top = ground.y + WorldManager::Instance->MaxAvatarY + TallestBoss;
      for (const Button* each : Hand::Find("Display")->AllBelow<Button>()) {
        const Widget* look = each->Target();
        // Hidden buttons cover nothing, and a button without a target has no area to measure.
        if (!each->IsActive() || !look) continue;
        const Rect area = look->Object().WorldPlacement().Around(look->Bounds());
        // Here y is the lower edge and grows upwards. A button passes if it begins at or above the
        // top of the area, or if it ends at or below the ground.
        EXPECT_TRUE(area.y >= top || area.y + area.height <= ground.y) << each->Describe() << " at " << width;
      }
    }
    Battle().DoQuit();
    AwaitShown("UIBtnContinue");
    // The next round starts a new battle, so this one has to be left first.
    Leave();
  }
}

TEST_F(BattlePanels, ThePausePanelStopsTheFightAndCanGiveItUp) {
  FightTask("young", FirstLevel);
  ClickSoon("UIBtnPause");
  Run(0.4f);
  Snap("Pause");
  EXPECT_EQ(Battle().CurBattleStage(), BattleStage::Pause);
  Click("UIBtnSound");
  // The label names what the next click would do. Offering to enable the sound means that it is
  // now off.
  EXPECT_EQ(Read("UILabelSound"), Texts::Get("EnableSound"));
  Click("UIBtnContinue");
  EXPECT_TRUE(Battle().IsFighting());

  Back();
  Run(0.4f);
  Click("UIBtnQuitBattle");
  AwaitShown("FailTip");
  // Takes the power away on the client. The second fight then cannot be paid for, and its button
  // has to disappear while the way home stays open.
  Tribe().Power = 0;
  ClickSoon("UIBtnReplay");
  EXPECT_TRUE(Said(Texts::Get("NoPower")));
  Run(0.5f);
  Snap("WithoutPower");
  EXPECT_FALSE(IsShown("UIBtnReplay"));
  EXPECT_TRUE(IsShown("UIBtnContinue"));
}

TEST_F(BattlePanels, ThePausePanelLeadsToTheLogin) {
  FightTask("young", FirstLevel);
  Click("BtnSpeed");
  Back();
  ClickSoon("UIBtnLogin");
  AwaitShown("UILoginBoardcast");
  // The speed chosen in the fight must not last into the login, where nothing offers to change it
  // back.
  EXPECT_EQ(Engine::TimeScale, 1);
  EXPECT_FALSE(Ticket().CurCombatInst);
}

TEST_F(BattlePanels, ThePausePanelEndsTheGame) {
  FightTask("young", FirstLevel);
  Back();
  ClickSoon("UIBtnExit");
  EXPECT_TRUE(Engine::IsQuitting());
}

TEST_F(BattlePanels, WithoutAConnectionNeitherBossPowerNorHorseChange) {
  UIBattlePrepare& panel = Prepare("grown", "battle");
  const AvatarInst& tired = *panel.BossItemList()[1]->MyInst;
  // Chooses the tired boss, so that the button for adding power applies to him.
  panel.BossItemList()[1]->UIBtnMsgClick->Click();
  // The tuple holds copies, so `before` does not change when the tribe does.
  const auto state = [&] { return std::tuple(Tribe().Diamond, tired.Power, Tribe().MasterAvatarInst()->HorseInstID); };
  const auto before = state();
  NetworkDispatcher::DisconnectGameServer();
  panel.UIBtnAddPower->Click();
  The<Button>(FormatText("Horse{0}/UIBtnIcon", Tribe().HorseIDs.at(1))).Click();
  EXPECT_EQ(state(), before);
  EXPECT_TRUE(CommonNetwork::Instance->IsReconnectingGame());
  // Empties the log of what the lost connection has written, because it is expected here.
  Logged();
}

TEST_F(BattlePanels, AVictoryShowsStarsRewardsAndTheTribesNewGrade) {
  // This account is so close to its next grade that one victory reaches it.
  FightTask("rising", FirstLevel);
  const int grade = Tribe().Grade;
  PlayFor(3);
  Battle().WaitToGameOver(0, 0b101);
  const ProductStacks rewards = AwaitRewards();
  AwaitShown("UIBtnContinue");
  Snap("VictoryEarly");
  Run(3);
  Snap("Victory");
  // The mask 0b101 lights the first star and leaves the second one dark.
  EXPECT_EQ(The<Sprite>("UIBattleResult/StarList0").Color(), Color());
  EXPECT_NE(The<Sprite>("UIBattleResult/StarList1").Color(), Color());
  const auto money = std::ranges::find(rewards, CommonManager::MoneyProductID, &ProductStack::ProtoID);
  // Has to stop the test here, because `money` is dereferenced below.
  ASSERT_NE(money, rewards.end());
  // The money can stand in either line of the list, so both are read. A reward of 120 is shown as
  // "+120".
  EXPECT_THAT((std::array{Read("MoneyList0"), Read("MoneyList1")}),
              testing::Contains(FormatText("+{0}", money->Count)));
  EXPECT_EQ(Tribe().Grade, grade + 1);
  EXPECT_EQ(Read("TribeGradeLabel"), std::to_string(grade + 1));

  Click("UIBtnDetail");
  Run(3);
  Snap("Details");
  EXPECT_EQ(Hand::Find("AvatarResultRoot")->ChildCount(), Battle().AvatarResultDB.size());
  Click("UIBtnContinue");
  // The new grade is announced when the result is closed, not before.
  EXPECT_TRUE(IsShown("UIPopTribeUpgrade"));
  AwaitHome();
  // Going home must not raise the grade a second time.
  EXPECT_EQ(Tribe().Grade, grade + 1);
}

TEST_F(BattlePanels, AWarriorThatTheTribeHasAlreadyIsRewardedAsSouls) {
  constexpr int LevelOfTheRider = 110302, Newcomer = 100401;
  FightTask("grown", LevelOfTheRider);
  // Gives the warrior to the tribe while the fight is running. The wait below is needed because
  // the victory must find him already there.
  sandbox.Tell(FormatText("game give {0} 1", Newcomer));
  Await([] { return Tribe().FindAvatarInstByProtoID(Newcomer) != nullptr; });
  Battle().WaitToGameOver(0, BattleManager::AllStars);
  AwaitShown("UIAvatarRecruit/UIBtnContinue");
  Snap("KnownWarrior");
  EXPECT_TRUE(IsShown("UILabelRecruitTips"));
  Click("UIAvatarRecruit/UIBtnContinue");
  AwaitShown("UIBattleResult/UIBtnContinue");
  Run(2);
  Snap("KnownWarriorResult");
  // The reward is a number of souls instead of a second copy of the warrior.
  EXPECT_EQ(Read("RewardRoot"), "50");
  Click("UIBtnContinue");
  AwaitHome();
  UIManager::ShowUIGetRewardEgg({{Newcomer, 1}}, 63, true);
  AwaitShown("UIAvatarRecruit");
  EXPECT_TRUE(IsShown("UILabelRecruitTips")) << "the warrior has joined by the last battle";
}

TEST_F(BattlePanels, ANewGradeIsShownHoweverTheResultIsClosed) {
  constexpr float LongestLook = 120;
  FightTask("rising", FirstLevel);
  const auto win = [this] {
    Battle().WaitToGameOver(0, 1);
    AwaitShown("UIBtnReplay");
  };
  win();
  // The first way to close the result is a second fight. The new grade comes in between, and
  // closing it must still lead to the fight that was asked for.
  Click("UIBtnReplay");
  EXPECT_TRUE(IsShown("UIPopTribeUpgrade"));
  Click("UIPopTribeUpgrade/BtnClose");
  AwaitFight();

  // The account gained its grade with the first victory. Raising it by hand gives the second one
  // something to announce.
  ++Tribe().Grade;
  win();
  // The second way is to do nothing at all. The result has to go on by itself within this time.
  Run(LongestLook);
  EXPECT_TRUE(IsShown("UIPopTribeUpgrade"));
  AwaitHome();
}

TEST_F(BattlePanels, APlaceThatIsTappedInThePanelOfANewGradeIsShownOnTheSeaMap) {
  constexpr int Experience = 7, ToFriendsHunt = 639;
  Enter("young");
  // Brings the tribe so near to its next grade that the following victory with one star reaches
  // it.
  sandbox.Tell(FormatText("game give {0} {1}", Experience, ToFriendsHunt));
  AwaitReplies();
  ASSERT_TRUE(Ticket().BeginTask(FirstLevel));
  AwaitFight();
  Battle().WaitToGameOver(0, 1);
  ClickSoon("UIBtnReplay");
  AwaitShown("UIPopTribeUpgrade");
  Run(0.5f);
  // Gives the second place in the list a name of its own, so that it can be clicked by name.
  Hand::Find("UIPopTribeUpgrade/TaskRoot")->Child(1)->SetName("FriendsHunt");
  ClickSoon("FriendsHunt");
  AwaitHome();
  Run(2);
  EXPECT_TRUE(TaskBoard().IsOpened());
  // The sea map opens on the tapped place and not on the panel of the level just fought, as it
  // would after an ordinary battle.
  EXPECT_FALSE(IsShown("UIChildTaskBoard"));
}

TEST_F(BattlePanels, ARefusedSecondFightShowsAWarningAndReturnsToThePanelOfTheLevel) {
  FightTask("young", FirstLevel);
  EndWith(1);
  sandbox.Tell("game refuse EVENT_MGS_CREATE_COMBATINST");
  ClickSoon("UIBtnReplay");
  AwaitSaid(Texts::Get("BattleNotStarted"));
  Run(1.5f);
  // The battle is still there 1.5 seconds after the warning. The return home follows without
  // another click.
  EXPECT_EQ(Engine::SceneName(), "battle");
  AwaitHome();
  EXPECT_TRUE(IsShown("UIChildTaskBoard"));
  Logged();  // discards the logged warning about the refused request
}

TEST_F(BattlePanels, TheButtonsOfTheResultIgnoreAPlayerWhoIsStillTapping) {
  FightTask("young", FirstLevel);
  // Does not wait for the buttons as EndWith does, because the tapping has to begin as soon as the
  // panel appears.
  Battle().WaitToGameOver(0, 1);
  AwaitShown("UIBattleResult");
  const Touchscreen screen{{768, 384}};
  for (int tap = 0; tap < 16; ++tap) {
    constexpr Vec2 Anywhere{3, 3};
    // Eight ordinary taps are followed by eight brief ones, 0.3 seconds apart. Both kinds have to
    // keep the buttons waiting.
    tap < 8 ? Touchscreen::Tap(Anywhere) : Touchscreen::TapBriefly(Anywhere);
    Run(0.3f);
  }
  ASSERT_TRUE(IsShown("UIBtnReplay"));
  const SceneObject& button = *Hand::Find("UIBtnReplay");
  EXPECT_TRUE(WaitsUntilSeen::Holds(button));
  // Once the tapping has stopped, the button has to become usable without further help.
  Await([&button] { return Run(0.1f), !WaitsUntilSeen::Holds(button); });
}

TEST_F(BattlePanels, ASecondFightIsOfferedOnlyIfTheLevelCanBeFoughtAgain) {
  constexpr int HardLevel = 110111, TrialStage = 150401;
  // Each row holds the task, the stars of the victory or 0 for a defeat, and whether another fight
  // is offered. The order matters, since each fight changes what the next one finds. A lost stage
  // of the trial can be repeated, a won one cannot.
  const std::tuple<int, int, bool> cases[] = {{TrialStage, 0, true},
                                              {TrialStage, 1, false},
                                              // The second and the third victory of the day. A fourth is not allowed.
                                              {HardLevel, 1, true},
                                              {HardLevel, 1, false}};
  Enter("grown");
  for (const auto& [task, stars, is_offered] : cases) {
    ASSERT_TRUE(Ticket().BeginTask(task));
    AwaitFight();
    EndWith(stars);
    EXPECT_EQ(IsShown("UIBtnReplay"), is_offered) << task << " with " << stars;
    Leave();
  }
}

TEST_F(BattlePanels, ALevelOfTheValleyIsNotFoughtAgainAfterTheValleyWasReset) {
  constexpr int Valley = 1501, TrialStage = 150401;
  FightTask("grown", TrialStage);
  EndWith(0);
  AwaitShown("UIBtnReplay");
  // Ends the time of the valley while the result is open. The button was offered rightly, so the
  // change has to be noticed at the click.
  Tribe().FindTaskInstByProtoID(Valley)->SetRemainTime(0);
  ClickSoon("UIBtnReplay");
  EXPECT_FALSE(IsShown("UIBtnReplay"));
  EXPECT_TRUE(IsShown("UIBtnContinue"));
}

TEST_F(BattlePanels, AtTheHighestGradeExperienceIsGainedWithoutABar) {
  FightTask("young", FirstLevel);
  // Holds the fight still, so that it cannot end and open a result of its own beside the one added
  // below.
  Battle().ChangeBattleStatus(BattleStage::Pause);
  while (Tribe().NextGradeExpData()) ++Tribe().Grade;
  // Read after the grade was raised until no further one exists, so that there is no next amount
  // to fill a bar with.
  const int before = Tribe().Exp;
  const ProductStack exp{DataBank().GetProductsByType(ProductType::TribeExp).front()->ID, 30};
  UIManager::Add<UIBattleResult>(FirstLevel, true, 2, ProductStacks{exp});
  AwaitShown("UIBtnContinue");
  // The panel itself credits the experience, since no victory was reported here.
  EXPECT_EQ(Tribe().Exp, before + 30);
  EXPECT_FALSE(IsShown("UIBattleResult/UISliderExp"));
}

// `cases` lists the type of a battle, its task, the name of a label in the panel of the result, and the text of this
// label.
TEST_F(BattlePanels, EachKindOfVictoryHasItsOwnText) {
  struct Case {
    CombatType Kind;
    int TaskID;
    std::string Label, Text;
  };
  // A label that is not visible is read as "(hidden)". The last two rows are the same but for
  // their texts, because the loop changes the valley before the last one.
  const Case cases[] = {
      {CombatType::Task, 0, "UILabelTips", Texts::Get("NotGetAnyReward")},
      {CombatType::HelpMe, 0, "UILabelTips", Texts::Get("NotGetAnyRewardHelpMe")},
      {CombatType::PK, 0, "UILabelTips", Texts::Get("PKWinTips")},
      {CombatType::Train, 0, "TrainRoot", Texts::Get("ResultTrained")},
      {CombatType::Island, 0, "IsLandResourceRoot", Texts::Get("ResultIslandTribute")},
      {CombatType::ThreeStar, 0, "TextList1", Texts::Get("ResultByTime2")},
      {CombatType::Task, 121101, "TextList1", Texts::Get("ResultByTime2")},
      {CombatType::Task, 150103, "UILabelEliteCurStage", "完成恐怖谷第3关试炼"},
      {CombatType::Task, 150109, "UILabelEliteNext", "(hidden)"},
      // The valley has started again from its first stage during the fight.
      {CombatType::Task, 150109, "UILabelEliteReturns", Texts::Get("EliteBegunAnew")},
      // The player has won all stages, and the valley opens again in five hours.
      {CombatType::Task, 150109, "UILabelEliteReturns", FormatText(Texts::Get("EliteReturns"), "5小时")},
  };
  Enter("grown");
  // One battle serves for all rows. Its type is overwritten for each, and the panel is opened by
  // hand with the task of the row.
  Ticket().BeginTask(150101);
  AwaitFight();
  Battle().ChangeBattleStatus(BattleStage::Pause);
  // The result of a battle for an island needs an island to speak of.
  Ticket().MyIslandInst = Tribe().IslandInstList().at(0);
  int number = 0;
  for (const Case& each : cases) {
    Ticket().CurCombatInst->CombatTypeValue = each.Kind;
    // Compares addresses to recognise the last row, which alone needs a valley without stages left
    // to win.
    if (&each == &cases[std::size(cases) - 1]) {
      TaskInst& valley = *Tribe().FindTaskInstByProtoID(1501);
      valley.SetEnermyID(0, false);
      // This is 18002 seconds. The 2 seconds more than five hours keep the text at five hours if a
      // moment passes before it is made.
      valley.SetRemainTime(5 * 3600 + 2);
    }
    UIBattleResult& result = *UIManager::Add<UIBattleResult>(each.TaskID, true, 2, ProductStacks());
    Run(3);
    Snap(FormatText("Kind{0}", number++));
    EXPECT_EQ(Read(each.Label), each.Text);
    // Removes the panel before the next one opens, so that a label is not looked up in the old
    // one.
    result.Object().Destroy();
  }
}

// A chief who falls in the fight against the world boss can return at once for diamonds.
TEST_F(BattlePanels, BeforeTheWorldBossTheChiefIsBoughtBackAndTheResultRanksHim) {
  Enter("grown");
  const RecordPtr<ActivityInst> activity = JoinTheWorldBoss();
  Avatar& chief = *Battle().HeroAvatarList[AttackingTeam];
  chief.SetCurHP(chief.MaxHP = 1e9f);  // the chief must only die when the player gives him up
  sandbox.Tell("game boss 5000");
  AwaitShown("RankBoard/UIActRankItem");

  // Other heroes are waiting, yet the chief himself has to return. This makes the check after the
  // respawn meaningful.
  EXPECT_FALSE(Battle().WaitHeroInstList[AttackingTeam].empty());
  const int hero = chief.InstID;
  Click("UIBtnQuit");
  EXPECT_EQ(Read("LableTips"), Texts::Get("RespawnWait"));
  // Holds back the server's replies until "game go-on", so that the request sent next is answered
  // after the chief was given up.
  sandbox.Tell("game stall");
  // The reply to this request still says that the chief is alive.
  ActivityMessages::SubmitGetActivityInst(activity->ID);
  Click("UIBtnYes");
  // No reply can have arrived yet, so the client has marked the player as dead itself. The late
  // reply must not undo this.
  Await([&] { return !activity->GetPlayerInstByTribeInstID(Tribe().ID)->IsLive; });
  sandbox.Tell("game go-on");
  AwaitShown("UIWorldBossSpawn");
  AwaitReplies();  // the death may have been reported twice; a late second reply would kill the returned chief
  Run(0.5f);
  Snap("Respawn");
  // The price is read from the panel and turned into the balance that is expected after paying.
  const int diamonds = Tribe().Diamond - std::stoi(Read("UIWorldBossSpawn/UILabelDiamonds"));
  Click("BtnSkip");
  Await([] { return !IsShown("UIWorldBossSpawn"); });
  EXPECT_EQ(Tribe().Diamond, diamonds);
  // Fetched anew, because the chief who returns is another object than the one who fell.
  Avatar& returned = *Battle().HeroAvatarList[AttackingTeam];
  returned.SetCurHP(returned.MaxHP = 1e9f);  // protects the chief from the warriors of the boss until the next check
  Run(8);
  EXPECT_EQ(Battle().HeroAvatarList[AttackingTeam]->InstID, hero) << "the others wait";

  sandbox.Tell("game boss 100000000");
  AwaitShown("UIBtnContinue");
  Snap("ResultWorldBoss");
  EXPECT_EQ(Read("UILabelWorldBossTips"), Texts::Get("WorldActResultWin"));
  EXPECT_EQ(Read("UILabelTips"), "火山之子给了它最后一击！");
  EXPECT_EQ(Read("MyRankItem/UILabelName"), Tribe().Name);
  EXPECT_EQ(Read("MyRankItem/UILabelRank"), "-") << "he has done no damage";

  // Turns the same activity into a hunt, so that its lost result can be shown without playing one.
  activity->Type = ActivityType::BossTask;
  UIManager::Add<UIBattleResult>(0, false, 0, ProductStacks());
  Run(3);
  Snap("ResultHunt");
  EXPECT_TRUE(IsShown("UILabelBossTaskLose"));
  EXPECT_FALSE(IsShown("UILabelBossTaskWin") || IsShown("FailTip"));
}

// The game asks whether to buy back the last hero. Taps that the player meant for the fight must not answer that
// question.
TEST_F(BattlePanels, TheLastHeroCanBeBoughtBackOnceAndTheBattleIsPausedMeanwhile) {
  constexpr int FirstTrial = 150101, Captain = 2003;
  const Touchscreen screen{{1536, 768}};
  FightTask("grown", FirstTrial);
  // Sends the waiting heroes away first, so that the one who falls is the last. Otherwise the next
  // would step in and no question would be asked.
  const auto fall = [] {
    Battle().WaitHeroInstList[AttackingTeam].clear();
    Battle().HeroAvatarList[AttackingTeam]->ToDie(nullptr);
  };
  Run(1);
  // Kept from before the fall, so that the taps go to where the buttons were during the fight.
  const Vec2 axe = Touchscreen::PlaceOf("AttackButton"), card = Touchscreen::PlaceOf("Card");
  fall();
  Await([axe] { return Touchscreen::Tap(axe), IsShown("UIHeroRespawn"); });
  EXPECT_FALSE(Battle().IsFighting());
  // The game now asks whether to buy the hero back. The player still taps the attack button and a card, as in the
  // fight, and each time also the button "give up" of that question.
  for (int tap = 0; tap < 8; ++tap) {
    // The taps follow each other every 0.08 seconds for nearly two seconds in all. The button
    // "give up" is looked up each time because it belongs to the new panel.
    for (const Vec2 place : {axe, card, Touchscreen::PlaceOf("UIBtnGiveUp")}) {
      Touchscreen::Tap(place);
      Run(0.08f);
    }
  }
  Run(1.5f);
  Touchscreen::Tap(axe);
  Touchscreen::Key(SDL_KEYDOWN, SDLK_ESCAPE);
  Run(0.5f);
  ASSERT_TRUE(IsShown("UIHeroRespawn")) << "nothing else than its own button closes the panel";
  const Avatar& boss = *Battle().CreateWarrior(Battle().BattleRecord(Captain, 1)->ID,
                                               {.Team = DefendingTeam, .Position = {300, 0, 2}, .IsBoss = true});
  // Announces the skill of a boss while the game still asks whether to buy the hero back.
  Common::ShowPopFullScreenTips(*boss.CurSkillList().front());
  Run(0.5f);
  // The announcement is drawn first and therefore lies beneath the question.
  EXPECT_LT(The<Panel>("UIPopFullScreenTipsRight").DrawOrder(), The<Panel>("UIHeroRespawn").DrawOrder());
  Snap("HeroRespawn");
  const int diamonds = Tribe().Diamond;
  // Without a reply, the first request stays open. This shows what the buttons do in the meantime.
  sandbox.Tell("game stall");
  Click("UIBtnRespawn");
  Frame();
  // Hand::Click returns an empty text when the click succeeds, so anything else means that the
  // button refused it.
  for (const char* button : {"UIBtnRespawn", "UIBtnGiveUp"})
    EXPECT_NE(Hand::Click(button), "") << "the respawn is paid for";
  Run(9);
  Click("UIBtnRespawn");  // after some seconds without an answer, the buttons can be used again
  sandbox.Tell("game go-on");
  Await([] { return Battle().IsFighting() && Battle().HeroAvatarList[AttackingTeam]; });
  // The hero was asked for twice but is paid for once.
  EXPECT_EQ(Tribe().Diamond, diamonds - CombatInst::GetHeroRespawnResource().Count);

  Run(1);
  // The waiting heroes are sent away again. This time nothing is offered, and the battle is lost.
  fall();
  AwaitShown("UIBtnContinue");
  EXPECT_FALSE(Battle().HasPlayerWon());
}

// The player taps the attack button all the time. The first tap on the lit skill button still has to cast the skill.
TEST_F(BattlePanels, ASkillIsCastAtTheFirstTapAlsoWhileThePlayerTapsTheAttackButton) {
  constexpr int FirstTrial = 150101;
  const Touchscreen screen{{1536, 768}};
  FightTask("grown", FirstTrial);
  int casts = 0;
  Listener ear;
  // Counts the bullets of this hero's external skill. His ordinary attacks, which go on all the
  // time, and the skills of others are left out.
  ear.Listen(Bullet::OnBulletCreated, [&casts](const FightSkill& skill, Bullet&) {
    casts += skill.OwnerAvatar == Battle().HeroAvatarList[AttackingTeam].Get() &&
             skill.MyData->MyType() == SkillType::External;
  });
  // Taps the attack button once in each frame until the time is over. With frames of 0.25 seconds,
  // 1.5 seconds hold six taps.
  const auto strike_for = [](float seconds, float frame) {
    for (const double end = Engine::Time() + seconds; Engine::Time() < end; Frame(frame)) {
      Touchscreen::Tap("AttackButton");
    }
  };
  const auto try_it = [&](float moment, float frame) {
    // The button may be absent for a while, so a missing one counts as not lit.
    const auto is_lit = [] {
      const SceneObject* button = Hand::Find("SkillButton");
      return button && button->Get<BtnCreateSkill>()->Enable();
    };
    Battle().HeroAvatarList[AttackingTeam]->SetCurMP(Battle().HeroAvatarList[AttackingTeam]->MaxMP);
    // Waits at most 60 seconds for the skill, without tapping. If it never lights up, the
    // assertion below fails instead of the test hanging.
    for (const double end = Engine::Time() + 60; !is_lit() && Engine::Time() < end;) Frame(0.1f);
    strike_for(moment, frame);
    ASSERT_TRUE(is_lit());
    Touchscreen::Tap("SkillButton");
    strike_for(1.5f, frame);
    // Reads the number of casts and sets it back to 0 for the next attempt. Two casts would be as
    // wrong as none.
    EXPECT_EQ(std::exchange(casts, 0), 1) << "after " << moment << " s, with frames of " << frame << " s";
  };
  // The two moments place the tap at different points of the running attack. The attempt after
  // them repeats it with only four frames a second.
  for (const float moment : {0.1f, 0.4f}) try_it(moment, 0.02f);
  try_it(0.3f, 0.25f);
  // The waiting heroes are kept here, so another one steps in without a question. His skill has to
  // answer to the first tap as well.
  Battle().HeroAvatarList[AttackingTeam]->ToDie(nullptr);
  Await([] { return Battle().HeroAvatarList[AttackingTeam]; });
  try_it(0.3f, 0.02f);
}

// A captain and ten sailors have killed the hero. When he returns, he stuns them, so that they do not kill him again at
// once.
TEST_F(BattlePanels, AHeroWhoWasBoughtBackDrivesOffTheEnemiesAroundHim) {
  constexpr int FirstTrial = 150101, Sailor = 2001, Captain = 2003;
  FightTask("grown", FirstTrial);
  Run(1);
  Battle().WaitHeroInstList[AttackingTeam].clear();
  const float x = Battle().HeroAvatarList[AttackingTeam]->CurPos().x;
  for (int i = 0; i < 10; ++i) {
    // Places the sailors from the hero's own position up to 180 in front of him.
    const float place = x + 20 * static_cast<float>(i);
    Battle().CreateWarrior(Battle().BattleRecord(Sailor, 12)->ID, {.Team = DefendingTeam, .Position = {place, 0, 2}});
  }
  // A Ref becomes empty when the avatar is gone, so it can be tested after the respawn. A plain
  // reference could not.
  const Ref<Avatar> captain = Battle().CreateWarrior(
      Battle().BattleRecord(Captain, 12)->ID, {.Team = DefendingTeam, .Position = {x + 50, 0, 2}, .IsBoss = true});
  Await([] { return !Battle().HeroAvatarList[AttackingTeam]; });
  ClickSoon("UIBtnRespawn");
  Await([] { return Battle().IsFighting() && Battle().HeroAvatarList[AttackingTeam]; });
  Run(0.7f);
  Snap("BroughtBack");
  ASSERT_TRUE(captain);
  // Five times his hit points would kill the hero if he were not protected for a while after his
  // return. The last check finds him alive.
  Battle().HeroAvatarList[AttackingTeam]->TakeDamage(5 * Battle().HeroAvatarList[AttackingTeam]->MaxHP, 0,
                                                     captain.Get(), nullptr, false);
  EXPECT_FALSE(captain->CanExcuteActionState()) << "the returned hero has stunned him";
  Run(6);
  Snap("BroughtBackLater");
  EXPECT_TRUE(Battle().HeroAvatarList[AttackingTeam]);
}

TEST_F(BattlePanels, AHeroWhoWasBoughtBackIsFollowedAndProtectedAtNormalSpeed) {
  constexpr int FirstTrial = 150101;
  FightTask("grown", FirstTrial);
  // Two clicks lead from X1 to X4, the speed that has to come back at the end.
  Click("BtnSpeed");
  Click("BtnSpeed");
  const float ahead = Battle().HeroAvatarList[AttackingTeam]->CurPos().x + 600;
  // This warrior stands 600 in front of the hero and has an enemy further ahead. The camera would
  // follow him as the foremost unit if the returned hero did not take precedence.
  Battle().CreateWarrior(Battle().FighterInstList[AttackingTeam].at(0)->ID, {.Position = {ahead, 0, 2}});
  Battle().CreateWarrior(Battle().BattleRecord(Sailor, 1)->ID,
                         {.Team = DefendingTeam, .Position = {ahead + 900, 0, 2}});
  Run(0.2f);
  Battle().WaitHeroInstList[AttackingTeam].clear();
  Battle().HeroAvatarList[AttackingTeam]->ToDie(nullptr);
  ClickSoon("UIBtnRespawn");
  Await([] { return Battle().IsFighting() && Battle().HeroAvatarList[AttackingTeam]; });
  Run(0.7f);
  Snap("BroughtBackInAFastFight");
  EXPECT_EQ(WorldManager::Instance->CurBindTarget(), Battle().HeroAvatarList[AttackingTeam].Get());
  EXPECT_EQ(Read("SpeedLabel"), "X1");
  // Normal speed still holds 6.7 seconds after the return and has ended after 9.7, when the chosen
  // speed is back.
  Run(6);
  EXPECT_EQ(Engine::TimeScale, 1);
  Run(3);
  EXPECT_EQ(Read("SpeedLabel"), "X4");
}

TEST_F(BattlePanels, AChosenBossCanBeSentOnceAndLosesPower) {
  Enter("grown");
  // The player can send the boss in both kinds of battles: in FirstLevel, where the tribe has a camp, and in level
  // 150101, where the chief fights on the field.
  for (const int task : {FirstLevel, 150101}) {
    Ticket().BeginTask(task);
    AwaitShown("UIBattlePrepare");
    Run(0.6f);
    // The record belongs to the tribe and outlives the panel, so it can be compared after the
    // fight and at home.
    const AvatarInst& boss = *UIManager::Find<UIBattlePrepare>()->BossItemList()[0]->MyInst;
    UIManager::Find<UIBattlePrepare>()->BossItemList()[0]->UIBtnMsgClick->Click();
    ClickSoon("UIBattlePrepare/UIBtnStart");
    Run(1);
    Snap(FormatText("BossCard{0}", task));
    const int power = boss.Power;
    Click("BossCard/UIBtnClick");
    Run(1);
    EXPECT_FALSE(IsShown("BossCard"));
    // The client takes the power off at once. The check after leaving repeats this with what the
    // server says.
    EXPECT_LT(boss.Power, power);
    EXPECT_TRUE(
        Battle().TotalAvatarList[AttackingTeam].First([&](const Avatar& unit) { return unit.InstID == boss.ID; }));
    Leave();
    EXPECT_LT(boss.Power, power) << "the server has confirmed it";
  }
}

TEST_F(BattlePanels, ABossWhoIsCalledAfterTheDecisionLosesNoPower) {
  FightTask("grown", FirstLevel);
  AvatarInst& boss = *Tribe().RecruitedAvatars(AvatarType::Boss).front();
  // Puts the boss's card into the running fight without the preparation panel.
  Battle().TakeAlong(boss);
  Run(1);
  const int power = boss.Power;
  // With 1 instead of 0 the outcome is settled while the card can still be clicked.
  Battle().WaitToGameOver(1, 0);
  Click("BossCard/UIBtnClick");
  Run(0.5f);
  EXPECT_EQ(boss.Power, power);
}

TEST_F(BattlePanels, TheCountersRollToTheTribesNewMoney) {
  Enter("young");
  Open<UIBattleInfo>("UI/Battle/Gains");
  const auto change = [](int nums, bool is_add) { TribeInfo::OnTribeMoneyChange(Tribe().ID, nums, is_add); };
  change(10, true);
  // Four frames of 0.125 seconds are half a second, and the counter shows 5 of 10. A roll
  // therefore takes one second.
  for (int i = 0; i < 4; ++i) Frame(0.125f);
  EXPECT_EQ(Read("Gains/UILabelMoney"), "5");
  change(20, true);
  change(7, false);
  for (int i = 0; i < 4; ++i) Frame(0.125f);
  // The new roll starts at 10, the goal of the last one, and not at the 5 that was shown. Halfway
  // from 10 to 30 is 20; from 5 it would be 17. The loss of 7 is left out, so the end is 30 and
  // not 23.
  EXPECT_EQ(Read("Gains/UILabelMoney"), "20");
  Run(1);
  EXPECT_EQ(Read("Gains/UILabelMoney"), "30");
  EXPECT_FALSE(IsShown("Gains/UILabelWoods"));
}

TEST_F(Play, TheRankingDuringTheBattleKeepsTheBestPlayersInOrder) {
  // This test needs neither a login nor a battle, so it loads the tables itself.
  Common::LoadTablesIfNeeded();
  UIActRankBoard& board = Open<UIActRankBoard>();
  for (int i = 1; i <= 10; ++i) board.AddRankDatas(0, std::to_string(i), i * 10);
  board.AddRankDatas(0, "late", 5);
  // "late" is too low for the board at first and then moves up between the others. "2" rises from
  // near the bottom to the top. Each name appears once, and six lines remain of eleven players.
  board.AddRankDatas(0, "late", 80);
  board.AddRankDatas(0, "2", 100);
  std::string names;
  for (const UIActRankItem* line : board.Object().AllBelow<UIActRankItem>()) names += line->ActName + " ";
  EXPECT_EQ(names, "2 10 9 late 8 7 ");
}

}  // namespace
