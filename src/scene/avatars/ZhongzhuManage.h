#pragma once

#include <span>
#include <string_view>

// The races of avatars. Two of one race in a formation strengthen each other.
class ZhongzhuManage {
 public:
  struct Race {
    std::string_view Name;
    int BuffID;
    std::span<const int> AvatarIDs;

    bool Has(int avatar_id) const;
  };

  static const Race* FindRace(int avatar_id);               // null for an avatar of none
  static std::string_view IDToZhongzhuName(int avatar_id);  // "" likewise
};
