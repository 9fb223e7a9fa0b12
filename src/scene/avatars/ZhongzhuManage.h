#pragma once

#include <span>
#include <string_view>

// The races of avatars, such as demons and dragons. In battle, an avatar gets the buff of its race if its tribe's
// formation has at least two avatars of that race.
class ZhongzhuManage {
 public:
  struct Race {
    std::string_view Name;
    int BuffID;
    std::span<const int> AvatarIDs;

    bool Has(int avatar_id) const;
  };

  static const Race* FindRace(int avatar_id);               // null if the avatar belongs to no race
  static std::string_view IDToZhongzhuName(int avatar_id);  // the name of the race, or ""
};
