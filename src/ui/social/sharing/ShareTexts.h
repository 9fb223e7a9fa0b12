#pragma once

#include <string>
#include <string_view>

class ShareInst;

// How a share is told.
struct ShareText {
  std::string Info;  // with colours; empty for a kind that has no text, or a row that no table knows
  std::string Name;  // of the row that it is about
  std::string_view Atlas;
  std::string Icon;  // empty: that of the template
};

ShareText DescribeShare(const ShareInst& share);
