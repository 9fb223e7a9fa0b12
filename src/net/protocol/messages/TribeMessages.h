#pragma once

#include <cstdint>
#include <string>

#include "net/protocol/PendingRequest.h"
#include "platform/base/Event.h"

class TribeInst;

// Messages that begin, keep and end the session on a game server, and requests that create a tribe or fetch its data.
class TribeMessages {
 public:
  static void SubmitValidateLoginToken(const std::string& token, bool is_reconnect, bool get_datas);
  static PendingRequest SubmitSyncDateTime();
  static void SubmitCreateTribe(int tribe_id, const std::string& tribe_name, int parent_id, int master_id,
                                bool default_buildings);
  static PendingRequest SubmitGetTribeByID(int tribe_id, bool totaldatas = false);
  static void SubmitGetTribeInstIntegrated(int tribe_inst_id);
  static void SubmitClientOnPause(bool pause);
  static void SubmitDisconnectFromGameServer();
  static std::uint32_t GetConnectedGameServerID();  // 0 if no server is chosen
  // Compares two tribes by their chiefs. Returns -1 if the chief of tribe0 costs less, 1 if he costs more, otherwise 0.
  static int CompareChildTribeByMaster(const TribeInst& tribe0, const TribeInst& tribe1);

  static inline Event<int /*tribe_inst_id*/, std::uint32_t /*localdata_version*/, const std::string& /*url*/>
      OnValidateLoginToken;
  static inline Event<> OnLoginTokenRefused;
  // Raised when the server accepts a login, with the time that the player was without a connection.
  static inline Event<float /*seconds*/> OnPlayerWasAway;
  static inline Event<> OnSyncDateTimeData;
  static inline Event<TribeInst&> OnCreateTribeInstData;
  static inline Event<const std::string& /*attacker_name*/, int /*sex*/, double /*start_timeoa*/>
      OnTribeUnderAttackData;
  static inline Event<> OnForceToDisconnect;

  static inline int FakeTribeID = 0;  // for development: asks the server for this tribe instead of the player's own
};
