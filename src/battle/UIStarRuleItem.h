#pragma once

#include <string>

#include "data/rows/TaskRows.h"
#include "platform/ui/Ui.h"

class Avatar;
class GameBehaviour;

// One condition for a star. It counts by itself what happens in the battle, and is lit while it is met.
class UIStarRuleItem : public Component {
 public:
  void Create(int rule, int target, int value);  // the target is an avatar's row, or 0 for any

  StarRule MyStarRule;
  bool Finished() const;
  int CurValue() const { return m_cur_value; }
  std::string StarRuleTitle() const;

 private:
  void Step(float seconds) override;
  void ListenToBattle();
  void OnAvatarTakeDamage(Avatar& avatar, float damage, GameBehaviour* attacker);
  bool IsMeant(const GameBehaviour* who) const;
  void SetValue(int value);
  std::string CountText() const;
  std::string TextOf(std::string_view key_prefix, const std::string& amount) const;

  int m_target_id = 0, m_target_value = 0, m_cur_value = 0;

  Ref<Sprite> UISpriteStar;
  Ref<Label> UILabelTitle, UILabelTarget, UILabelValue;

  FIELDS(UIStarRuleItem, UISpriteStar, UILabelTarget, UILabelValue)
  OPTIONAL_FIELDS(UIStarRuleItem, UILabelTitle)
};
