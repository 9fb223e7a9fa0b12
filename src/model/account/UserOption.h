#pragma once

#include <string>

#include "platform/base/Event.h"

// The player's settings on this device. Each is kept at once when it is set.
class UserOption {
 public:
  // The player turned the sound on or off: the music begins or ends.
  static inline Event<bool /*enabled*/> OnSwitchMusic;

  // What the name and the password are for: "" for the game's own servers. The small server on this machine has a name,
  // so that an account there never takes the place of a real one.
  static inline std::string Realm;

  // Opens every tribe of the small server that was started with the game, in place of a password; "" beside any other
  // server. That one's world knows better than these settings who played there last.
  static inline std::string OwnersKey, LastPlayer;

  // Reads the settings kept on the device. A password that an early version kept among them moves into the keyring.
  void LoadPref();

  bool Internet() const { return m_access_internet; }
  bool RememberAccount() const { return m_rem_account; }
  bool RememberPassword() const { return m_rem_password; }
  bool EnableMusic() const { return m_enable_music; }
  bool EnableSound() const { return m_enable_sound; }
  bool EnableCornerMenu() const { return m_enable_corner_menu; }
  bool EnableDevelopMenu() const { return m_enable_develop_menu; }
  bool AutoBattleWarrior() const { return m_autobattle_warrior; }
  bool AutoBattleHero() const { return m_autobattle_hero; }
  bool AutoDevelop() const { return false; }  // begins switched off in every run
  float AudioVolume() const { return m_audiovolume; }
  float AudioPitch() const { return m_audiopitch; }
  const std::string& Language() const { return m_language; }
  const std::string& Username() const { return m_username; }
  std::string Password() const;  // "" also as long as the keyring is locked

  void SetInternet(bool value);
  void SetRememberAccount(bool value);
  void SetRememberPassword(bool value);
  void SetEnableMusic(bool value);
  void SetEnableSound(bool value);
  void SetEnableCornerMenu(bool value);
  void SetEnableDevelopMenu(bool value);
  void SetAutoBattleWarrior(bool value);
  void SetAutoBattleHero(bool value);
  void SetAutoDevelop(bool value);
  void SetAudioVolume(float value);
  void SetAudioPitch(float value);
  void SetLanguage(const std::string& value);
  void SetUsername(const std::string& value);
  void SetPassword(const std::string& value);  // into the keyring; empty forgets it

 private:
  bool m_access_internet = true;
  bool m_rem_account = true;
  bool m_rem_password = true;
  bool m_enable_music = true;
  bool m_enable_sound = true;
  bool m_enable_corner_menu = true;
  bool m_enable_develop_menu = true;
  bool m_autobattle_warrior = false;
  bool m_autobattle_hero = false;
  float m_audiovolume = 1;
  float m_audiopitch = 1;
  std::string m_language = "Chinese";
  std::string m_username;
  bool m_initialized = false;
};
