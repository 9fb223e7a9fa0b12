#include <algorithm>
#include <cmath>

#include "app/Common.h"
#include "data/rows/TribeRows.h"
#include "platform/draw/Screen.h"
#include "platform/ui/Ui.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/HomeManager.h"
#include "world/WorldManager.h"
#include "world/scenery/ScreenEffects.h"

// The scenery consists of three layers. They move with the camera and always fill the width of the screen. When the
// camera moves, each layer shows another part of its picture.

namespace {

constexpr int GroundLayer = 1, MiddleLayer = 2, SkyLayer = 3;
constexpr Color DimmedScenery{0.5f, 0.5f, 0.5f, 1};

}  // namespace

// Finds the layers of the scene, which are named "WorldLayer1" to "WorldLayer3", and the objects in front of the sky.
void WorldManager::FindLayers() {
  constexpr float SunRate = 100, CloudRate = 2500;  // see SkyObject::Rate
  for (int number = GroundLayer; number <= SkyLayer; ++number) {
    const SceneObject* object = SceneObject::Find("WorldLayer" + std::to_string(number));
    FreePicture* picture = object ? object->Get<FreePicture>() : nullptr;
    if (picture) m_layers.push_back({picture, number, picture->Part(), static_cast<float>(picture->Height())});
  }
  if (LensFlareObj) m_sky_objects.push_back({LensFlareObj, LensFlareObj->Position, SunRate});
  if (CloudObj) m_sky_objects.push_back({CloudObj, CloudObj->Position, CloudRate});
}

// Shows the scenery of that name, or that of the defending tribe if the name is empty.
void WorldManager::LoadBattleBackground(const std::string& scene_name) {
  const std::string name = scene_name.empty() && MyTribeData() ? MyTribeData()->Icon : scene_name;
  if (name.empty()) return;
  const Picture picture = Picture::Load("SceneBG/" + name);
  if (!picture) return;
  for (const Layer& each : m_layers) each.Picture->SetPicture(picture);
  UpdateSceneBG();
}

// Adapts the scenery to the size of the screen. The strip is at the same relative height on all screens.
void WorldManager::FitToScreen() {
  const bool is_first = m_screen == Vec2();
  m_screen = Screen::Units();
  const float rate = Common::ScreenScaleRate();
  for (const Layer& each : m_layers) {
    const float height = std::ceil(each.Number == GroundLayer ? m_screen.y : each.Height * rate);
    const float y_at_top = (m_screen.y - height) / 2 + 1;
    const bool is_at_bottom = each.Number == MiddleLayer && !NoFrontBG;
    float y = is_at_bottom ? -y_at_top : y_at_top;
    if (each.Number == GroundLayer) y = 0;
    each.Picture->SetSize(std::ceil(m_screen.x), height);
    each.Picture->Object().Position.y = y;
  }
  if (AvatarRoot) AvatarRoot->Position.y = m_ground_y * rate;
  for (const SkyObject& each : m_sky_objects) each.Object->Position.y = each.Origin.y * rate;
  if (!is_first) {
    UpdateCameraLimits();
    UpdateCameraPos(CameraPos(), /*check_bound=*/true);
  }
  UpdateSceneBG();
}

// Moves the scenery to where the camera is now.
void WorldManager::UpdateSceneBG() {
  if (!HasCamera()) return;
  const float camera_x = CameraPos().x;
  for (const Layer& each : m_layers) each.Picture->SetPart(PartOf(each, camera_x));
  const float sky_shift = camera_x * WorldBGMoveSpeed * SceenBGSpeed3;  // in widths of the sky's picture
  for (const SkyObject& each : m_sky_objects) each.Object->Position.x = each.Origin.x - sky_shift * each.Rate;
}

// The part of a layer's picture that is visible when the camera is at camera_x. A width of 1 is the whole picture.
Rect WorldManager::PartOf(const Layer& layer, float camera_x) const {
  Rect part = layer.Part;
  // At home, the picture of the ground covers the whole strip once. If additional plots make the strip longer, the
  // picture begins again at its end.
  const float strip_length = MovementLength() - m_extra_length + 2 * CameraMargin;
  if (layer.Number == GroundLayer && HomeManager::Instance && strip_length > 0) {
    part.width = m_screen.x / strip_length;
    part.x = (camera_x - m_left_point_magin) / strip_length;
    return part;
  }
  // All other pictures keep their proportions, and are repeated without end. Distant layers move more slowly.
  const Vec2 size = layer.Picture->NaturalSize();
  // The width of the whole picture on the screen.
  const float length = size.x * static_cast<float>(layer.Picture->Height()) / (size.y * part.height);
  if (!(length > 0)) return part;
  const float rate = layer.Number == GroundLayer
                         ? 1 / length
                         : WorldBGMoveSpeed * (layer.Number == MiddleLayer ? SceenBGSpeed2 : SceenBGSpeed3);
  part.width = m_screen.x / length;
  part.x += camera_x * rate - part.width / 2;
  return part;
}

// --- effects on the whole picture ---

void WorldManager::StartFullScreenSkillEffect(FightSkill* skill) {
  constexpr float DimTime = 0.1f;
  if (skill) Common::ShowPopFullScreenTips(*skill);
  if (m_fullscreen_effect_count++ > 0) return;
  for (const Layer& each : m_layers) TweenColor::Begin(each.Picture->Object(), DimTime, DimmedScenery);
}

void WorldManager::FinishFullScreenSkillEffect(FightSkill* skill, float fadeout_time) {
  if (skill) Common::ClosePopFullScreenTips(*skill);
  m_fullscreen_effect_count = std::max(m_fullscreen_effect_count - 1, 0);
  if (m_fullscreen_effect_count > 0) return;
  for (const Layer& each : m_layers) TweenColor::Begin(each.Picture->Object(), fadeout_time, DimmedScenery, Color());
}

EffectBase* WorldManager::CreateSkyEffect(const Template<SceneObject>& prefab_effect) {
  EffectBase* effect = EffectManager::CreateEffect(prefab_effect, WorldLayerSky.Get());
  if (effect) Run(DimWhile(effect));
  return effect;
}

// Keeps the scenery dark as long as the effect lasts.
Routine WorldManager::DimWhile(PooledRef<EffectBase> effect) {
  StartFullScreenSkillEffect(nullptr);
  while (effect) co_await NextFrame();
  FinishFullScreenSkillEffect(nullptr, 1);
}

void WorldManager::ChangeColorFilterEffect(Color saturation, Color balance_light, Color balance_dark,
                                           float brightness_master, float brightness_light, float brightness_grey,
                                           float brightness_dark) {
  if (!MainColorFilter) return;
  MainColorFilter->Grading = {saturation,       balance_light,   balance_dark,   brightness_master,
                              brightness_light, brightness_grey, brightness_dark};
  MainColorFilter->ClampParams();
}

void WorldManager::ResetColorFilterEffect() {
  if (MainColorFilter) MainColorFilter->Grading = {};
}
