#pragma once

#include <string>

#include "platform/ui/Ui.h"

// One announcement on the board (see UILoginBoardcast).
class UIBoardcastMsg : public Component {
 public:
  // Fills the announcement. Returns the y coordinate of its lower edge, relative to the announcement itself.
  int Create(const std::string& title, const std::string& time, const std::string& content);

 private:
  Ref<Label> TitleLabel, TimeLabel, ContentLabel;
  FIELDS(UIBoardcastMsg, TitleLabel, TimeLabel, ContentLabel)
};
