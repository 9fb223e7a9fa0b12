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

// The layers hang on the camera and fill the screen from side to side; it is their pictures that move.

namespace {

constexpr int GroundLayer = 1, MiddleLayer = 2, SkyLayer = 3;
constexpr Color DimmedScenery{0.5f, 0.5f, 0.5f, 1};

}  // namespace

void WorldManager::FindLayers() {
  constexpr float SunWay = 100, CloudWay = 2500;  // in units, while the sky's picture passes once
  for (int number = GroundLayer; number <= SkyLayer; ++number) {
    const SceneObject* object = SceneObject::Find("WorldLayer" + std::to_string(number));
    FreePicture* picture = object ? object->Get<FreePicture>() : nullptr;
    if (picture) m_layers.push_back({picture, number, picture->Part(), static_cast<float>(picture->Height())});
  }
  if (LensFlareObj) m_drifters.push_back({LensFlareObj, LensFlareObj->Position, SunWay});
  if (CloudObj) m_drifters.push_back({CloudObj, CloudObj->Position, CloudWay});
}

void WorldManager::LoadBattleBackground(const std::string& scene_name) {
  const std::string name = scene_name.empty() && MyTribeData() ? MyTribeData()->Icon : scene_name;
  if (name.empty()) return;
  const Picture picture = Picture::Load("SceneBG/" + name);
  if (!picture) return;
  for (const Layer& each : m_layers) each.Picture->SetPicture(picture);
  UpdateSceneBG();
}

// On a higher screen the scenery is higher, and the ground lies lower by as much.
void WorldManager::FitToScreen() {
  const bool is_first = m_screen == Vec2();
  m_screen = Screen::Units();
  const float rate = Common::ScreenScaleRate();
  for (const Layer& each : m_layers) {
    const float height = std::ceil(each.Number == GroundLayer ? m_screen.y : each.Height * rate);
    const float at_top = (m_screen.y - height) / 2 + 1;
    const bool is_near = each.Number == MiddleLayer && !NoFrontBG;
    each.Picture->SetSize(std::ceil(m_screen.x), height);
    each.Picture->Object().Position.y = each.Number == GroundLayer ? 0 : is_near ? -at_top : at_top;
  }
  if (AvatarRoot) AvatarRoot->Position.y = m_ground_y * rate;
  for (const Drifter& each : m_drifters) each.Object->Position.y = each.Origin.y * rate;
  if (!is_first) {
    UpdateCameraLimits();
    UpdateCameraPos(CameraPos(), true);
  }
  UpdateSceneBG();
}

void WorldManager::UpdateSceneBG() {
  if (!HasCamera()) return;
  const float camera_x = CameraPos().x;
  for (const Layer& each : m_layers) each.Picture->SetPart(PartOf(each, camera_x));
  const float sky_passed = camera_x * WorldBGMoveSpeed * SceenBGSpeed3;
  for (const Drifter& each : m_drifters) each.Object->Position.x = each.Origin.x - sky_passed * each.Rate;
}

Rect WorldManager::PartOf(const Layer& layer, float camera_x) const {
  Rect part = layer.Part;
  const float strip_length = MovementLength() - m_further_way + 2 * CameraMargin;
  if (layer.Number == GroundLayer && HomeManager::Instance && strip_length > 0) {  // once, and on behind further plots
    part.width = m_screen.x / strip_length;
    part.x = (camera_x - m_left_point_magin) / strip_length;
    return part;
  }
  // Undistorted, and repeated without end.
  const Vec2 size = layer.Picture->NaturalSize();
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
