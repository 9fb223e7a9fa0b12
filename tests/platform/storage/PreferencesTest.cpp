/*
 * Tests that settings survive a restart and that a damaged file costs as little as possible.
 * Values are changed in memory and reach the disk through Save. The tests call Finish before they
 * look at the file or open it again. Whatever stands in the way of a readable file is renamed and
 * not deleted.
 */
#include <gtest/gtest.h>

#include "platform/storage/Preferences.h"
#include "tests/platform/LogWatch.h"
#include "tests/platform/TemporaryFolder.h"

namespace {

// Closes the settings and reads them again, as if the program had been restarted.
void Restart(const std::string& path) {
  Preferences::Finish();
  Preferences::Open("");
  Preferences::Open(path);
}

TEST(Preferences, AreTheSameInTheNextRun) {
  const TemporaryFolder folder;
  const std::string path = folder.Path("made/on/the/way/settings");
  // Holds characters that could break a file with one "name = value" on each line. A backslash
  // followed by n must also stay different from a real line break.
  const std::string name = "\"酋长\" = \\n\n\r #1";
  Preferences::Open(path);
  Preferences::SetInt("EnableSound", -1);
  Preferences::SetFloat("AudioVolumeValue", 0.1f);
  Preferences::SetFloat("AudioPitchValue", 1);
  Preferences::SetText("Username", name);
  Preferences::SetText("Password", "x");
  Preferences::Save();
  Preferences::Delete("Password");
  Preferences::Save();
  // No Save follows, and Finish does not make up for it, so this value must be gone after the
  // restart.
  Preferences::SetInt("NeverSaved", 1);

  Restart(path);
  EXPECT_EQ(Preferences::Int("EnableSound"), -1);
  // Compared exactly, so the text in the file needs enough digits to give back the same float.
  EXPECT_EQ(Preferences::Float("AudioVolumeValue"), 0.1f);
  EXPECT_EQ(Preferences::Float("AudioPitchValue"), 1);
  EXPECT_EQ(Preferences::Text("Username"), name);
  EXPECT_FALSE(Preferences::Has("Password"));
  EXPECT_FALSE(Preferences::Has("NeverSaved"));
  // A value of another type counts as missing, so the given default is returned.
  EXPECT_EQ(Preferences::Int("Username", 7), 7);
  EXPECT_EQ(Preferences::Text("EnableSound", "none"), "none");
}

TEST(Preferences, ReadTheValidLinesOfADamagedFileAndRenameIt) {
  const TemporaryFolder folder;
  const std::string damaged = "EnableSound = 0\nAudioVol\x00\xFF\n";
  const std::string path = folder.Write("settings", damaged);
  // The first name for a damaged file is taken, so the next number has to be used.
  folder.Write("settings.damaged1", "an older one");
  const LogWatch log;
  Preferences::Open(path);
  EXPECT_EQ(Preferences::Int("EnableSound", 1), 0);
  Preferences::Finish();
  EXPECT_EQ(folder.Read("settings"), "EnableSound = 0\n");
  EXPECT_EQ(folder.Read("settings.damaged1"), "an older one");
  EXPECT_EQ(folder.Read("settings.damaged2"), damaged);
  EXPECT_EQ(log.Count(), 1);
}

TEST(Preferences, RenameAFolderThatIsInTheWay) {
  const TemporaryFolder folder;
  folder.Write("settings/inside", "kept");
  Preferences::Open(folder.Path("settings"));
  Preferences::SetInt("EnableSound", 1);
  Preferences::Save();
  Preferences::Finish();
  // The file can be written only because the folder of that name was moved away, with its
  // contents.
  EXPECT_EQ(folder.Read("settings"), "EnableSound = 1\n");
  EXPECT_EQ(folder.Read("settings.damaged1/inside"), "kept");
}

}  // namespace
