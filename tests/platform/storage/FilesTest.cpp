/*
 * Tests how files are found, replaced and placed. Resources are looked up by name in a list of
 * folders, WriteFile replaces a file as a whole or not at all, and UserFolders derives its paths
 * from the environment when it is opened. The tests work in temporary folders and read the results
 * back from the disk.
 */
#include <gtest/gtest.h>

#include <cstdlib>

#include "platform/storage/Resources.h"
#include "platform/storage/UserFolders.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

TEST(Resources, AreReadFromTheFirstFolderThatHasThem) {
  const TemporaryFolder folder;
  folder.Write("over/Table.xml", "over");
  folder.Write("under/Table.xml", "under");
  folder.Write("under/Other.txt", "other");
  folder.Write("Secret.txt", "secret");
  Resources::SetFolders({folder.Path("over"), folder.Path("under")});
  // The name is given without its extension, and the earlier folder wins.
  EXPECT_EQ(Resources::Text("Table"), "over");
  EXPECT_EQ(Resources::Text("Other"), "other");
  // Secret.txt lies beside the two folders, so the names with ".." would reach it if they were
  // followed. An absolute path must not lead out of the folders either.
  for (auto name : {"", "None", "../Secret", "a/../../Secret", "/etc/hostname"}) {
    EXPECT_FALSE(Resources::Text(name)) << name;
  }
  Resources::SetFolders({"content"});
}

TEST(WriteFile, LeavesTheOldFileWhenItFails) {
  const TemporaryFolder folder;
  folder.Write("settings/old", "old");
  EXPECT_FALSE(WriteFile(folder.Path("settings"), "new"));  // fails, because a folder cannot be replaced by a file
  EXPECT_EQ(folder.Read("settings/old"), "old");
  // A failed attempt must not leave a half-finished file beside the old one.
  EXPECT_FALSE(std::filesystem::exists(folder.Path("settings.new")));
}

TEST(WriteFile, ReplacesTheFileThatALinkPointsTo) {
  const TemporaryFolder folder;
  folder.Write("real", "old");
  std::filesystem::create_symlink("real", folder.Path("link"));
  EXPECT_TRUE(WriteFile(folder.Path("link"), "new"));
  // If the link itself had been replaced, the real file would still hold "old".
  EXPECT_EQ(folder.Read("real"), "new");
}

TEST(UserFolders, AreThoseOfTheDesktopOrTheOneThatThePlayerChooses) {
  ::setenv("HOME", "/home/player", 1);
  ::setenv("XDG_CONFIG_HOME", "/config", 1);
  ::setenv("XDG_DATA_HOME", "relative", 1);  // counts as unset
  ::unsetenv("XDG_STATE_HOME");
  UserFolders::Open("game");
  EXPECT_EQ(UserFolders::Settings(), "/config/game");
  EXPECT_EQ(UserFolders::Data(), "/home/player/.local/share/game");
  EXPECT_EQ(UserFolders::Logs(), "/home/player/.local/state/game");

  const TemporaryFolder folder;
  UserFolders::Open("game", folder.Path("here"));
  // A chosen folder is used as it is, without the name of the game added to it.
  EXPECT_EQ(UserFolders::Settings(), folder.Path("here"));
  EXPECT_TRUE(UserFolders::WriteData("picture.png", "png"));
  EXPECT_TRUE(UserFolders::HasData("picture.png"));
  EXPECT_FALSE(UserFolders::WriteData("../picture.png", "png"));
  // This is where "../picture.png" would have ended up, seen from "here".
  EXPECT_FALSE(std::filesystem::exists(folder.Path("picture.png")));
}

}  // namespace
