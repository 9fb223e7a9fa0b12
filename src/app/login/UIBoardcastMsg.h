#pragma once

#include <string>

#include "platform/ui/Ui.h"

// One announcement on the board.
class UIBoardcastMsg : public Component {
 public:
  // Gives the y of its lower edge.
  int Create(const std::string& title, const std::string& time, const std::string& content);

 private:
  Ref<Label> TitleLabel, TimeLabel, ContentLabel;
  FIELDS(UIBoardcastMsg, TitleLabel, TimeLabel, ContentLabel)
};
