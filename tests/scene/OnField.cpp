/*
 * Sets up a battle for tests from a scene declared inline: the constructor loads it, lets two
 * frames pass and switches the battle to its start. The battle manager in that scene overrides its
 * hooks, so that a step just sorts the avatars of both teams. Tests then fetch a record with
 * Record and pass it to Put; both throw instead of handing on a null.
 */
#include "tests/scene/OnField.h"

#include "battle/UIStarRuleItem.h"
#include "scene/UIHpBar.h"
#include "tests/support/EndRun.h"
#include "world/DragController.h"
#include "world/WorldManager.h"

class OpenField : public BattleManager {
  void Start() override {}
  void Step(float) override {
    TotalAvatarList[0].Sort(WorldManager::Instance->MarginRight());
    TotalAvatarList[1].Sort(WorldManager::Instance->MarginLeft());
  }
};
COMPONENT(OpenField)

// Loads a scene with an empty battlefield from x = -700 to x = 700, and starts a battle without tribes.
OnField::OnField() {
  Common::LoadTablesIfNeeded();
  Templates::Declare("Scenes/field", R"(
    <OpenField FogRoot="" ShowHero="true">
      <WorldManager>
        <Camera Name="MainCamera">
          <Sprite Name="WorldBGRoot" SpriteName="Common/White" Color="#e6cb98" Width="1600" Height="800" Position="0,0,5000"/>
          <Panel Name="UILayer" Depth="10">
            <Sprite Name="UISpriteCollection" SpriteName="Product/Soul" Position="600,300"/>
            <Object Name="DynamicRoot"/>
          </Panel>
        </Camera>
        <Object Name="AvatarRoot" Position="0,-250"/>
      </WorldManager>
    </OpenField>)");
  Engine::LoadScene("field");
  Frame();  // creates the objects of the scene
  Frame();  // runs the Start hooks of their components
  // These lines have to follow the two frames, because the world manager is itself a component of
  // the scene.
  WorldManager::Instance->StartLine = {-700, 0, 0};
  WorldManager::Instance->EndLine = {700, 0, 0};
  Battle().DynamicRoot->Show(true);
  Battle().ChangeBattleStatus(BattleStage::Start);
  Avatar::LaneRandom = Random(1);
}

OnField::~OnField() {
  // By now the members of the derived test are gone, so its callbacks must be disconnected before
  // EndRun can raise further events.
  StopListening();
  EndRun();
}

AvatarInst& OnField::Record(int proto_id, int grade) {
  AvatarInst* record = AvatarInfo::GenerateTemporary(proto_id, grade);
  if (!record) throw std::runtime_error("there is no such avatar");
  return *record;
}

Avatar& OnField::Put(const AvatarInst& record, const AvatarSetup& setup) {
  Avatar* avatar = AvatarManager::CreateAvatar(record.ID, setup);
  if (!avatar) throw std::runtime_error("the avatar has no figure");
  return *avatar;
}
