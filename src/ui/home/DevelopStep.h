#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"

class AvatarInst;
class TribeInst;

using DevelopTips = std::vector<std::string>;

// One thing that can be done for a warrior from the tribe's stock.
struct DevelopStep {
  enum class Kind { Star, Evolution, Level, Items, Skill };  // in the order in which they are looked for

  Kind What = Kind::Star;
  AvatarInst* Warrior = nullptr;
  int TargetGrade = 0;
  ProductStacks Products;  // the souls or the items that it takes
  int SkillID = 0;

  // For the first warrior of the formation that can do anything. group_ids gets the kinds of all that stand there.
  static std::optional<DevelopStep> Find(TribeInst& tribe, std::vector<int>& group_ids);

  // Asks the server. A star and an evolution come with the answer; the rest is done here at once, and gives its tips.
  PendingRequest Take(DevelopTips& tips) const;
  static DevelopTips TipsOfStar(const AvatarInst& warrior);
  static DevelopTips TipsOfEvolution(const AvatarInst& warrior);
};
