#include "model/account/UserOption.h"

#include "model/account/AccountInfo.h"
#include "platform/sound/Sound.h"
#include "platform/storage/Credentials.h"
#include "platform/storage/Preferences.h"

namespace {

void Keep(bool& setting, bool value, std::string_view key) {
  setting = value;
  Preferences::SetInt(key, value);
  Preferences::Save();
}
void Keep(float& setting, float value, std::string_view key) {
  setting = value;
  Preferences::SetFloat(key, value);
  Preferences::Save();
}
void Keep(std::string& setting, const std::string& value, std::string_view key) {
  setting = value;
  Preferences::SetText(key, value);
  Preferences::Save();
}

std::string OfRealm(std::string key) { return UserOption::Realm.empty() ? key : key + "At" + UserOption::Realm; }

}  // namespace

void UserOption::LoadPref() {
  // Each setting is written back as it is read, so that the file names them all.
  SetLanguage("Chinese");
  SetRememberAccount(Preferences::Int("RememberAccount", 1));
  SetRememberPassword(Preferences::Int("RememberPassword", 1));
  SetInternet(Preferences::Int("Internet", 1));
  SetUsername(OwnersKey.empty() ? Preferences::Text(OfRealm("Username")) : LastPlayer);
  if (Preferences::Has("Password")) {
    const std::string password = Preferences::Text("Password");
    if (!password.empty() && RememberPassword()) Credentials::Set("Password", password);
    Preferences::Delete("Password");
    Preferences::Save();
  }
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

void UserOption::SetInternet(bool value) { Keep(m_access_internet, value, "Internet"); }
void UserOption::SetRememberAccount(bool value) { Keep(m_rem_account, value, "RememberAccount"); }
void UserOption::SetRememberPassword(bool value) { Keep(m_rem_password, value, "RememberPassword"); }
void UserOption::SetEnableMusic(bool value) { Keep(m_enable_music, value, "EnableMusic"); }
void UserOption::SetEnableCornerMenu(bool value) { Keep(m_enable_corner_menu, value, "EnableCornerMenu"); }
void UserOption::SetEnableDevelopMenu(bool value) { Keep(m_enable_develop_menu, value, "EnableDevelopMenu"); }
void UserOption::SetAutoBattleWarrior(bool value) { Keep(m_autobattle_warrior, value, "AutoBattleWarrior"); }
void UserOption::SetAutoBattleHero(bool value) { Keep(m_autobattle_hero, value, "AutoBattleHero"); }
void UserOption::SetAutoDevelop(bool value) {
  Preferences::SetInt("AutoDevelop", value);
  Preferences::Save();
}
void UserOption::SetAudioVolume(float value) { Keep(m_audiovolume, value, "AudioVolumeValue"); }
void UserOption::SetAudioPitch(float value) { Keep(m_audiopitch, value, "AudioPitchValue"); }
void UserOption::SetLanguage(const std::string& value) { Keep(m_language, value, "Language"); }
void UserOption::SetUsername(const std::string& value) { Keep(m_username, value, OfRealm("Username")); }

void UserOption::SetEnableSound(bool value) {
  m_enable_sound = value;
  if (m_initialized) OnSwitchMusic(value);
  Sound::SetMasterVolume(value ? 1 : 0);
  Keep(m_enable_sound, value, "EnableSound");
  AccountInfo::OnEnableSound(value);
}

std::string UserOption::Password() const { return RememberPassword() ? Credentials::Get(OfRealm("Password")) : ""; }
void UserOption::SetPassword(const std::string& value) { Credentials::Set(OfRealm("Password"), value); }
