#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace {

// Includes point down or stay in their room; see docs/architecture.md. Of two folders that match, the first holds.
struct Room {
  std::string_view Folder;
  int Floor;
};
constexpr Room Rooms[] = {{"platform/", 0},     {"data/", 1},      {"net/transport/", 1},  {"model/", 2},
                          {"net/protocol/", 3}, {"app/", 4},       {"scene/", 5},          {"world/", 5},
                          {"battle/", 5},       {"ui/common/", 6}, {"missions/kinds/", 8}, {"missions/", 6},
                          {"ui/", 7},           {"main.cpp", 9}};

int FloorOf(std::string_view path) {
  for (const Room& each : Rooms) {
    if (path.starts_with(each.Folder)) return each.Floor;
  }
  ADD_FAILURE() << path << " lies in no room";
  return 0;
}

TEST(OrderOfFolders, NoIncludePointsUp) {
  constexpr std::string_view Include = "#include \"";
  int includes = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    const std::string file = entry.path().lexically_relative("src").string();
    std::ifstream text(entry.path());
    for (std::string line; std::getline(text, line);) {
      if (!line.starts_with(Include)) continue;
      ++includes;
      EXPECT_LE(FloorOf(std::string_view(line).substr(Include.size())), FloorOf(file)) << file << ": " << line;
    }
  }
  EXPECT_GT(includes, 0);
}

}  // namespace
