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

// Finds the layers of the scenery, which the scene file names "WorldLayer1" to "WorldLayer3", and the objects in front
// of the sky: a lens flare and a cloud.
void WorldManager::FindLayers() {
  // How far the lens flare and the cloud move while the sky moves by the width of its picture.
  constexpr float LensFlareRate = 100, CloudRate = 2500;
  for (int number = GroundLayer; number <= SkyLayer; ++number) {
    const SceneObject* object = SceneObject::Find("WorldLayer" + std::to_string(number));
    FreePicture* picture = object ? object->Get<FreePicture>() : nullptr;
    if (picture) m_layers.push_back({picture, number, picture->Part(), static_cast<float>(picture->Height())});
  }
  if (LensFlareObj) m_sky_objects.push_back({LensFlareObj, LensFlareObj->Position, LensFlareRate});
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

// Adapts the scenery and the camera to the size of the screen. The ground is at the same relative height on all
// screens.
void WorldManager::FitToScreen() {
  const bool was_called_before = m_screen != Vec2();
  m_screen = Screen::Units();
  const float scale = Common::ScreenScaleRate();
  for (const Layer& each : m_layers) FitLayer(each);
  if (AvatarRoot) AvatarRoot->Position.y = m_ground_y * scale;
  for (const SkyObject& each : m_sky_objects) each.Object->Position.y = each.Origin.y * scale;
  if (was_called_before) {  // at the first call, the length of the land is not known yet
    UpdateCameraLimits();
    UpdateCameraPos(CameraPos(), /*check_bound=*/true);
  }
  UpdateSceneBG();
}

// Fits the layer to the size of the screen. The ground fills the screen, a layer in the foreground lies at the lower
// edge, and all others lie at the upper edge.
void WorldManager::FitLayer(const Layer& layer) {
  constexpr float Overhang = 1;  // how far the layer reaches beyond the upper or lower edge of the screen
  const bool is_ground = layer.Number == GroundLayer;
  const bool is_in_foreground = layer.Number == MiddleLayer && !NoFrontBG;  // NoFrontBG: there is no foreground
  const float height = std::ceil(is_ground ? m_screen.y : layer.Height * Common::ScreenScaleRate());
  const float y_at_upper_edge = (m_screen.y - height) / 2 + Overhang;
  float y = is_in_foreground ? -y_at_upper_edge : y_at_upper_edge;
  if (is_ground) y = 0;
  layer.Picture->SetSize(std::ceil(m_screen.x), height);
  layer.Picture->Object().Position.y = y;
}

// Moves the scenery to where the camera is now.
void WorldManager::UpdateSceneBG() {
  if (!HasCamera()) return;
  const float camera_x = CameraPos().x;
  for (const Layer& each : m_layers) each.Picture->SetPart(PartOf(each, camera_x));
  // A sky_shift of 1 means that the sky has moved by the width of its picture.
  const float sky_shift = camera_x * WorldBGMoveSpeed * SceenBGSpeed3;
  for (const SkyObject& each : m_sky_objects) each.Object->Position.x = each.Origin.x - sky_shift * each.Rate;
}

// Returns the part of a layer's picture that the camera shows at camera_x, in fractions of the picture's size.
Rect WorldManager::PartOf(const Layer& layer, float camera_x) const {
  // The picture of the ground is as wide as the village without additional plots.
  const float village_length = MovementLength() - m_length_of_added_plots + 2 * CameraMargin;
  const bool covers_village = layer.Number == GroundLayer && HomeManager::Instance && village_length > 0;
  if (!covers_village) return PartOfRepeatedPicture(layer, camera_x);
  Rect part = layer.Part;
  part.width = m_screen.x / village_length;
  part.x = (camera_x - m_left_point_magin) / village_length;  // m_left_point_magin: the lowest camera_x
  return part;
}

// Returns the visible part of a layer whose picture is repeated horizontally.
Rect WorldManager::PartOfRepeatedPicture(const Layer& layer, float camera_x) const {
  Rect part = layer.Part;  // in fractions of the picture
  // The picture is scaled so that its visible part fills the layer's height on the screen.
  const Vec2 picture_size = layer.Picture->NaturalSize();
  const float width_on_screen =
      picture_size.x * static_cast<float>(layer.Picture->Height()) / (picture_size.y * part.height);
  if (!(width_on_screen > 0)) return part;
  // How many picture widths the layer moves when the camera moves by one unit.
  float speed = 1 / width_on_screen;  // the ground moves as fast as the buildings on it
  if (layer.Number == MiddleLayer) speed = WorldBGMoveSpeed * SceenBGSpeed2;
  if (layer.Number == SkyLayer) speed = WorldBGMoveSpeed * SceenBGSpeed3;
  part.width = m_screen.x / width_on_screen;
  part.x += camera_x * speed - part.width / 2;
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
