/*
 * Checks how the player's settings, name and password are loaded, saved and kept apart. UserOption
 * reads its values in LoadPref() and its setters save changes, with passwords in Credentials and
 * the rest in Preferences. AccountInfo holds the shared UserOption and caches a name and password
 * until they are saved. Both stores outlive a UserOption, so a second object or another LoadPref()
 * acts as the next start of the game.
 */
#include <gtest/gtest.h>

#include "model/account/AccountInfo.h"
#include "model/account/UserOption.h"
#include "platform/storage/Credentials.h"
#include "platform/storage/Preferences.h"

namespace {

// Each test starts like a new installation, without saved settings.
class Settings : public testing::Test {
 protected:
  // The shared options and both stores would otherwise leak into the next test. Realm and
  // OwnersKey are not reset here, so a test that sets them has to restore them.
  ~Settings() override {
    AccountInfo::Option() = UserOption();
    Preferences::Open("");
    Credentials::Set("Password", "");
  }
};

TEST_F(Settings, TheFirstStartSavesTheDefaults) {
  UserOption option;
  option.LoadPref();
  EXPECT_TRUE(option.EnableSound());
  EXPECT_FALSE(option.AutoBattleHero());
  for (const char* key : {"Internet", "RememberAccount", "RememberPassword", "EnableMusic", "EnableSound",
                          "EnableCornerMenu", "EnableDevelopMenu", "AutoBattleHero", "AutoBattleWarrior",
                          "AudioPitchValue", "AudioVolumeValue", "Language", "Username"}) {
    EXPECT_TRUE(Preferences::Has(key)) << key;
  }
  // AutoDevelop is the exception: it is not saved, so it is off again at the next start, as the
  // next test shows.
  EXPECT_FALSE(Preferences::Has("AutoDevelop"));
}

TEST_F(Settings, SettingsAreStillThereAtTheNextStart) {
  UserOption option;
  option.LoadPref();
  option.SetEnableMusic(false);
  option.SetAudioVolume(0.25f);
  option.SetAutoDevelop(true);
  UserOption next;
  next.LoadPref();
  EXPECT_FALSE(next.EnableMusic());
  // 0.25 has an exact binary form, so the comparison needs no tolerance.
  EXPECT_EQ(next.AudioVolume(), 0.25f);
  EXPECT_FALSE(next.AutoDevelop());
}

TEST_F(Settings, APasswordOfAnOldVersionMovesToTheKeyring) {
  Preferences::SetText("Password", "secret");
  UserOption option;
  option.LoadPref();
  EXPECT_FALSE(Preferences::Has("Password"));
  EXPECT_EQ(option.Password(), "secret");
  // Forgetting the password takes effect in the saved data, which the second LoadPref() reads back
  // as empty.
  option.SetRememberPassword(false);
  option.LoadPref();
  EXPECT_EQ(option.Password(), "");
}

TEST_F(Settings, TheSoundSwitchChangesTheMusicOnlyAfterLoading) {
  struct Ear : Listener {
    int Switched = 0, Told = 0;
  } ear;
  ear.Listen(UserOption::OnSwitchMusic, [&] { ++ear.Switched; });
  ear.Listen(AccountInfo::OnEnableSound, [&] { ++ear.Told; });
  UserOption option;
  option.LoadPref();
  // Loading reports the state of the sound once but must not switch the music. Only the later
  // change does that.
  EXPECT_EQ(ear.Switched, 0);
  EXPECT_EQ(ear.Told, 1);
  option.SetEnableSound(false);
  EXPECT_EQ(ear.Switched, 1);
}

TEST_F(Settings, NameAndPasswordAreSavedOnlyIfThePlayerWantsThat) {
  AccountInfo::CacheAccountInfo("name", "secret");
  AccountInfo::Option().SetRememberAccount(true);
  AccountInfo::Option().SetRememberPassword(false);
  AccountInfo::SaveCachedNameAndPassword();
  EXPECT_EQ(Preferences::Text("Username"), "name");
  EXPECT_EQ(Credentials::Get("Password"), "");
}

TEST_F(Settings, AnAccountOfTheSandboxDoesNotOverwriteTheRealOne) {
  AccountInfo::CacheAccountInfo("name", "secret");
  AccountInfo::SaveCachedNameAndPassword();
  // Another realm has its own saved name and password, so both are empty at first, though the real
  // account has just been saved.
  UserOption::Realm = "Home";
  AccountInfo::Option().LoadPref();
  EXPECT_EQ(AccountInfo::Option().Username() + AccountInfo::Option().Password(), "");
  AccountInfo::CacheAccountInfo("player1000", "other");
  AccountInfo::SaveCachedNameAndPassword();
  UserOption::OwnersKey = "key";
  UserOption::LastPlayer = "player1001";
  AccountInfo::Option().LoadPref();
  // If the sandbox was started together with the game (OwnersKey is set), Username() returns LastPlayer, not the saved
  // name.
  EXPECT_EQ(AccountInfo::Option().Username(), "player1001");
  // Leaves the sandbox again. The real name and password must have survived what was saved in the
  // other realm.
  UserOption::Realm = UserOption::OwnersKey = "";
  AccountInfo::Option().LoadPref();
  EXPECT_EQ(AccountInfo::Option().Username(), "name");
  EXPECT_EQ(AccountInfo::Option().Password(), "secret");
}

}  // namespace
