#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "net/protocol/PendingRequest.h"

class AvatarInst;
class TribeInst;

// Short texts about improvements of warriors, each with the warrior's row ID: "text;100500". The first text about an
// improvement also ends in ";NEW".
using DevelopTips = std::vector<std::string>;

// One improvement of a warrior that the tribe can pay for.
struct DevelopStep {
  enum class Kind { Star, Evolution, Level, Items, Skill };  // in the order of preference

  Kind What = Kind::Star;
  AvatarInst* Warrior = nullptr;
  int TargetGrade = 0;     // for Kind::Level: the warrior's new grade
  ProductStacks Products;  // what is spent: souls for Kind::Level, items for Kind::Items
  int SkillID = 0;         // for Kind::Skill: the skill that is upgraded

  // Finds an improvement for the first warrior in the formation that can be improved. Also fills formation_proto_ids
  // with the row IDs of all warriors in the formation.
  static std::optional<DevelopStep> Find(TribeInst& tribe, std::vector<int>& formation_proto_ids);

  // Improves the warrior, informs the server, and fills `tips` with texts for the player. A new star or an evolution is
  // only requested from the server, and `tips` stays empty.
  PendingRequest Take(DevelopTips& tips) const;
  static DevelopTips TipsOfStar(const AvatarInst& warrior);
  static DevelopTips TipsOfEvolution(const AvatarInst& warrior);
};
