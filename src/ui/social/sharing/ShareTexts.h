#pragma once

#include <string>
#include <string_view>

class ShareInst;

// The text and the picture for a share: a message to other players, such as "has got a new horse" or a call for help.
struct ShareText {
  // The text, with markup for colours. Empty if the message is of an unknown kind, or about an unknown object.
  std::string Info;
  std::string Name;        // the name of the horse, skill or other object that the message is about
  std::string_view Atlas;  // the folder of the picture
  std::string Icon;        // the name of the picture; if it is empty, the picture in the template stays
};

ShareText DescribeShare(const ShareInst& share);
