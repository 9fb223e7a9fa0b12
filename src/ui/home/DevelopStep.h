#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"

class AvatarInst;
class TribeInst;

using DevelopTips = std::vector<std::string>;  // each is "text;row ID of the warrior"; ";NEW" marks the first one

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

  // Takes the step and informs the server. Fills `tips`, unless the step is a new star or an evolution: the server
  // decides about these, and their tips are written after its reply.
  PendingRequest Take(DevelopTips& tips) const;
  static DevelopTips TipsOfStar(const AvatarInst& warrior);
  static DevelopTips TipsOfEvolution(const AvatarInst& warrior);
};
