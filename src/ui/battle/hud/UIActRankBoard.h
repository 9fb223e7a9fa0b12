#pragma once

#include <map>
#include <string>

#include "platform/ui/Lists.h"

class UIActRankItem;

// Who has done the most damage in the activity, while it is fought.
class UIActRankBoard : public Component {
 public:
  void AddRankDatas(int activity_proto_id, const std::string& name, int value);  // on top of what he has
  void Clear();

 private:
  Template<UIActRankItem> PrefabRankItem;

  std::map<std::string, int> m_total_datas;
  RowList<UIActRankItem> m_rank_item_list;

  FIELDS(UIActRankBoard, PrefabRankItem)
};
