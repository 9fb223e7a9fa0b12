#pragma once

#include "data/rows/ObjectData.h"
#include "data/rows/ResourcePairs.h"

// The kinds of missions (MissionData::Type).
ENUM(MissionType, None = 0, Battle = 1, Story = 2, Daily = 3, Payment = 4, TribeGrade = 5, ChildTask = 6, VipGift = 7,
     PayReturn = 8, DailyLogin = 9, Main = 10, LevelTask = 11, Newbie = 101, NewBuilding = 102, NewCrops = 103,
     NewProduct = 104, WarriorUpgrade = 105, BuildingUpgrade = 106, PortEvent = 107, Task = 108, Boat = 109,
     DailyPower = 110, Explorer = 111, EquipEvolution = 112, SkillEvolution = 113, SevenDays = 701,
     SevenDaysGrade = 702, ChildMission = 801, Activity = 900, Deleted = 999)
// Flags that say how a mission guides the player.
//   TrySkip      guides the player faster, for example straight into a battle
//   NoIndicator  the player has to find some of the buttons without the guide hand
//   AutoDialog   the opening dialog appears by itself
//   FullMask     a mask covers everything but the button that the guide hand points at
ENUM(IndicatorType, None = 0, TrySkip = 1, NoIndicator = 2, AutoDialog = 4, FullMask = 8)
// The kinds of dialogs (DialogData::Type).
ENUM(DialogType, None = 0, Mission = 1, Task = 2, Pirate = 3)

// A mission: a step of the tutorial, a goal, or a daily or special task.
struct MissionData : WithResources5<ObjectData> {
  bool Deleted = false;
  // The mission that the player has to finish before this one. For the type ChildMission: the mission that it is a part
  // of.
  int ParentID = 0;
  int HomeGrade = 0;          // the mission does not begin before the tribe has this grade
  int IndicateTypeValue = 0;  // how the mission guides the player: flags of IndicatorType
  // A lesson (type Battle) is given in the battle for this task. A daily mission appears after the player has won this
  // task.
  int TaskID = 0;
  int TargetID = 0;                     // what the mission is about, usually the id of a level, product or building
  int TotalCount = 0;                   // how much the player has to do, such as the number of victories
  int Status = 0;                       // not used
  int Star1 = 0, Star2 = 0, Star3 = 0;  // progress needed for each star of a Main mission
  int DialogID = 0;                     // dialog at the beginning; 0 or less for none
  int FinishDialogID = 0;               // dialog between two stars of a Main mission; 0 or less for none
  // The kind of building that starts to send out warriors when the mission is finished.
  int NotifyBuilding = 2001;  // the wrecked cabin in the first battle

  MissionType MyType() const { return MissionType(Type); }
  // Despite its name: whether the mission's title can contain the name of its target, such as a building or a level.
  bool IsDynamicTargetNewbie() const;
  // Whether the mission belongs to the story or the tutorial.
  bool IsNewbieAce() const { return Type == MissionType::Story || Type == MissionType::Newbie; }
  // Whether all of these flags (IndicatorType) are set.
  bool ValidIndicateType(int itype) const { return (IndicateTypeValue & itype) == itype; }
  const ProductStacks& RewardList() const { return CachedStacks(m_resources, *this); }
  // Replaces the rewards, and writes them into the fields ResourceID1, ResourceNum1 and so on. With nullopt, reads the
  // rewards from these fields again.
  void SetRewardList(std::optional<ProductStacks> rewards);

  FIELDS(MissionData, Deleted, ParentID, HomeGrade, IndicateTypeValue, TaskID, TargetID, TotalCount, Status, Star1,
         Star2, Star3, DialogID, FinishDialogID, NotifyBuilding)
};

// A row of the table LocalData::TemplateList, which is still empty.
struct TemplateData : WithResources5<ObjectData> {
  bool Deleted = false;
  int ParentID = 0;
  int TaskID = 0;
  int TargetID = 0;
  int TotalCount = 0;
  int Status = 0;  // not used
  int Star1 = 0, Star2 = 0, Star3 = 0;
  int DialogID = 0;
  int FinishDialogID = 0;
  int NotifyBuilding = 2001;

  MissionType MyType() const { return MissionType(Type); }
  const ProductStacks& RewardList() const { return CachedStacks(m_resources, *this); }
  void SetRewardList(std::optional<ProductStacks> rewards);

  FIELDS(TemplateData, Deleted, ParentID, TaskID, TargetID, TotalCount, Status, Star1, Star2, Star3, DialogID,
         FinishDialogID, NotifyBuilding)
};

// One line of a dialog.
struct DialogData : ObjectData {
  int DialogID = 0;
  int RoleID = 0;  // the kind of avatar that speaks; 0 for the player's chief
  int TargetBuildingID = 0;
  bool FaceToLeft = false;
  bool BindCamera = false;
  bool AfterBattle = false;
  std::string Words;
  std::string Voice;

  DialogType MyType() const { return DialogType(Type); }

  FIELDS(DialogData, DialogID, RoleID, TargetBuildingID, FaceToLeft, BindCamera, AfterBattle, Words, Voice)
};
