/*
 * Puts avatars on a field and checks how they are created, change state, walk, wear horses, armour
 * and tools, and speak. A test places a figure with Standing or Put, the latter from a record that
 * it can change first, then gives orders and lets game time pass with Run, RunUntil or Frame.
 * Results are read from the figure's state, animations and scene objects, or from the widgets of
 * the speech bubble. Some expectations follow an order without a frame between them, so there the
 * effect has to be immediate.
 */
#include "data/LocalDataManager.h"
#include "scene/avatars/AvatarTalk.h"
#include "scene/avatars/outfit/Equip.h"
#include "scene/avatars/outfit/Horse.h"
#include "tests/scene/OnField.h"

using AvatarTest = OnField;

TEST_F(AvatarTest, EveryRowHasAFigureWithAllAnimationsAndPoints) {
  Battle().ChangeBattleStatus(BattleStage::None);
  for (const auto& [id, row] : DataBank().AvatarDB) {
    SCOPED_TRACE(row.PrefabName);
    Avatar& figure = Put(Record(id), {.ForDisp = true});
    EXPECT_GT(figure.BodyRect.x, 0);
    EXPECT_TRUE(figure.IsAnimationPlaying("Idle"));
    // Rows without a first skill only need a body width and the idle animation; the fighting
    // clips, the shoot point and the normal skill are asked of the others.
    if (row.SkillID1 == 0) continue;
    for (const char* clip : {"Walk", "Attack", "Hard", "Die", "Cheer"}) EXPECT_TRUE(figure.HasAnimationClip(clip));
    EXPECT_FALSE(figure.IsAnimClipLooping("Die"));
    EXPECT_TRUE(figure.ShootPoint);
    // A hero passes without a normal skill, but any other figure with a first skill must have one.
    EXPECT_TRUE(figure.CurNormalSkill() || figure.IsHero());
  }
}

TEST_F(AvatarTest, AMissingRecordOrRowCreatesNoAvatar) {
  EXPECT_FALSE(AvatarManager::CreateAvatar(12345, {}));
  AvatarInst& stranger = Record(Spearman);
  // The record itself exists here, but its ProtoID leads to no row, so creation gets one step
  // further than with the unknown id 12345 and logs the failure.
  stranger.ProtoID = 7;
  EXPECT_FALSE(AvatarManager::CreateAvatar(stranger.ID, {}));
  EXPECT_TRUE(Logged().back().starts_with("AvatarDB NOT Contains : 7, TotalCount = "));
}

// --- states ---

TEST_F(AvatarTest, RevertingAnActionEndsInWalkingOrStanding) {
  ActionStateMachine& action = Standing(Spearman, 0, 0).CurActStateMachine;
  // Each pair holds the state before the attack and the state expected after reverting. Walking is
  // resumed, but an automatic attack is not: the avatar then stands idle.
  for (const auto& [before, after] : {std::pair{&WalkState, &WalkState}, {&AutoAttackState, &IdleState}}) {
    action.ChangeState(*before);
    action.ChangeState(ManualAttackState);
    // Entering the same state twice must not make the attack its own predecessor, or reverting
    // would end in the attack again.
    action.ChangeState(ManualAttackState);
    action.RevertToPrevState();
    EXPECT_EQ(action.CurState(), after);
  }
}

TEST_F(AvatarTest, RevertingNeverLeadsToOutOfControlAndDeathIsFinal) {
  Avatar& avatar = Standing(Spearman, 0, 0);
  LiveStateMachine& live = avatar.CurLiveStateMachine;
  // Hidden is entered from out of control, so a plain return to the previous state would bring
  // back the loss of control. Reverting has to end in the normal state and switch the renderer on
  // again.
  live.ChangeState(OutofControlState);
  live.ChangeState(HiddenState);
  EXPECT_FALSE(avatar.FindPointByName("Body")->Get<Renderer>()->IsOn());
  live.RevertToPrevState();
  EXPECT_EQ(avatar.CurLiveState(), Avatar::AvatarLiveState::NormalState);
  EXPECT_TRUE(avatar.FindPointByName("Body")->Get<Renderer>()->IsOn());

  live.ChangeState(DeadState);
  // Neither a direct change nor a revert may leave death. Other animations are refused as well:
  // PlayAnimation returns 0 and "Die" stays.
  live.ChangeState(NormalState);
  live.RevertToPrevState();
  EXPECT_TRUE(avatar.IsDead());
  EXPECT_EQ(avatar.PlayAnimation("Hard"), 0);
  EXPECT_TRUE(avatar.IsAnimationPlaying("Die"));
}

TEST_F(AvatarTest, AStunStillHoldsAfterItHasInterruptedAnAttack) {
  Avatar& avatar = Standing(Spearman, 0, 0);
  ASSERT_TRUE(avatar.CastNormalSkill());
  EXPECT_TRUE(avatar.CurActStateMachine.IsIn(ManualAttackState));
  avatar.AppendOutOfControl();
  // Changing to this state ends the attack and empties the list of skills in use. The loss of
  // control added before must survive that change, and last until it is released.
  avatar.CurActStateMachine.ChangeState(HardState);
  EXPECT_TRUE(avatar.CurUsingSkillList.empty());
  EXPECT_TRUE(avatar.CurActStateMachine.IsIn(HardState));
  EXPECT_FALSE(avatar.CanExcuteActionState());
  avatar.ReleaseOutOfControl();
  EXPECT_TRUE(avatar.CanExcuteActionState());
}

// --- walking ---

TEST_F(AvatarTest, AnAvatarWalksAlongItsPathAndTurns) {
  Avatar& avatar = Standing(Spearman, 0, 0);
  const float lane = avatar.DefaultY;
  int stops = 0;
  Listen(avatar.OnAvatarStopMove, [&] { ++stops; });
  avatar.MoveToPos({0, lane, 0});  // is reached at once, because the avatar is already there
  avatar.MoveToPos({110, lane, 0});
  avatar.MoveToPos({-55, lane, 0});
  // The avatar covers about 55 in 0.7 seconds, so it reaches 110 after about 1.4. One second
  // later, at 1.7, it must already be on its way back to the left.
  Run(0.7f);
  EXPECT_NEAR(avatar.CurPos().x, 55, 10);
  EXPECT_TRUE(avatar.IsAnimationPlaying("Walk"));
  Run(1);
  EXPECT_TRUE(avatar.CurFaceToLeft);
  ASSERT_TRUE(RunUntil([&] { return stops > 0; }));
  // This also shows that the earlier points of the path reported no stop: otherwise the wait would
  // have ended before -55. The depth z follows from the lane, so a lane of 12 gives (12 - 10) * 10
  // = 20.
  EXPECT_EQ(avatar.CurPos(), (Vec3{-55, lane, (lane - 10) * 10}));
  EXPECT_TRUE(avatar.IsAnimationPlaying("Idle"));
}

TEST_F(AvatarTest, AnAvatarThatWalksOffTheStripIsRemoved) {
  const Ref<Avatar> avatar = Standing(Spearman, 0, 1650);
  avatar->MoveForward();
  // The reference becomes false when the avatar is destroyed, which must happen within one second.
  EXPECT_TRUE(RunUntil([&] { return !avatar; }, 1));
}

TEST_F(AvatarTest, AHeroWalksWhileAKeyIsHeldAndStopsAtAnEnemy) {
  Avatar& hero = Standing(Chief, 0, 0);
  Standing(Sailor, 1, 300);
  hero.PressMove(true, MoveDirection::Left);
  Run(1);
  hero.PressMove(false, MoveDirection::Left);
  const float released_at = hero.CurPos().x;
  EXPECT_LT(released_at, -80);
  Run(1);
  // The comparison is exact, because a hero must not glide on after the key is released.
  EXPECT_EQ(hero.CurPos().x, released_at);

  hero.ChangeMoveState(true, MoveDirection::Right);
  hero.ChangeMoveState(false, MoveDirection::Left);  // is ignored, because the player has not pressed this key
  Run(5);
  // The enemy stands at 300, so the hero's front edge comes to rest near 205, although the key for
  // the right is still held.
  EXPECT_NEAR(hero.CurEdgeFrontPos().x, 300 - 45 - 50, 5);
}

TEST_F(AvatarTest, DistancesAreMeasuredToTheNearerEdge) {
  for (const int team : {0, 1}) {
    Avatar& avatar = Standing(Spearman, team, Forward(team) * 70);
    // With a width of 60 around 70, the edges are at 40 and 100. The point 150 is 50 away from the
    // far edge, 30 is 10 away from the near one, and 80 lies inside, which counts as 0. Place and
    // points are both multiplied by the team's direction, so both teams must get the same
    // distances.
    avatar.BodyRect.x = 60;
    for (const auto& [x, distance] : {std::pair{150.0f, 50.0f}, {80, 0}, {30, 10}}) {
      EXPECT_EQ(avatar.FarFromHere({Forward(team) * x, 0, 0}), distance);
    }
  }
}

// --- horse and equipment ---

TEST_F(AvatarTest, ANewHorseReplacesTheOldOne) {
  Avatar& chief = Standing(Chief, 0, 0);
  const float on_foot = chief.HeadPoint->WorldPosition().y;
  chief.UpdateHorse(7001);
  const Ref<SceneObject> first = chief.CurHorse()->CurBaseMeshObj();
  chief.UpdateHorse(7002);
  // A horse id of 0 does not take the horse away: 7002 must still be there afterwards.
  chief.UpdateHorse(0);
  Frame();
  EXPECT_FALSE(first);
  ASSERT_EQ(chief.CurHorse()->HorseID, 7002);
  EXPECT_GT(chief.HeadPoint->WorldPosition().y, on_foot + 30);
  // After two horses there is still just one internal skill, so changing horses must not pile them
  // up.
  ASSERT_EQ(chief.InternalSkillList().size(), 1u);

  chief.PressMove(true, MoveDirection::Left);
  Run(0.5f);
  EXPECT_TRUE(chief.IsAnimationPlaying("Walk") && chief.CurHorse()->IsAnimationPlaying("Walk"));
  // A negative x of the right axis means that the object is mirrored. Rider and horse have to turn
  // together.
  EXPECT_LT(chief.HeadPoint->WorldPlacement().Right.x, 0);
  EXPECT_LT(chief.CurHorse()->RidePoint->WorldPlacement().Right.x, 0);
  chief.PressMove(false, MoveDirection::Left);
  EXPECT_TRUE(chief.IsAnimationPlaying("Idle") && chief.CurHorse()->IsAnimationPlaying("Idle"));
}

TEST_F(AvatarTest, HorseEquipmentReplacesEachPartOfTheHorse) {
  Avatar& chief = Standing(Chief, 0, 0);
  chief.UpdateHorse(7001);
  // The list is taken before the equipment is put on, because the test needs the original parts,
  // which are then switched off.
  const std::vector<Ref<Renderer>> parts = chief.CurHorse()->CurMeshRenders();
  chief.CurHorse()->UpdateHorseEquip();
  ASSERT_FALSE(parts.empty());
  for (const Ref<Renderer>& part : parts) {
    // The cover is a child of the part it replaces and has the same name. Only the part's renderer
    // is off; its object has to stay active, or the cover would be hidden with it.
    const SceneObject* cover = part->Object().Child(part->Object().Name());
    EXPECT_TRUE(!part->IsOn() && cover && cover->IsShown()) << part->Object().Name();
  }
}

TEST_F(AvatarTest, AHigherGradeChangesTheArmour) {
  AvatarInst& record = Record(Chief, 3);
  Avatar& chief = Put(record, {});
  // Joins the texture names of all visible bodies. If the old armour stayed visible beside the new
  // one, the result would be two names in a row and match none of the expected ones.
  const auto bodies = [&] {
    std::string seen;
    for (const Ref<Renderer>& each : chief.CurMeshRenders()) {
      if (each->IsActive() && each->Object().Name() == "Body") seen += each->MainTexture.Name();
    }
    return seen;
  };
  EXPECT_EQ(bodies(), "Body");
  // The last pair lowers the grade from 12 to 1, so the armour must also be taken off again.
  for (const auto& [grade, armour] : {std::pair{4, "VineArmor"}, {9, "CrocArmor"}, {12, "DragonArmor"}, {1, "Body"}}) {
    record.Grade = grade;
    AvatarInfo::OnAvatarInstUpgrade(record);
    Frame();
    EXPECT_EQ(bodies(), armour);
  }
}

TEST_F(AvatarTest, ASecondToolReplacesTheFirst) {
  Avatar& worker = Standing(Worker, 0, 0);
  worker.UpdateProductTool(CommonManager::WoodsProductID);
  EXPECT_TRUE(worker.FindPointByName("Axe")->IsBelow(worker.ToolPoint.Get()));
  worker.UpdateProductTool(CommonManager::MoneyProductID);
  EXPECT_FALSE(worker.FindPointByName("Axe"));
  EXPECT_TRUE(worker.FindPointByName("Pickaxe")->IsShown());
  EXPECT_EQ(worker.CurEquipList().size(), 1u);
}

TEST_F(AvatarTest, AnAvatarRidesTheHorseOfItsRecord) {
  float x = -600;
  for (const auto& [kind, grade, horse] :
       {std::tuple{Chief, 1, 0}, {Chief, 4, 7001}, {904, 8, 7002}, {902, 12, 7003}}) {
    AvatarInst& record = Record(kind, grade);
    // The horse has to be in the record before Put, as nothing calls UpdateHorse here.
    record.HorseInstID = horse;
    Avatar& hero = Put(record, {.StartPos = {x += 260, 0, 0}});
    EXPECT_EQ(hero.CurHorse() != nullptr, horse != 0);
    Hit(hero, 100);
  }
  Run(0.2f);
  Snap("riders");
}

// --- the speech bubble ---

TEST_F(AvatarTest, ASpeechBubbleFitsItsTextInBothDirections) {
  Avatar& worker = Standing(Worker, 0, 0);
  const auto area = [](const char* name) {
    const SceneObject& object = *Hand::Find(name);
    return object.WorldPlacement().Around(object.Get<Widget>()->Bounds());
  };
  bool to_left = false;
  for (const char* words : {"好", "干活干活，晚上有烤鱼吃！还有椰子饼和一大锅汤。", "酋长好！", "Hello"}) {
    worker.CurAvatarTalk()->Talk(false, words, 300, 3);
    // The first text is spoken to the left, and the side changes with each further text.
    worker.FaceTo(to_left = !to_left);
    Run(0.4f);
    const Rect bubble = area("UISpriteBG"), text = area("UILabelTalk");
    // The common area is as wide and as high as the text only if the text lies completely inside
    // the bubble.
    EXPECT_EQ(Intersection(bubble, text).width, text.width) << words;
    EXPECT_EQ(Intersection(bubble, text).height, text.height) << words;
    // The worker stands at 0, so the sign of the text's centre tells on which side of him the
    // bubble is.
    EXPECT_EQ(text.x + text.width / 2 < 0, to_left) << words;
    // The label must not be mirrored with the worker, or its writing would run backwards.
    EXPECT_GT(Hand::Find("UILabelTalk")->WorldPlacement().Right.x, 0);
    Snap("bubble" + std::to_string(std::string_view(words).size()));
  }
}

TEST_F(AvatarTest, ANewTextRestartsTheTimeOfTheBubble) {
  Avatar& worker = Standing(Worker, 0, 0);
  worker.CurAvatarTalk()->Talk(true, "一", 200, 1);
  Run(0.8f);
  worker.CurAvatarTalk()->Talk(true, "二", 200, 1);
  // By now 1.6 seconds have passed since the first text, which was to last 1 second. The bubble is
  // only still there if the second text began a new second, which then ends during the next 0.3.
  Run(0.8f);
  EXPECT_EQ(Read("UILabelTalk"), "二");
  EXPECT_TRUE(worker.IsAnimationPlaying("Talk"));
  Run(0.3f);
  EXPECT_EQ(Read("UILabelTalk"), "(hidden)");
  EXPECT_TRUE(worker.IsAnimationPlaying("Idle"));
}
