#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"

class AvatarInst;
class TribeInst;

// Short texts about one improvement of a warrior. Each has the form "text;row ID of the warrior", and the first one
// also ends in ";NEW".
using DevelopTips = std::vector<std::string>;

// One improvement of a warrior that the tribe can pay for.
struct DevelopStep {
  enum class Kind { Star, Evolution, Level, Items, Skill };  // in the order of preference

  Kind What = Kind::Star;
  AvatarInst* Warrior = nullptr;
  int TargetGrade = 0;     // for Kind::Level: the grade that the warrior reaches
  ProductStacks Products;  // for Kind::Level the souls, and for Kind::Items the items that are spent
  int SkillID = 0;         // for Kind::Skill: the skill that is upgraded

  // Finds an improvement for the first warrior in the formation that can be improved. Also fills formation_proto_ids
  // with the row IDs of all warriors in the formation.
  static std::optional<DevelopStep> Find(TribeInst& tribe, std::vector<int>& formation_proto_ids);

  // Improves the warrior and informs the server. `tips` stays empty for a new star or an evolution, which the server
  // has to confirm first.
  PendingRequest Take(DevelopTips& tips) const;
  static DevelopTips TipsOfStar(const AvatarInst& warrior);
  static DevelopTips TipsOfEvolution(const AvatarInst& warrior);
};
