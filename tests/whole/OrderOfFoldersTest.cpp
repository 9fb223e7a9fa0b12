#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <string>

namespace {

// The layers of src/, as in docs/architecture.md. A file may only include files of its own or a lower layer. If several
// rows match a path, the first one counts.
struct FolderLayer {
  std::string_view Folder;
  int Layer;
};
constexpr FolderLayer FolderLayers[] = {{"platform/", 0},  {"data/", 1},           {"net/transport/", 1},
                                        {"model/", 2},     {"net/protocol/", 3},   {"app/", 4},
                                        {"scene/", 5},     {"world/", 5},          {"battle/", 5},
                                        {"ui/common/", 6}, {"missions/kinds/", 8}, {"missions/", 6},
                                        {"ui/", 7},        {"main.cpp", 9}};

int LayerOf(std::string_view path) {
  for (const FolderLayer& each : FolderLayers) {
    if (path.starts_with(each.Folder)) return each.Layer;
  }
  ADD_FAILURE() << path << " belongs to no layer";
  return 0;
}

// Compares the layer of each file in src/ with the layers of the files that it includes.
TEST(OrderOfFolders, NoFileIncludesAHigherLayer) {
  constexpr std::string_view Include = "#include \"";
  int includes = 0;
  for (const auto& entry : std::filesystem::recursive_directory_iterator("src")) {
    if (!entry.is_regular_file()) continue;
    const std::string file = entry.path().lexically_relative("src").string();
    std::ifstream text(entry.path());
    for (std::string line; std::getline(text, line);) {
      if (!line.starts_with(Include)) continue;
      ++includes;
      EXPECT_LE(LayerOf(std::string_view(line).substr(Include.size())), LayerOf(file)) << file << ": " << line;
    }
  }
  EXPECT_GT(includes, 0);
}

}  // namespace
