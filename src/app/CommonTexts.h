#pragma once

#include <map>
#include <string>
#include <utility>
#include <vector>

#include "data/rows/AvatarRows.h"
#include "data/rows/EquipRows.h"
#include "platform/base/DateTime.h"
#include "platform/base/Math.h"

class CombatInst;
struct TaskData;

// How the game writes numbers, times and grades. Part of Common: Common::GetTimeStringBySeconds(61).
class CommonTexts {
 public:
  // In two units at most: 1 day and 3 hours.
  static std::string GetTimeStringBySeconds(int seconds);
  static std::string GetTimeStringByMilliseconds(float seconds);  // with a tenth, unless it ends in whole minutes
  static std::string GetTimeStringFromNow(DateTime time);         // "3 days ago", by the servers' clock
  static std::string GetSecondsString(float seconds);
  static std::string GetDateString(DateTime date);
  static std::string GetDateStringShort(DateTime date);

  // Counts in colours: green for what is left, red for what is short.
  static std::string GetMaxString(int cur, int max);
  static std::string GetNeedNumStringLine(int needs, int currents);
  static std::string GetRemainNumStringLine(int remain, int max);

  static LevelColor GetColorDataByLevel(int level);
  static Color GetColorByLevel(int level);
  static const std::string& GetColorNameByLevel(int level);

  static std::string GetRomanNumber(int number);
  static std::string GetChapterTitle(int id);
  static std::string GetChapterTaskIcon(const TaskData& task);  // the same for a task every time
  static const std::string& GetCombatDefenseMessage(const CombatInst& combat, bool is_win);

  // In degrees, positive counter-clockwise.
  static float GetAngle(Vec2 from, Vec2 to);

  // What a piece of equipment is worth at a grade, in the order of its description.
  static std::vector<std::pair<AttribType, int>> GetEquipAttribs(const EquipData& equip, int grade);
  static std::string GetEquipAttribsText(const EquipData& equip, int grade);
};
