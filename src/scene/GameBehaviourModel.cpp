#include <algorithm>

#include "app/Common.h"
#include "battle/BattleManager.h"
#include "platform/model/ClipPlayer.h"
#include "platform/ui/touch/BoxCollider.h"
#include "scene/GameBehaviour.h"
#include "scene/MeshColor.h"
#include "scene/avatars/AvatarSkeletonController.h"
#include "world/HomeManager.h"

std::vector<SceneObject*> GameBehaviour::ModelRoots() const {
  std::vector<SceneObject*> roots;
  for (const Ref<SceneObject>& each : ModelRootList) {
    if (each) roots.push_back(each.Get());
  }
  if (roots.empty() && ModelRoot) roots.push_back(ModelRoot.Get());
  return roots;
}

SceneObject* GameBehaviour::GetModelRoot() const {
  if (ModelRoot) return ModelRoot.Get();
  return !ModelRootList.empty() && ModelRootList.front() ? ModelRootList.front().Get() : &Object();
}

// Replaces the model by a copy of `mesh`, unless it is a copy of `mesh` already. With calc_bounds and AutoBounds, the
// size of the body is measured from the new model.
void GameBehaviour::UpdateMesh(const SceneObject* mesh, bool calc_bounds) {
  m_mesh_changed = false;
  const bool is_other_model = mesh && mesh != m_last_prefabmesh;
  if (is_other_model) {
    ClearMesh();
    CloseEffectIdle();
    m_mesh_changed = true;
    m_last_prefabmesh = mesh;
    for (SceneObject* root : ModelRoots()) InitialModel(mesh, root);
    if (!m_base_mesh_obj_list.empty()) UpdateMeshColor();
    if (AutoBounds && calc_bounds) MeasureBody();
    FitCollider();
    ReplayAnimation();
  }
  if (IsBuilding()) {
    const float width = BodyRect.x;
    m_base_pos_x = width / 2;  // the distance from the building's origin, which is its left end, to its middle
  }
}

// Creates the model as a copy of `mesh` below `root`, and prepares its parts and its animations.
void GameBehaviour::InitialModel(const SceneObject* mesh, SceneObject* root) {
  SceneObject* model = Common::CreateMeshObject(mesh, root);
  if (!model) return;
  model->Position = {};
  model->Rotation = 0;
  m_cur_mesh_obj_list.push_back(model);
  ApplyModelScale(*root);
  for (Renderer* part : model->AllBelow<Renderer>()) {
    part->RenderQueue += RenderQueue;
    SceneObject& object = part->Object();
    // Some effects, such as steam, appear at these two points.
    if (object.Name() == IdlePointName) {
      IdlePoint = object;
    } else if (object.Name() == Idle2PointName) {
      Idle2Point = object;
    }
    AddMeshRender(*part);
  }
  // Saves time in battles, which have many figures: their parts only move while the figure is near the screen.
  if (ClipPlayer* player = model->Get<ClipPlayer>()) player->PosesOnlyWhenSeen = BattleManager::Instance && AsAvatar();
  if (IsSkeletonAnim) {
    root->Rotation = 0;
    MySkeleton = model->GetOrAdd<AvatarSkeletonController>();
    MySkeleton->SetFlip(CurFaceToLeft);
  } else {
    FindClipPlayer(*model);
  }
}

void GameBehaviour::AddMeshRender(Renderer& part) {
  part.DrawAsPartOf(*this);
  m_base_mesh_obj_list.push_back(part);
}

void GameBehaviour::DropLostMeshRenders() {
  std::erase_if(m_base_mesh_obj_list, [](const Ref<Renderer>& each) { return !each || each->IsDying(); });
}

// Remembers the component that plays the model's animations. A model without a DefaultClip also gets the clips of
// AnimationClipList.
void GameBehaviour::FindClipPlayer(SceneObject& model) {
  ClipPlayer* player = model.Get<ClipPlayer>();
  if (!AnimationClipList.empty() && !(player && player->DefaultClip)) {
    player = &model.GetOrAdd<ClipPlayer>();
    for (const Clip each : AnimationClipList) player->Add(each);
  }
  if (player && player->IsOn()) m_cur_animation_list.push_back(player);
}

// Sets the scale of the model, which depends on its type. Heroes use the OrgScaleValue of their template.
void GameBehaviour::ApplyModelScale(SceneObject& root) {
  const Common* common = Common::Instance.Get();
  if (OnlyForDisp || !common) return;
  const AvatarType type = MyAvatarType();
  if (type == AvatarType::Building) {
    OrgScaleValue = common->ModelScaleBuilding;
  } else if (type == AvatarType::Horse) {
    OrgScaleValue = common->ModelScaleHero;  // despite its name, this is the scale of horses
  } else if (type != AvatarType::None && type != AvatarType::Hero) {
    OrgScaleValue = IsSkeletonAnim ? common->ModelScaleAvatarSkeleton : common->ModelScaleAvatar;
  }
  ScaleModelRoot(root, OrgScaleValue);
}

void GameBehaviour::ScaleModelRoot(SceneObject& root, float scale) {
  root.Scale = {std::copysign(scale, root.Scale.x), scale, scale};
}

// Sets BodyRect to the size of all pictures of the model together, without the head-dress of a hero. The width of
// avatars is limited.
void GameBehaviour::MeasureBody() {
  constexpr float MaxAvatarWidth = 650, HeadDressOfHeroes = 100;
  std::optional<Rect> covered;
  for (const Ref<Renderer>& each : m_base_mesh_obj_list) {
    if (each && each->MainTexture) covered = covered ? Union(*covered, each->WorldBounds()) : each->WorldBounds();
  }
  const float scale = Object().WorldPlacement().Up.Length();
  if (!covered || scale <= 0) return;
  BodyRect = {covered->width / scale, covered->height / scale};
  if (AsAvatar()) BodyRect.x = std::min(BodyRect.x, MaxAvatarWidth);
  if (IsHero()) BodyRect.y -= HeadDressOfHeroes;
}

// Fits the collider, which receives taps, to the size of the body. Outside the village, keeps an existing collider.
void GameBehaviour::FitCollider() {
  m_collider = Get<BoxCollider>();
  const bool needs_collider = HomeManager::Instance ? AsAvatar() || IsBuilding() : AsAvatar() && !m_collider;
  if (!needs_collider || OnlyForDisp) return;
  m_collider = Object().GetOrAdd<BoxCollider>();
  m_collider->Size = BodyRect;
  m_collider->Center = AsAvatar() ? Vec2{0, BodyRect.y / 2} : BodyRect * 0.5f + DeltaCollider;
}

void GameBehaviour::ClearMesh() {
  for (const Ref<Renderer>& each : m_base_mesh_obj_list) {
    if (each) each->Object().Destroy();
  }
  m_base_mesh_obj_list.clear();
  ClearModels();
  for (SceneObject* root : ModelRoots()) root->DestroyChildren();
}

// Removes the models, but keeps other children of the model roots, such as a horse.
void GameBehaviour::ClearModels() {
  for (const Ref<SceneObject>& each : std::exchange(m_cur_mesh_obj_list, {})) {
    if (each) each->Destroy();
  }
  m_cur_animation_list.clear();
  MySkeleton = nullptr;
  m_last_prefabmesh = nullptr;
  DropLostMeshRenders();
}

void GameBehaviour::UpdateMeshColor() {
  if (!m_cur_mesh_color && (HomeManager::Instance || BattleManager::Instance)) {
    m_cur_mesh_color = Object().GetOrAdd<MeshColor>();
  }
  if (!m_cur_mesh_color) return;
  m_cur_mesh_color->Enable = true;
  m_cur_mesh_color->UpdateMeshes(m_base_mesh_obj_list);
}

SceneObject* GameBehaviour::FindPointByName(std::string_view name) const {
  for (const Ref<Renderer>& each : m_base_mesh_obj_list) {
    if (each && each->Object().Name() == name) return &each->Object();
  }
  return nullptr;
}

// Moves a building's model from the building's left end to its middle. If there are several models, they stand in a row
// along the x axis.
void GameBehaviour::InitialModelPositionAndCollision() {
  constexpr float Spacing = 50;
  if (ModelRoot && ModelRootList.empty()) ModelRoot->Position = {BodyRect.x / 2, 0, 0};
  const float step = BattleManager::Instance && Team == AttackingTeam ? -Spacing : Spacing;
  for (std::size_t i = 0; i < ModelRootList.size(); ++i) {
    if (ModelRootList[i]) ModelRootList[i]->Position.x = BodyRect.x / 2 + step * static_cast<float>(i);
  }
}

void GameBehaviour::SetVisible(bool visible) {
  if (m_is_visible == visible) return;
  m_is_visible = visible;
  for (SceneObject* root : ModelRoots()) root->Show(visible);
  if (visible) ReplayAnimation();
}

void GameBehaviour::FaceTo(bool face_left) {
  CurFaceToLeft = face_left;
  if (MySkeleton) return MySkeleton->SetFlip(face_left);
  SceneObject* root = GetModelRoot();
  if (root != &Object()) root->Scale.x = std::abs(root->Scale.x) * (face_left ? -1 : OrgDirX);
}

// --- animations ---

// Starts an animation. If it has the same name as the last one, only models with a skeleton start it again. Returns
// its length in seconds, or 0 if none was started.
float GameBehaviour::PlayAnimation(std::string_view anim_name, bool flip) {
  const bool is_different = anim_name != m_cur_anim_name;
  const bool can_play = MySkeleton || (is_different && !m_cur_animation_list.empty());
  if (!can_play) return 0;
  if (is_different) m_last_anim_name = std::exchange(m_cur_anim_name, std::string(anim_name));
  const float length = MySkeleton ? MySkeleton->PlayAnimation(m_cur_anim_name) : PlayOnModels();
  if (length > 0 && flip != m_anim_flip) {
    m_last_anim_flip = m_anim_flip;  // for RevertLastAnimation
    m_anim_flip = flip;
    const bool enemy_is_left = Team == DefendingTeam;
    // With `flip`, the model turns its back on the enemy.
    FaceTo(/*face_left=*/flip != enemy_is_left);
  }
  return length;
}

// Starts the animation m_cur_anim_name on each model of this object. Returns the animation's length in seconds, or 0 if
// no model has it.
float GameBehaviour::PlayOnModels() {
  float length = 0;
  for (const Ref<ClipPlayer>& each : m_cur_animation_list) {
    const ClipPlayer::Playing started = each ? each->Play(m_cur_anim_name) : nullptr;
    if (!started) continue;
    started->Speed = m_cur_anim_speed;
    length = started->Clip->Length;
  }
  return length;
}

void GameBehaviour::ReplayAnimation() {
  if (m_cur_anim_name.empty()) return;
  if (MySkeleton) {
    MySkeleton->PlayAnimation(m_cur_anim_name);
  } else {
    PlayOnModels();
  }
}

void GameBehaviour::RevertLastAnimation() {
  PlayAnimation(m_last_anim_name.empty() ? "Idle" : std::string(m_last_anim_name), m_last_anim_flip);
}

void GameBehaviour::ChangeAnimSpeed(float speed) {
  m_cur_anim_speed = speed;
  if (MySkeleton) MySkeleton->ChangeAnimSpeed(speed);
  for (const Ref<ClipPlayer>& each : m_cur_animation_list) {
    if (each && each->IsPlaying()) each->Current()->Speed = speed;
  }
}

bool GameBehaviour::IsAnimationPlaying(std::string_view anim_name) const {
  if (MySkeleton) return MySkeleton->IsAnimationPlaying(anim_name);
  return std::ranges::any_of(m_cur_animation_list,
                             [&](const Ref<ClipPlayer>& each) { return each && each->IsPlaying(anim_name); });
}

Clip GameBehaviour::FindClip(std::string_view anim_name) const {
  for (const Ref<ClipPlayer>& each : m_cur_animation_list) {
    if (const Clip clip = each ? each->Find(anim_name) : Clip()) return clip;
  }
  return {};
}

bool GameBehaviour::HasAnimationClip(std::string_view anim_name) const {
  return MySkeleton ? MySkeleton->HasAnimationClip(anim_name) : static_cast<bool>(FindClip(anim_name));
}

bool GameBehaviour::IsAnimClipLooping(std::string_view anim_name) const {
  if (MySkeleton) return AvatarSkeletonController::IsAnimClipLooping(anim_name);
  const Clip clip = FindClip(anim_name);
  return clip && clip->Loop;
}
