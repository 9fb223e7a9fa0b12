#pragma once

#include <map>
#include <string>

#include "platform/ui/Lists.h"

class UIActRankItem;

// The players who have done the most damage to the boss of an activity. Shown during the battle.
class UIActRankBoard : public Component {
 public:
  // Adds damage to the total of the player with this name.
  void AddRankDatas(int activity_proto_id, const std::string& name, int value);
  void Clear();

 private:
  Template<UIActRankItem> PrefabRankItem;

  std::map<std::string, int> m_total_datas;
  RowList<UIActRankItem> m_rank_item_list;

  FIELDS(UIActRankBoard, PrefabRankItem)
};
