#pragma once

#include "battle/BattleManager.h"
#include "model/base/CommonManager.h"
#include "scene/avatars/Avatar.h"
#include "scene/avatars/AvatarManager.h"
#include "tests/support/Play.h"

// A running battle without tribes, buildings and a time limit, on a strip from -700 to 700. Tests create the avatars.
class OnField : public Play, public Listener {
 protected:
  static constexpr int Chief = 901, Spearman = 100500, Archer = 100501, StoneBear = 100217, DrakeRider = 100400,
                       Sailor = 2001, Captain = 2003, Worker = 910, MoneyChest = 1001;

  OnField();
  ~OnField() override;

  static BattleManager& Battle() { return *BattleManager::Instance; }
  static AvatarInst& Record(int proto_id, int grade = 1);
  static Avatar& Put(const AvatarInst& record, const AvatarSetup& setup);
  static Avatar& Standing(int proto_id, int team, float x) {
    return Put(Record(proto_id), {.Team = team, .StartPos = {x, 0, 0}});
  }
  static Avatar& Fighter(int proto_id, int team, float x) {
    return Put(Record(proto_id), {.Pooled = true, .Team = team, .HasAI = true, .StartPos = {x, 0, 0}});
  }
  static void Hit(Avatar& target, float damage) { target.TakeDamage(damage, 0, nullptr, nullptr, false); }

  // Runs the game until the condition is met. Returns false if that takes longer than the given time.
  template <class Condition>
  static bool RunUntil(const Condition& condition, float seconds = 30) {
    for (const double end = Engine::Time() + seconds; !condition() && Engine::Time() < end;) Frame();
    return condition();
  }
};
