#pragma once

#include <string>

#include "platform/base/Event.h"

// The player's settings on this device. Each setter saves its setting at once.
class UserOption {
 public:
  // The player has turned the sound on or off, so the music has to start or stop.
  static inline Event<bool /*enabled*/> OnSwitchMusic;

  // "Home" if the game uses the sandbox server, "" if it uses the real servers. Names and passwords are saved
  // separately for both.
  static inline std::string Realm;

  // A password for all accounts on the sandbox server, and the name of the player who used this server last. Both are
  // empty unless the server was started together with the game.
  static inline std::string OwnersKey, LastPlayer;

  void LoadPref();  // reads the settings from the device

  bool Internet() const { return m_access_internet; }
  bool RememberAccount() const { return m_rem_account; }
  bool RememberPassword() const { return m_rem_password; }
  bool EnableMusic() const { return m_enable_music; }
  bool EnableSound() const { return m_enable_sound; }
  bool EnableCornerMenu() const { return m_enable_corner_menu; }
  bool EnableDevelopMenu() const { return m_enable_develop_menu; }
  bool AutoBattleWarrior() const { return m_autobattle_warrior; }
  bool AutoBattleHero() const { return m_autobattle_hero; }
  // Always false: the automatic improvement of warriors is off until the player clicks its button.
  bool AutoDevelop() const { return false; }
  float AudioVolume() const { return m_audiovolume; }
  float AudioPitch() const { return m_audiopitch; }
  const std::string& Language() const { return m_language; }
  const std::string& Username() const { return m_username; }
  std::string Password() const;  // "" if none is remembered, or while the keyring is locked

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
  void SetPassword(const std::string& value);  // saved in the system's keyring; "" deletes it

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
