#pragma once

#include <string>

// One line of a ranking: a tribe with its rank.
struct TribeRankInfo {
  int TribeInstID = 0;
  std::string Name;
  int Rank = 0;
  int Star = 0;
  int Grade = 0;
};
