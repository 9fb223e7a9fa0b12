#pragma once

#include <cstdint>
#include <span>

#include "net/transport/QoBuffer.h"
#include "net/transport/QoNwkAddressIP.h"

namespace QoNetwork {

// A message, a request or an answer. It begins with this header:
//
//    0  u32  length of the whole packet       16  i32  character id
//    4  u24  flags                            20  i32  token        not in messages
//    7  u8   type                             24  u32  result code  not in messages
//    8  u32  packet id                        28  payload (in messages from 20 on)
//   12  i32  user id
//
// The game does not use the flags, the user id and the character id: it sends 0.
class QoNwkPacket : public QoBuffer {
 public:
  enum QoNwkPacketType : std::uint8_t { NPT_DEFAULT, NPT_MESSAGE, NPT_REQUEST, NPT_ACK };
  enum QoNwkPacketFlag : std::uint32_t { NPF_HAS_ID = 1, NPF_HAS_ORDER = 2, NPF_HAS_TS = 4, NPF_IS_ENCRYPT = 8 };
  static constexpr int HeadSize = 28, HeadSizeForMsg = 20;

  QoNwkPacket() = default;
  explicit QoNwkPacket(QoNwkPacketType type);                 // begins with a header; Write adds the payload
  explicit QoNwkPacket(std::span<const std::uint8_t> frame);  // a received packet; reading begins with the payload
  QoNwkPacket(QoNwkPacket&&) noexcept = default;
  QoNwkPacket& operator=(QoNwkPacket&&) noexcept = default;

  std::uint8_t GetPacketType() const { return Peek<std::uint8_t>(TypePos); }
  void SetPacketType(std::uint8_t type) { Poke(TypePos, type); }
  // The highest byte is not a flag, but the packet type.
  std::uint32_t GetPacketFlag() const { return Peek<std::uint32_t>(FlagPos); }
  void SetPacketFlag(std::uint32_t flag) { Poke(FlagPos, flag); }
  bool GetPacketEncryptFlag() const { return (GetPacketFlag() & NPF_IS_ENCRYPT) != 0; }
  void SetPacketEncryptFlag(bool is_encrypted) {
    SetPacketFlag(is_encrypted ? GetPacketFlag() | NPF_IS_ENCRYPT : GetPacketFlag() & ~NPF_IS_ENCRYPT);
  }
  std::uint32_t GetPacketID() const { return Peek<std::uint32_t>(IDPos); }
  void SetPacketID(std::uint32_t id) { Poke(IDPos, id); }
  std::int32_t GetPacketUserID() const { return Peek<std::int32_t>(UserIDPos); }
  void SetPacketUserID(std::int32_t id) { Poke(UserIDPos, id); }
  std::int32_t GetPacketCharacterID() const { return Peek<std::int32_t>(CharacterIDPos); }
  void SetPacketCharacterID(std::int32_t id) { Poke(CharacterIDPos, id); }

  // Messages have no token and no result. For messages, the getters return -1 and 0, and the setters do nothing.
  std::int32_t GetPacketToken() const { return IsMessage() ? -1 : Peek<std::int32_t>(TokenPos); }
  void SetPacketToken(std::int32_t token) {
    if (!IsMessage()) Poke(TokenPos, token);
  }
  std::uint32_t GetPacketResult() const { return IsMessage() ? 0 : Peek<std::uint32_t>(ResultPos); }
  void SetPacketResult(std::uint32_t result) {
    if (!IsMessage()) Poke(ResultPos, result);
  }

  // GetPacketRealSize reads the packet's length from its header. GetRealSize returns the actual length.
  std::uint32_t GetPacketRealSize() const { return Peek<std::uint32_t>(0); }
  void SetPacketRealSize() { Poke(0, static_cast<std::uint32_t>(GetRealSize())); }
  int GetRealSize() const { return GetAllDataSize(); }

  int GetDataPos() const { return DataPosOf(GetPacketType()); }  // where the payload begins
  int GetRealDataSize() const { return GetRealSize() - GetDataPos(); }

  int ChannelID = 0;  // the channel that has received this packet or, if it is a request, sends it
  std::uint32_t RemoteType = 0;
  std::uint32_t RemoteID = 0;
  QoNwkAddressIP RemoteIP;

 private:
  static constexpr int FlagPos = 4, TypePos = 7, IDPos = 8, UserIDPos = 12, CharacterIDPos = 16, TokenPos = 20,
                       ResultPos = 24;

  static int DataPosOf(std::uint8_t type);
  bool IsMessage() const { return GetPacketType() == NPT_MESSAGE; }
};

}  // namespace QoNetwork
