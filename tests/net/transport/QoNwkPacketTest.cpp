#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <limits>

#include "net/transport/QoNwkPacket.h"

namespace QoNetwork {
namespace {

using Bytes = std::vector<std::uint8_t>;

Bytes BytesOf(const QoBuffer& buffer) { return {buffer.GetData().begin(), buffer.GetData().end()}; }

QoBuffer BufferOf(const Bytes& bytes) {
  QoBuffer buffer;
  buffer.WriteData(bytes);
  return buffer;
}

TEST(QoBuffer, WritesEachTypeInItsOwnSize) {
  QoBuffer buffer;
  buffer.Write(std::int8_t{-2}, std::uint16_t{0x1234}, -2, 1.0f, 1.0, true, "abc", std::string());
  buffer.Write(std::numeric_limits<std::int64_t>::min());
  EXPECT_EQ(BytesOf(buffer), Bytes({0xFE,                                                          //
                                    0x34, 0x12,                                                    //
                                    0xFE, 0xFF, 0xFF, 0xFF,                                        //
                                    0x00, 0x00, 0x80, 0x3F,                                        //
                                    0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0xF0, 0x3F,                //
                                    0x01,                                                          //
                                    0x04, 0x00, 0x00, 0x00, 'a',  0,    'b',  0,    'c', 0, 0, 0,  //
                                    0x01, 0x00, 0x00, 0x00, 0x00, 0x00,                            //
                                    0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x00, 0x80}));
}

TEST(QoBuffer, ReadsWhatItWrote) {
  QoBuffer buffer;
  buffer.Write(7, std::uint8_t{255}, true, "部落 \U0001F3F9", 2.5f);
  int number;
  std::uint8_t small;
  bool flag;
  std::string text;
  buffer.Read(number, small, flag, text);
  EXPECT_EQ(std::tie(number, small, flag, text), std::make_tuple(7, 255, true, "部落 \U0001F3F9"));
  EXPECT_EQ(buffer.ReadFloat(), 2.5f);
  EXPECT_EQ(buffer.GetUnreadSize(), 0);

  buffer.ResetRead();
  EXPECT_EQ((buffer.Read<int, std::uint8_t, bool>()), std::make_tuple(7, 255, true));
}

TEST(QoBuffer, ReturnsDefaultsBeyondTheEnd) {
  QoBuffer buffer = BufferOf({1, 2, 3});
  EXPECT_EQ(buffer.ReadInt32(), 0);
  EXPECT_EQ(buffer.ReadString(), "");
  EXPECT_EQ(buffer.ReadUInt16(), 0x0201);
  EXPECT_EQ(buffer.ReadUInt16(), 0);
  EXPECT_EQ(buffer.ReadUInt8(), 3);
  EXPECT_FALSE(buffer.ReadBoolean());
  EXPECT_EQ(buffer.GetReadOffset(), 3);
  EXPECT_EQ(buffer.ReadUInt32ByPos(1), 0x0302u);
  EXPECT_EQ(buffer.ReadUInt32ByPos(9), 0u);
}

TEST(QoBuffer, ChecksTheLengthOfTexts) {
  const struct {
    Bytes Data;
    std::string Text;
    int Consumed;
  } cases[] = {
      {{2, 0, 0, 0, 'A', 0, 0, 0, 9}, "A", 8},  // the next byte, 9, is not read
      {{2, 0, 0, 0, 'A', 0, 'B', 0}, "A", 8},   // the last letter counts as the terminator, even if it is not 0
      {{0, 0, 0, 0, 'A', 0}, "", 4},            // invalid: the count has to include the terminator
      {{3, 0, 0, 0, 'A', 0, 0, 0}, "", 4},      // invalid: the count is one more than the data contains
      {{0, 0, 0, 0x40, 'A', 0}, "", 4},         // invalid: as a 32-bit number, twice the count is negative
      // Invalid: the count is negative. Each letter has two bytes, and as a 32-bit number, twice this count would be 0.
      {{0, 0, 0, 0x80, 'A', 0}, "", 4},
      {{0xFF, 0xFF, 0xFF, 0xFF, 'A', 0}, "", 4},      // invalid: the count is -1
      {{2, 0, 0, 0, 0x3C, 0xD8, 0, 0}, "\uFFFD", 8},  // half of a surrogate pair is replaced
  };
  for (const auto& each : cases) {
    QoBuffer buffer = BufferOf(each.Data);
    EXPECT_EQ(buffer.ReadString(), each.Text) << testing::PrintToString(each.Data);
    EXPECT_EQ(buffer.GetReadOffset(), each.Consumed) << testing::PrintToString(each.Data);
  }
}

TEST(QoBuffer, RejectsOffsetsOutsideTheData) {
  QoBuffer buffer = BufferOf({1, 2, 3, 4});
  EXPECT_TRUE(buffer.SetReadOffset(4));
  EXPECT_FALSE(buffer.SetReadOffset(5));
  EXPECT_FALSE(buffer.MoveReadOffset(std::numeric_limits<int>::max()));
  EXPECT_FALSE(buffer.MoveReadOffset(-5));
  EXPECT_EQ(buffer.GetReadOffset(), 4);

  EXPECT_TRUE(buffer.SetWriteOffset(3));
  buffer.Write(std::uint16_t{0x0908});  // overwrites the last byte and adds one
  EXPECT_EQ(BytesOf(buffer), Bytes({1, 2, 3, 8, 9}));
  EXPECT_EQ(QoBuffer(buffer).GetReadOffset(), 0);
}

TEST(QoNwkPacket, ARequestHasTheHeaderThatServersExpect) {
  QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
  request.SetPacketID(60000);
  request.Write(5);
  request.SetPacketRealSize();
  EXPECT_EQ(BytesOf(request), Bytes({0x20, 0, 0, 0, 0, 0, 0, 2, 0x60, 0xEA, 0, 0, 0, 0, 0, 0,
                                     0,    0, 0, 0, 0, 0, 0, 0, 0,    0,    0, 0, 5, 0, 0, 0}));
  EXPECT_EQ(request.GetRealDataSize(), 4);
}

TEST(QoNwkPacket, AMessageHasNeitherTokenNorResult) {
  QoNwkPacket message(QoNwkPacket::NPT_MESSAGE);
  message.SetPacketToken(7);
  message.SetPacketResult(7);
  EXPECT_EQ(message.GetRealSize(), 20);
  // In a message, the data begins where a request has its token and its result. So these two numbers lie there, but
  // must not be taken for the token and the result.
  message.Write(-5, -5);
  EXPECT_EQ(message.GetPacketToken(), -1);
  EXPECT_EQ(message.GetPacketResult(), 0u);
}

TEST(QoNwkPacket, ReadingAReceivedPacketBeginsAtThePayload) {
  const struct {
    std::size_t Length;
    std::uint8_t Type;
    int ReadOffset;
  } cases[] = {{30, QoNwkPacket::NPT_ACK, 28}, {30, QoNwkPacket::NPT_MESSAGE, 20}, {30, 9, 0},
               {20, QoNwkPacket::NPT_ACK, 0},  {28, QoNwkPacket::NPT_REQUEST, 28}, {5, 0, 0}};
  for (const auto& each : cases) {
    Bytes frame(each.Length);
    if (frame.size() > 7) frame[7] = each.Type;
    const QoNwkPacket packet(frame);
    EXPECT_EQ(packet.GetReadOffset(), each.ReadOffset) << each.Length << " bytes of type " << int{each.Type};
  }
}

TEST(QoNwkPacket, EncryptionIsAFlagBesideTheType) {
  QoNwkPacket packet(QoNwkPacket::NPT_ACK);
  packet.SetPacketEncryptFlag(true);
  EXPECT_EQ(packet.GetPacketFlag(), 0x03000008u);
  packet.SetPacketEncryptFlag(false);
  EXPECT_EQ(packet.GetPacketFlag(), 0x03000000u);
}

TEST(QoNwkAddressIP, ReadsDottedTextOnly) {
  QoNwkAddressIP address;
  EXPECT_EQ(address.GetIP(), "127.0.0.1");
  EXPECT_TRUE(QoNwkAddressIP::StrTo("10.0.200.255", address));
  for (const char* text : {"", "1.2.3", "1.2.3.4.5", "1.2.3.256", "1.2.3.-4", "1.2..4", "game.example.com"}) {
    EXPECT_FALSE(QoNwkAddressIP::StrTo(text, address)) << text;
  }
  EXPECT_EQ(address.GetIP(), "10.0.200.255");
}

}  // namespace
}  // namespace QoNetwork
