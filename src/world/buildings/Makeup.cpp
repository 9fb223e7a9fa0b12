/*
 * Runs one decoration object on a building: its looks, its taps and its panel. Create comes first,
 * because it sets the Owner and ProtoID on which MyData, CurPos, OnClick and ShowUI depend. The
 * building can then adjust the draw order and the texture.
 */
#include "world/buildings/Makeup.h"

#include "app/Common.h"
#include "app/openers/BuildingOpeners.h"
#include "app/panels/UIGameBehavier.h"
#include "data/LocalDataManager.h"
#include "platform/model/Renderer.h"
#include "world/WorldManager.h"
#include "world/buildings/Building.h"

COMPONENT(Makeup)

// Shows the decoration on its building.
void Makeup::Create(Building& owner, int makeup_id) {
  ProtoID = makeup_id;
  Owner = owner;
  OnlyForDisp = owner.OnlyForDisp;
  UpdateMesh(PrefabMesh.Original(), /*calc_bounds=*/true);
  PlayAnimation("Idle");
  PlayEffectIdle();
  OnMakeupCreated(*this);
}

void Makeup::Destroyed() {
  GameBehaviour::Destroyed();
  OnMakeupDestroied(*this);
}

const MakeupData* Makeup::MyData() const { return DataBank().MakeupDB.Find(ProtoID); }

Vec3 Makeup::CurPos() const {
  // Adds the decoration's world offset from the building to the building's Position. With a
  // building at Position x 300 and world x 310, and the decoration at world x 330, the result is x
  // 320.
  if (!Owner) return Object().Position;
  return Owner->Object().Position + Object().WorldPosition() - Owner->Object().WorldPosition();
}

void Makeup::UpdateRepeat() {
  // Returns to the idle animation once the one for a tap has ended.
  if (!IsAnimationPlaying()) PlayAnimation("Idle");
}

void Makeup::OnClick() {
  GameBehaviour::OnClick();
  Common::PlaySound(AudioOnClick);
  PlayAnimation("Click");
  if (Owner) Owner->OnClick();
}

// Opens or closes the decoration's panel. Opening also moves the camera to the decoration.
void Makeup::ShowUI(bool show) {
  constexpr float GlideTime = 0.5f;
  if (!show) {
    // Emptying the field lets the panel be opened again, and a second close does nothing.
    if (const Ref<Component> panel = std::exchange(m_cur_ui_obj, {})) panel->Object().Destroy();
    return;
  }
  if (!Owner || m_cur_ui_obj || !PrefabUIOperation) return;
  m_cur_ui_obj = UIManager::ShowMakeupOperation(*Owner, PrefabUIOperation);
  if (WorldManager::Instance) WorldManager::Instance->GlideTo(*this, GlideTime);
}

void Makeup::WearTexture(int index) {
  // The index counts from 1. With three textures, 3 takes the last one, while 0 and 4 leave the
  // present texture.
  if (index < 1 || index > std::ssize(UpgradeTextureList)) return;
  const Picture texture = Picture::Load(UpgradeTextureList[static_cast<std::size_t>(index - 1)]);
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (each) each->MainTexture = texture;
  }
}

void Makeup::ChangeRenderQueue(int queue) {
  for (const Ref<Renderer>& each : CurMeshRenders()) {
    if (each) each->RenderQueue = queue;
  }
}
