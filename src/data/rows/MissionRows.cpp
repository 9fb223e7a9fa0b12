#include "data/rows/MissionRows.h"

// Whether the mission's title can contain a placeholder for the name of its target, such as a building or a level.
bool MissionData::IsDynamicTargetNewbie() const {
  switch (MyType()) {
    case MissionType::ChildTask:
    case MissionType::LevelTask:
    case MissionType::NewBuilding:
    case MissionType::NewCrops:
    case MissionType::NewProduct:
    case MissionType::WarriorUpgrade:
    case MissionType::BuildingUpgrade:
    case MissionType::PortEvent:
    case MissionType::Task:
    case MissionType::Boat:
    case MissionType::Explorer:
      return true;
    default:
      return false;
  }
}

void MissionData::SetRewardList(std::optional<ProductStacks> rewards) {
  if (rewards) CopyToPairs(*rewards, *this);
  KeepResources(std::move(rewards));
}
void TemplateData::SetRewardList(std::optional<ProductStacks> rewards) {
  if (rewards) CopyToPairs(*rewards, *this);
  KeepResources(std::move(rewards));
}
