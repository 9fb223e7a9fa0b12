#pragma once

#include <string>
#include <utility>
#include <vector>

#include "app/Singleton.h"
#include "model/account/AccountInfo.h"
#include "model/base/RecordPtr.h"
#include "platform/base/DateTime.h"
#include "platform/base/Enum.h"
#include "platform/base/Event.h"
#include "platform/base/Math.h"
#include "platform/base/Text.h"
#include "platform/base/Texts.h"
#include "platform/scene/Template.h"

// Names of folders in content/Bundles, for LoadResource. Some of these folders do not exist; for them, LoadResource
// returns null.
ENUM(ResourceType, XmlDB, Avatar, Buff, Building, Bullet, Skill, Equip, Horse, Product, Task, Makeup, Helper, Fish,
     Mission, Story, Tribe, Root, BinDB, UI, Button)

class ActivityInst;
class ConnectingDlg;
class TribeInst;
class UIPopTips;
class UIUnderAttackTips;
class WarningDlg;
struct DBRetType;
struct NetProtocol;

// Takes the player from the login into the game and back, and restores a lost connection. Also shows warnings and the
// waiting sign.
class CommonNetwork : public Singleton<CommonNetwork> {
 public:
  ENUM(ConnectState, Prepare, ConnectToLogin, ConnectToGame)
  ConnectState CurConnectState() const;

  // Logs in with the name and password that AccountInfo::CacheAccountInfo has stored. If the login server is not
  // connected, this function and RegNewAccount connect first.
  void LoginAccount();
  // Requests a new account. If `random` is true, the server chooses name and password. Returns false if the player has
  // to log in instead, because this device remembers an account.
  bool RegNewAccount(bool random);
  static inline Event<> OnLoginRefused;  // is raised after the reason was shown to the player

  void TryGetMyTribe();                              // requests the player's tribe, or a new tribe for a new player
  void DoFinishGetTribeData(TribeInst& tribe_inst);  // opens the first scene
  static bool HasWonFirstBattle(const TribeInst& tribe);
  void ReturnToLogin(const std::string& reason = "");  // shows the reason until the player has confirmed it
  // True while the player is still in the login scene and a lost connection to the game server is being restored.
  bool IsReconnectingAtLogin() const;
  void SafetyDisconnectGameServer();  // tells the server that the player leaves

  // True while a lost connection to the game server is being restored.
  bool IsReconnectingGame() const { return m_is_reconnecting; }
  void SetIsReconnectingGame(bool reconnecting);
  void ReconnectGameServer();  // to be called when the server no longer replies

  // The functions for warnings and for the waiting sign do nothing if there is no CommonNetwork or no scene yet.

  // Shows a short message that fades after some seconds. To show a text by its key, use Warn below.
  static WarningDlg* BeginWarning(const std::string& text);
  static WarningDlg* BeginWarning(const std::string& text, const Color& color);
  static WarningDlg* BeginWarning(const std::string& text, const Color& color, float show_time);

  long LastWarningFrame() const { return m_last_warning_frame; }

  // Shows a waiting sign until `asker` closes it or is destroyed. `at_stake` is a warning, for example that the
  // player can lose his victory if he quits the game now.
  static ConnectingDlg* ShowConnecting(Component& asker, const std::string& tips = Texts::Get("Waiting"),
                                       const std::string& at_stake = "");
  static void CloseConnecting(const Component& asker);
  static bool IsConnectingShown() { return Instance && Instance->m_connecting_obj; }

  // Shows a small bubble with a tip, in place of an earlier bubble. The second form also shows a name and a grade above
  // the tip.
  static UIPopTips* ShowPopTips(const std::string& words, SceneObject* parent, const Vec3& delta_pos);
  static UIPopTips* ShowPopTips(const std::string& words, const std::string& name, int grade, SceneObject* parent,
                                const Vec3& delta_pos);
  static void ClosePopTips();

  // Finds a template by its folder and name. Returns null if there is none.
  static const SceneObject* LoadResource(ResourceType rtype, const std::string& name);

  // Seconds from the beginning of 1970 to `time`, without any conversion between time zones
  static double ConvertDateTimeInt(DateTime time) { return time.SecondsSince(DateTime(1970, 1, 1)); }

  // Raised after each payment with real money, successful or not
  static inline Event<bool /*success*/, const std::string& /*msg*/> OnPayOrderResult;
  static inline Event<> OnReturnToLogin;
  static inline Event<> OnBeforeDisconnect;  // the last chance to send something to the game server

  // The slides of the opening story. -1: the usual ones; 0: those in StoryPlay::TextureList0.
  int CreateTribeState = -1;
  int ActivityBossTaskID = 0;                                      // id of a boss activity that has just begun, or 0
  std::vector<RecordPtr<TribeInst>> MyCurrentSearchTribeDataList;  // tribes found by the last search in this scene

  void OnHomeLoadTribeFinish();  // the home scene calls this when it shows a tribe

 private:
  enum class ConnAction { None, Login, Register, RegisterRandom };

  void Created() override;
  void Destroyed() override;

  // The login server
  void ListenToLoginServer();
  bool ConnectToLoginFirst(ConnAction action);
  bool CanCreateRandomAccount();
  bool CreateRandomAccount();
  void ShowWhyLoginFailed(DBRetType code);
  void OnLoginConnected();
  void OnCreateAccount(const std::string& username, const std::string& password, bool random);
  void OnNetworkError(DBRetType code, NetProtocol msg);
  void OnAnswerLost(NetProtocol msg);

  // The game server
  void ListenToGameServer();
  void OnGameServerConnected();
  void OnGameServerConnectFailed();
  void OnDisconnectGameServer();
  void ReconnectLater();
  void OnTribeUnderAttackData(const std::string& att_name, int att_sex, double start_timeoa);
  void RequestTribeAfterAttack();
  void OnGetTribeInstData(TribeInst& tribe, bool total_datas);
  void OnForceToDisconnect();
  void StartAnswerTimeout();
  void GiveUp();

  void OnPause(bool paused);
  void OnSceneLoaded();
  void ShowReason();
  void OnGetActivityInstBossTaskData(ActivityInst& inst);

  bool m_is_in_game = false;  // if true, the client restores a lost connection to the game server
  ConnAction m_action_after_connect = ConnAction::None;  // the action to repeat once the login server is connected
  // Name and password of the last login or registration whose reply was lost
  std::pair<std::string, std::string> m_unconfirmed_account;
  std::string m_name_unknown_to_server;  // the name that this device remembers, if the server does not know it
  bool m_is_reconnecting = false;
  bool m_is_login_token_pending = false;
  int m_reconnect_count = 0;   // failed attempts in a row to restore the connection
  int m_losses_at_login = 0;   // connections that were lost before the player has entered the game
  TimedCall m_next_attempt;    // the next attempt to connect to the game server
  TimedCall m_answer_timeout;  // pending while the player cannot enter the game because a reply is missing
  std::string m_reason;        // why the player is back at the login; "" once he has confirmed it
  DateTime m_last_pause_time;
  bool m_has_seen_home = false;
  int m_last_boss_task_id = 0;  // the last value of ActivityBossTaskID, to ignore it if the server sends it again

  std::vector<Ref<WarningDlg>> WarningList;  // the warnings on the screen, the oldest first
  long m_last_warning_frame = -1;
  Ref<ConnectingDlg> m_connecting_obj;
  Ref<UIUnderAttackTips> m_attack_note;
  Template<ConnectingDlg> PrefabUIConnecting;
  Template<WarningDlg> PrefabUIWarningDlg;

  FIELDS(CommonNetwork, PrefabUIConnecting, PrefabUIWarningDlg)
};

// Shows the message that has this key in the texts, such as Warn("NotEnoughProduct", product.Name).
template <class... Arguments>
void Warn(std::string_view key, const Arguments&... arguments) {
  CommonNetwork::BeginWarning(FormatText(Texts::Get(key), arguments...));
}
