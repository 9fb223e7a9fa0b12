#pragma once

#include <string>

#include "data/rows/TaskRows.h"
#include "platform/ui/Ui.h"

class Avatar;
class GameBehaviour;

// A line with one objective of a level, such as "lose at most 5 warriors". Each met objective earns a star. The line
// itself counts what happens in the battle, and its star is bright while the objective is met.
class UIStarRuleItem : public Component {
 public:
  // `rule` is a StarRule. `target` is the ID of the table row of the avatars that count, such as spearmen. If it is 0,
  // all avatars count or, if the objective is to send out units, all except heroes. `value` is the least number that is
  // needed, such as 5 kills or 50 % of the home's hit points, or the most losses that are allowed.
  void Create(int rule, int target, int value);

  StarRule MyStarRule;
  bool Finished() const;
  int CurValue() const { return m_cur_value; }
  std::string StarRuleTitle() const;

 private:
  void Step(float seconds) override;
  void ListenToBattle();
  void OnAvatarSpawn(Avatar& unit);
  void OnAvatarTakeDamage(Avatar& avatar, float damage, GameBehaviour* attacker);
  bool IsTarget(const GameBehaviour* unit) const;
  void SetValue(int value);
  std::string CountText() const;
  std::string TextOf(std::string_view key_prefix, const std::string& amount) const;

  int m_target_id = 0, m_target_value = 0, m_cur_value = 0;

  Ref<Sprite> UISpriteStar;
  Ref<Label> UILabelTitle, UILabelTarget, UILabelValue;

  FIELDS(UIStarRuleItem, UISpriteStar, UILabelTarget, UILabelValue)
  OPTIONAL_FIELDS(UIStarRuleItem, UILabelTitle)
};
