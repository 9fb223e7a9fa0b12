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

// The folders of content/Bundles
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

// Leads the player from the login to the game and back: logs in, enters a game server, finds a lost connection again,
// fetches the tribe and opens the first scene. It also says on the screen how that is going.
class CommonNetwork : public Singleton<CommonNetwork> {
 public:
  ENUM(ConnectState, Prepare, ConnectToLogin, ConnectToGame)
  ConnectState CurConnectState() const;

  // With the name and password of AccountInfo::CacheAccountInfo. Both connect first when they have to.
  void LoginAccount();
  // Random: the server makes up name and password. False, and a warning, when there is an account already, or may be in
  // a keyring that is still locked.
  bool RegNewAccount(bool random);
  static inline Event<> OnLoginRefused;  // and the player has been told why

  void TryGetMyTribe();                              // or creates it
  void DoFinishGetTribeData(TribeInst& tribe_inst);  // opens the first scene
  static bool HasWonFirstBattle(const TribeInst& tribe);
  // The reason stands there until the player has read it.
  void ReturnToLogin(const std::string& reason = "");
  // Whether a connection that was lost at the login is being found again. What leads into the game is then asked anew.
  bool IsFindingWayIn() const;
  void SafetyDisconnectGameServer();  // tells the server that the player leaves

  bool IsReconnectingGame() const { return m_is_reconnecting_game; }
  void SetIsReconnectingGame(bool reconnecting);
  void ConnectAnew();  // instead of a connection through which nothing comes

  // The services below may be called at any time: without a controller or a scene they do nothing.

  // A text that floats up and fades.
  static WarningDlg* BeginWarning(const std::string& text);
  static WarningDlg* BeginWarning(const std::string& text, const Color& color);
  static WarningDlg* BeginWarning(const std::string& text, const Color& color, float show_time);

  long LastWarningFrame() const { return m_last_warning_frame; }

  // Covers the screen until whoever has asked for it closes it, or is gone. There is one at most, for all who ask. What
  // is at stake is said while the connection is lost, as the player can leave then.
  static ConnectingDlg* ShowConnecting(Component& asker, const std::string& tips = Texts::Get("Waiting"),
                                       const std::string& at_stake = "");
  static void CloseConnecting(const Component& asker);
  static bool IsConnectingShown() { return Instance && Instance->m_connecting_obj; }

  // A small bubble with a tip, one at a time, that stays on the screen. The second form has a name and a grade, too.
  static UIPopTips* ShowPopTips(const std::string& words, SceneObject* parent, const Vec3& delta_pos);
  static UIPopTips* ShowPopTips(const std::string& words, const std::string& name, int grade, SceneObject* parent,
                                const Vec3& delta_pos);
  static void ClosePopTips();

  // The template of that name; null without one.
  static const SceneObject* LoadResource(ResourceType rtype, const std::string& name);

  // Seconds since 1970 began, in local time.
  static double ConvertDateTimeInt(DateTime time) { return time.SecondsSince(DateTime(1970, 1, 1)); }

  // The answer of the payment service, which always comes.
  static inline Event<bool /*success*/, const std::string& /*msg*/> OnPayOrderResult;
  static inline Event<> OnReturnToLogin;
  static inline Event<> OnFarewell;  // the last moment in which the game server listens to this player

  int CreateTribeState = -1;                                       // with 0 the opening story is told in its other form
  int ActivityBossTaskID = 0;                                      // an activity that has just begun
  std::vector<RecordPtr<TribeInst>> MyCurrentSearchTribeDataList;  // what the last search for tribes found

  void OnHomeLoadTribeFinish();  // a tribe stands on the home strip

 private:
  enum class ConnAction { None, Login, Reg, RegRandom };

  void Created() override;
  void Destroyed() override;

  // The login server
  bool ConnectToLoginFirst(ConnAction action);
  bool MayMakeUpAccount();
  void OnLoginConnected();
  void OnCreateAccount(const std::string& username, const std::string& password, bool random);
  void OnNetworkError(DBRetType code, NetProtocol msg);
  void OnAnswerLost(NetProtocol msg);

  // The game server
  void OnGameServerConnected();
  void OnGameServerConnectFailed();
  void OnDisconnectGameServer();
  void ReconnectLater();
  void OnTribeUnderAttackData(const std::string& att_name, int att_sex, double start_timeoa);
  void AskWhetherAttackIsOver();
  void OnGetTribeInstData(TribeInst& tribe, bool total_datas);
  void OnForceToDisconnect();
  void ExpectAnswer();
  void GiveUp();

  void OnPause(bool paused);
  void OnSceneLoaded();
  void TellReason();
  void OnGetActivityInstBossTaskData(ActivityInst& inst);

  bool m_is_in_game = false;
  ConnAction m_cur_connaction = ConnAction::None;             // what waits for the connection to the login server
  std::pair<std::string, std::string> m_unconfirmed_account;  // may be registered: an answer is lost
  std::string m_unknown_account;                              // is kept on this device, and not on the server
  bool m_is_reconnecting_game = false;
  bool m_is_token_pending = false;
  int m_reconnect_count = 0;  // attempts that failed since a token was last accepted
  int m_losses_on_way_in = 0;
  TimedCall m_next_step;  // of entering the game server, or of finding it again
  TimedCall m_patience;   // with a server that owes the next step
  std::string m_reason;   // to be back at the login, as long as the player has not read it
  DateTime m_last_pause_time;
  bool m_b_home_loaded = false;
  int m_last_boss_task_id = 0;  // its record may come again

  std::vector<Ref<WarningDlg>> WarningList;  // the oldest first
  long m_last_warning_frame = -1;
  Ref<ConnectingDlg> m_connecting_obj;
  Ref<UIUnderAttackTips> m_under_attck;
  Template<ConnectingDlg> PrefabUIConnecting;
  Template<WarningDlg> PrefabUIWarningDlg;

  FIELDS(CommonNetwork, PrefabUIConnecting, PrefabUIWarningDlg)
};

// The warning that has this key: Warn("NotEnoughProduct", product.Name).
template <class... Arguments>
void Warn(std::string_view key, const Arguments&... arguments) {
  CommonNetwork::BeginWarning(FormatText(Texts::Get(key), arguments...));
}
