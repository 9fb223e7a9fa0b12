/*
 * Finds an avatar's race by searching fixed ID lists in table order; the name lookup builds on
 * FindRace and turns its null into an empty name.
 */
#include "scene/avatars/ZhongzhuManage.h"

#include <algorithm>

namespace {

constexpr int MoZhuIds[] = {100102, 100105, 100107, 100213, 100220, 100310,
                            100311, 100312, 100106, 100216, 100316, 100601};
constexpr int ShouZhuIds[] = {100217, 100218, 100219, 100307, 100313, 100314};
constexpr int LongZhuIds[] = {100400, 100401, 100402, 100403, 100404};
constexpr int RenZhuIds[] = {100500, 100501, 100503, 100504, 100506, 100508, 100509, 100510, 100702};

// Each row only views its ID array, and FindRace hands out pointers into this table, so both need
// static storage.
constexpr ZhongzhuManage::Race Races[] = {
    {"魔族", 6015, MoZhuIds},    // demons
    {"兽族", 6047, ShouZhuIds},  // beasts
    {"龙族", 5032, LongZhuIds},  // dragons
    {"人族", 6005, RenZhuIds},   // humans
};

}  // namespace

bool ZhongzhuManage::Race::Has(int avatar_id) const { return std::ranges::count(AvatarIDs, avatar_id) > 0; }

const ZhongzhuManage::Race* ZhongzhuManage::FindRace(int avatar_id) {
  // The first matching row wins: 100601 is in MoZhuIds, so the search stops at the row with BuffID
  // 6015.
  const Race* found = std::ranges::find_if(Races, [&](const Race& each) { return each.Has(avatar_id); });
  return found == std::end(Races) ? nullptr : found;
}

std::string_view ZhongzhuManage::IDToZhongzhuName(int avatar_id) {
  const Race* race = FindRace(avatar_id);
  return race ? race->Name : "";
}
