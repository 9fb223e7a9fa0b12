#include "model/account/UserOption.h"

#include "model/account/AccountInfo.h"
#include "platform/sound/Sound.h"
#include "platform/storage/Credentials.h"
#include "platform/storage/Preferences.h"

namespace {

void Save(bool& setting, bool value, std::string_view key) {
  setting = value;
  Preferences::SetInt(key, value);
  Preferences::Save();
}
void Save(float& setting, float value, std::string_view key) {
  setting = value;
  Preferences::SetFloat(key, value);
  Preferences::Save();
}
void Save(std::string& setting, const std::string& value, std::string_view key) {
  setting = value;
  Preferences::SetText(key, value);
  Preferences::Save();
}

// Adds the realm to the key of a setting: in the realm "Home", "Username" becomes "UsernameAtHome".
std::string KeyOfRealm(std::string key) { return UserOption::Realm.empty() ? key : key + "At" + UserOption::Realm; }

// If the settings contain a password, moves it to the system's keyring, or deletes it if the game is not allowed to
// remember it.
void MoveOldPasswordToKeyring(bool keeps_password) {
  if (!Preferences::Has("Password")) return;
  const std::string password = Preferences::Text("Password");
  if (!password.empty() && keeps_password) Credentials::Set("Password", password);
  Preferences::Delete("Password");
  Preferences::Save();
}

}  // namespace

// Reads the settings from the device, or their defaults if they were never saved. The language is always Chinese.
void UserOption::LoadPref() {
  // The setters also write the defaults to the settings file.
  SetLanguage("Chinese");
  SetRememberAccount(Preferences::Int("RememberAccount", 1));
  SetRememberPassword(Preferences::Int("RememberPassword", 1));
  SetInternet(Preferences::Int("Internet", 1));
  const bool is_owner = !OwnersKey.empty();  // has started the server together with the game
  // The login screen will suggest this name.
  SetUsername(is_owner ? LastPlayer : Preferences::Text(KeyOfRealm("Username")));
  MoveOldPasswordToKeyring(RememberPassword());
  SetEnableMusic(Preferences::Int("EnableMusic", 1));
  SetEnableSound(Preferences::Int("EnableSound", 1));
  SetEnableCornerMenu(Preferences::Int("EnableCornerMenu", 1));
  SetEnableDevelopMenu(Preferences::Int("EnableDevelopMenu", 1));
  SetAutoBattleHero(Preferences::Int("AutoBattleHero", 0));
  SetAutoBattleWarrior(Preferences::Int("AutoBattleWarrior", 0));
  SetAudioPitch(Preferences::Float("AudioPitchValue", 1));
  SetAudioVolume(Preferences::Float("AudioVolumeValue", 1));
  m_initialized = true;
}

void UserOption::SetInternet(bool value) { Save(m_access_internet, value, "Internet"); }
void UserOption::SetRememberAccount(bool value) { Save(m_rem_account, value, "RememberAccount"); }
void UserOption::SetRememberPassword(bool value) { Save(m_rem_password, value, "RememberPassword"); }
void UserOption::SetEnableMusic(bool value) { Save(m_enable_music, value, "EnableMusic"); }
void UserOption::SetEnableCornerMenu(bool value) { Save(m_enable_corner_menu, value, "EnableCornerMenu"); }
void UserOption::SetEnableDevelopMenu(bool value) { Save(m_enable_develop_menu, value, "EnableDevelopMenu"); }
void UserOption::SetAutoBattleWarrior(bool value) { Save(m_autobattle_warrior, value, "AutoBattleWarrior"); }
void UserOption::SetAutoBattleHero(bool value) { Save(m_autobattle_hero, value, "AutoBattleHero"); }
void UserOption::SetAutoDevelop(bool value) {
  Preferences::SetInt("AutoDevelop", value);
  Preferences::Save();
}
void UserOption::SetAudioVolume(float value) { Save(m_audiovolume, value, "AudioVolumeValue"); }
void UserOption::SetAudioPitch(float value) { Save(m_audiopitch, value, "AudioPitchValue"); }
void UserOption::SetLanguage(const std::string& value) { Save(m_language, value, "Language"); }
void UserOption::SetUsername(const std::string& value) { Save(m_username, value, KeyOfRealm("Username")); }

void UserOption::SetEnableSound(bool value) {
  m_enable_sound = value;
  if (m_initialized) OnSwitchMusic(value);  // not while LoadPref reads the settings
  Sound::SetMasterVolume(value ? 1 : 0);
  Save(m_enable_sound, value, "EnableSound");
  AccountInfo::OnEnableSound(value);
}

std::string UserOption::Password() const { return RememberPassword() ? Credentials::Get(KeyOfRealm("Password")) : ""; }
void UserOption::SetPassword(const std::string& value) { Credentials::Set(KeyOfRealm("Password"), value); }
