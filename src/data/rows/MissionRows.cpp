#include "data/rows/MissionRows.h"

// Returns true for the types of missions whose title can have a placeholder for the name of their target, such as a
// building or a level. Their description can have one, too. There is one exception: for missions of the type Boat, the
// placeholder in the description stands for the name of the task before the target (TaskData::ParentID).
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
