#include <algorithm>

#include "data/rows/ProductData.h"
#include "model/base/CommonManager.h"
#include "scene/effects/EffectBase.h"
#include "scene/effects/EffectManager.h"
#include "world/HomeManager.h"
#include "world/buildings/Building.h"

void Building::CloseEffect(PooledRef<EffectBase>& effect) {
  if (EffectBase* running = std::exchange(effect, {}).Get()) running->RemoveEffect();
}

// Returns the part of the model where the effects of the building's work appear, or null for the middle of the
// building's lower edge.
SceneObject* Building::WorkPoint() const {
  if (ProtoID == CommonManager::GodHallProtoID && IdolPoint) return IdolPoint.Get();
  return ProtoID == CommonManager::TechnologyProtoID ? nullptr : IdlePoint.Get();
}

void Building::PlayEffectWorking() {
  if (!HomeManager::Instance || m_cur_working_effect) return;
  m_cur_working_effect = CreateEffectAt(PrefabEffectWorking, WorkPoint());
}

void Building::CloseEffectWorking() { CloseEffect(m_cur_working_effect); }

EffectBase* Building::PlayEffectFinishWork() {
  if (!HomeManager::Instance || !PrefabEffectFinishWork) return nullptr;
  PlaySoundByName(AudioOnFinishWork);
  return CreateEffectAt(PrefabEffectFinishWork, WorkPoint());
}

void Building::PlayEffectFinishBuild() {
  if (HomeManager::Instance) CreateEffectAt(PrefabEffectFinishBuild);
}

void Building::PlayEffectFull() {
  if (HomeManager::Instance && !m_cur_full_effect) m_cur_full_effect = CreateEffectAt(PrefabEffectFull);
}

void Building::CloseEffectFull() { CloseEffect(m_cur_full_effect); }

void Building::PlayEffectSteal() {
  if (!m_effect_steal) m_effect_steal = CreateEffectAt(PrefabEffectSteal);
}

// Shows the building's range as an ellipse on the ground.
void Building::PlayEffectRange(float range) {
  constexpr float RangeOfPicture = 100, HeightToWidth = 0.75f;
  if (m_cur_range_effect_obj) return;
  m_cur_range_effect_obj = CreateEffectAt(PrefabEffectRange);
  if (!m_cur_range_effect_obj) return;
  const float scale = range / RangeOfPicture;
  m_cur_range_effect_obj->Object().Scale = {scale, std::clamp(scale * HeightToWidth, 1.f, 5.f), 1};
}

void Building::CloseEffectRange() { CloseEffect(m_cur_range_effect_obj); }

// Shows an icon for each product that the client has asked the server to move to the tribe's stock.
void Building::OnGatherBuildingStorageData(const ProductStacks& products) {
  for (const ProductStack& each : products) {
    EffectBase* effect = HomeManager::Instance ? CreateEffectAt(PrefabEffectEmpty) : nullptr;
    if (effect && each.MyData()) effect->Create(each.MyData()->Icon);
  }
}
