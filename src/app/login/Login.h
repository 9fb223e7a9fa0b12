#pragma once

#include <optional>
#include <string>

#include "app/scenes/SceneController.h"
#include "net/protocol/ServerInfo.h"
#include "platform/ui/Ui.h"

// Runs the scene "login": the player logs in or registers, chooses a game server, and enters the game.
class Login : public SceneController {
 private:
  void Created() override;
  void Start() override;
  void ListenToServers();
  void OnBackKey() override { ShowUIOption(); }
  void FillInAccount();
  void FillInPassword();

  // --- from the start of the scene to the login box ---
  void Connect();
  void OnLoginConnected();
  void OnLoginConnectFailed();
  void OnLoginServerLost();
  void OnGetCurrentVersion();
  void OnClickConfirmBoardcast();
  void TryLogin();
  void ShowLoginBox();

  // --- the login box ---
  void FocusMissingField();
  void OnNameTyped();
  // Stores the typed name and password for the next login or registration. If `key` is not empty, stores `key` as the
  // password. Returns false if name or password is missing.
  bool ReadInput(const std::string& key = "");
  void OnClickLogin();
  void OnClickRegister();
  void OnClickAutoNameReg();
  void OnCreateAccount(const std::string& username, const std::string& password, bool random);
  void HidePassword();
  void ShowLogining();
  void OnLoginUnanswered();
  void CloseLogining();
  void CheckID();
  static void SaveAccountPicture();

  // --- the choice of a game server ---
  void OnGetGameServerList();
  void OnClickCloseInput();
  void OnClickServerList();
  bool HasToChoose() const;
  void UpdateCurrentGameserver(const std::optional<ServerInfo::GameServerInfo>& info);

  // --- entering the game ---
  void OnClickEnterGame();
  void OnBGFinished();
  void OnGameServerConnected();
  void OnGameServerConnectFailed();
  void LoadGame();
  Routine WaitToLoadLevel();

  void ShowUIOption();
  void OnClickQuit();
  void OnClickTest();

  bool TestIOS = false;          // for development: logs in with the id of the device instead of a name
  std::string AgeCheckClientID;  // the name of this game at the service that checks the player's age

  TimedCall m_retry_connect, m_version_timeout, m_login_timeout, m_retry_password;
  bool m_has_connected = false;  // true after the first connection to the login server
  bool m_has_confirmed = false;  // the announcements are closed, or none have arrived
  bool m_is_logging_in = false;  // a login or a registration waits for its reply
  // The name and password that the server has chosen for a new account, or "" if it has not created one
  std::string m_random_username, m_random_password;

  bool m_is_logged_in = false;
  std::optional<ServerInfo::GameServerInfo> m_cur_gameserver;  // the game server to enter
  bool m_has_chosen_server = false;  // m_cur_gameserver was chosen by the player, not suggested
  Ref<Button> m_enter_button;        // the button that enters the game; it is disabled after a tap
  Ref<UIFogBoard> m_curtain;
  bool m_is_curtain_closing = false;
  bool m_is_accepted = false;  // the game server has accepted the player

  Ref<SceneObject> SceneRoot;
  Ref<Widget> UITextureLogo;
  Ref<TweenPosition> TweenLogo, TweenLoginBox, TweenEnterBox;
  Ref<SceneObject> UIBtnSDK;
  Ref<Label> UILabelVersion, UILabelCurGameServer;
  Ref<TextInput> UIInputUsername, UIInputPassword;

  FIELDS(Login, TestIOS, AgeCheckClientID, SceneRoot, UITextureLogo, TweenLogo, TweenLoginBox, TweenEnterBox,
         UILabelVersion, UILabelCurGameServer, UIInputUsername, UIInputPassword)
  OPTIONAL_FIELDS(Login, UIBtnSDK)
  OPERATIONS(Login, OnNameTyped, OnClickLogin, OnClickRegister, OnClickAutoNameReg, OnClickCloseInput,
             OnClickServerList, OnClickEnterGame, OnClickQuit, OnClickTest, ShowUIOption)
};
