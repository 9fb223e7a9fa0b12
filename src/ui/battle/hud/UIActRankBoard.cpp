#include "ui/battle/hud/UIActRankBoard.h"

#include "platform/base/Number.h"
#include "ui/common/UIActRankItem.h"

COMPONENT(UIActRankBoard)

// Adds damage to a player's total and moves him up in the ranking, which shows only the best players.
void UIActRankBoard::AddRankDatas(int activity_proto_id, const std::string& name, int value) {
  constexpr std::size_t MostLines = 6;  // more would cover the warriors
  constexpr float LineHeight = 26;
  const int total = AddSaturating(m_total_datas[name], value);
  m_total_datas[name] = total;
  RowList<UIActRankItem>& lines = m_rank_item_list;

  // Finds the player's line, or adds a new one. On a full board, he gets the last line if he has done more damage than
  // the player who is there.
  std::size_t place = 0;
  while (place < lines.size() && lines[place]->ActName != name) ++place;
  if (place == MostLines) {
    --place;
    if (lines[place]->ActValue >= total) return;
  } else if (place == lines.size()) {
    UIActRankItem* added = lines.Add(PrefabRankItem, &Object());
    if (!added) return;
    // The value of player_win only affects rewards, which this board does not show.
    added->Create(activity_proto_id, /*player_win=*/true, static_cast<int>(place) + 1, name, total);
    added->Object().Position.y = -LineHeight * static_cast<float>(place);
  }

  // Moves the names and values of weaker players one line down, until the line for this player's rank is free.
  for (; place > 0 && lines[place - 1]->ActValue < total; --place) {
    lines[place]->SetName(lines[place - 1]->ActName);
    lines[place]->SetValue(lines[place - 1]->ActValue);
  }
  lines[place]->SetName(name);
  lines[place]->SetValue(total);
}

void UIActRankBoard::Clear() {
  m_total_datas.clear();
  m_rank_item_list.Clear();
}
