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

// Writes numbers, times and grades in the words of the game. Common derives from this class, so that callers write
// Common::GetTimeStringBySeconds(61).
class CommonTexts {
 public:
  static std::string GetTimeStringBySeconds(int seconds);  // in at most two units, such as "1 day 3 hours"
  // The same, followed by the tenths of the last second. Whole seconds, and times that end in a whole minute, have
  // none.
  static std::string GetTimeStringByMilliseconds(float seconds);
  static std::string GetTimeStringFromNow(DateTime time);  // such as "3 days ago", by the clock of the servers
  static std::string GetSecondsString(float seconds);
  static std::string GetDateString(DateTime date);
  static std::string GetDateStringShort(DateTime date);

  // These write "3/10", with the first number in colour.
  static std::string GetMaxString(int cur, int max);                 // green below the limit, red at it
  static std::string GetNeedNumStringLine(int needs, int currents);  // red if the player has too little
  static std::string GetRemainNumStringLine(int remain, int max);    // green while something is left, else red

  // The colour in which a thing of that level is shown.
  static LevelColor GetColorDataByLevel(int level);
  static Color GetColorByLevel(int level);
  static const std::string& GetColorNameByLevel(int level);

  static std::string GetRomanNumber(int number);
  static std::string GetChapterTitle(int id);
  static std::string GetChapterTaskIcon(const TaskData& task);
  static const std::string& GetCombatDefenseMessage(const CombatInst& combat, bool is_win);

  static float GetAngle(Vec2 from, Vec2 to);  // in degrees, positive counter-clockwise

  // The attributes that a piece of equipment adds at that grade, as numbers and as one line of text.
  static std::vector<std::pair<AttribType, int>> GetEquipAttribs(const EquipData& equip, int grade);
  static std::string GetEquipAttribsText(const EquipData& equip, int grade);
};
