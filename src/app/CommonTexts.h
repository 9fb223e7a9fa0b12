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

// Turns numbers, times and grades into texts for the player. Common derives from this class, so that callers write
// Common::GetTimeStringBySeconds(61).
class CommonTexts {
 public:
  static std::string GetTimeStringBySeconds(int seconds);  // in at most two units, such as "1 day 3 hours"
  // Despite its name, takes seconds. For example, 5.3 becomes "5秒3".
  static std::string GetTimeStringByMilliseconds(float seconds);
  static std::string GetTimeStringFromNow(DateTime time);  // such as "3 days ago", by the clock of the servers
  static std::string GetSecondsString(float seconds);
  static std::string GetDateString(DateTime date);
  static std::string GetDateStringShort(DateTime date);

  // These write two numbers, such as "3/10". The colour of the first number is:
  static std::string GetMaxString(int cur, int max);                 // green below the limit, else red
  static std::string GetNeedNumStringLine(int needs, int currents);  // red if the player has too little
  static std::string GetRemainNumStringLine(int remain, int max);    // green while something is left, else red

  // Each range of levels has a colour. These functions return the colour as an enumerator, as RGB values and as a word.
  static LevelColor GetColorDataByLevel(int level);
  static Color GetColorByLevel(int level);
  static const std::string& GetColorNameByLevel(int level);

  static std::string GetRomanNumber(int number);
  static std::string GetChapterTitle(int id);
  static std::string GetChapterTaskIcon(const TaskData& task);
  static const std::string& GetCombatDefenseMessage(const CombatInst& combat, bool is_win);

  static float GetAngle(Vec2 from, Vec2 to);  // in degrees, positive counter-clockwise

  // The attributes that a piece of equipment adds when it has the given grade. The first function returns them as
  // numbers, the second one as a line of text.
  static std::vector<std::pair<AttribType, int>> GetEquipAttribs(const EquipData& equip, int grade);
  static std::string GetEquipAttribsText(const EquipData& equip, int grade);
};
