#pragma once

#include <optional>
#include <string>

#include "app/scenes/SceneController.h"
#include "net/protocol/ServerInfo.h"
#include "platform/ui/Ui.h"

// Runs the scene "login": connects to the login server, shows what it has to announce, lets the player log in or
// register and choose a game server, and enters the game behind a closed curtain.
class Login : public SceneController {
 private:
  void Created() override;
  void Start() override;
  void OnBackKey() override { ShowUIOption(); }
  void FillInPassword();

  // The way to the login box, once a scene
  void Connect();
  void OnLoginConnected();
  void OnLoginConnectFailed();
  void OnLoginMissing();
  void OnGetCurrentVersion();
  void OnClickConfirmBoardcast();
  void TryLogin();
  void ShowLoginBox();

  // The login box
  void TypeWhatIsMissing();
  void OnNameTyped();
  // False, and a warning, without a name, or without a password and a key that stands in for it.
  bool TakeInput(const std::string& key = "");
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

  // The enter box
  void OnGetGameServerList();
  void OnClickCloseInput();
  void OnClickServerList();
  bool HasToChoose() const;
  void UpdateCurrentGameserver(const std::optional<ServerInfo::GameServerInfo>& info);

  // The way into the game
  void OnClickEnterGame();
  void OnBGFinished();
  void OnGameServerConnected();
  void OnGameServerConnectFailed();
  void LoadGame();
  Routine WaitToLoadLevel();

  void ShowUIOption();
  void OnClickQuit();
  void OnClickTest();

  bool TestIOS = false;          // for development: signs in with the device instead of a name
  std::string AgeCheckClientID;  // of the operator

  TimedCall m_connect_again, m_version_timeout, m_login_timeout, m_look_again;
  bool m_has_connected = false;  // what follows happens once
  bool m_has_confirmed = false;
  bool m_is_logining = false;                            // the login server owes an answer
  std::string m_cur_username_temp, m_cur_password_temp;  // made up by the server, on this screen

  bool m_is_logged_in = false;                                 // on this screen
  std::optional<ServerInfo::GameServerInfo> m_cur_gameserver;  // to be entered
  bool m_has_chosen = false;                                   // the player himself
  Ref<Button> m_login_btn;                                     // was pressed to enter it
  Ref<UIFogBoard> m_fog_board;
  bool m_wait_to_fog_fill = false;  // the curtain is closing
  bool m_loaddb_finish = false;     // the game server has accepted the player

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
