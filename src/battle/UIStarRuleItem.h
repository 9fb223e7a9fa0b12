#pragma once

#include <string>

#include "data/rows/TaskRows.h"
#include "platform/ui/Ui.h"

class Avatar;
class GameBehaviour;

// A line with one objective of a level, such as "lose at most 5 warriors". Its star is bright while the objective is
// met.
class UIStarRuleItem : public Component {
 public:
  // `value` is the goal, such as how many enemies to kill. If `target` is not 0, only avatars with this ProtoID count.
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
