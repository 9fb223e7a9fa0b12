#include <sanitizer/common_interface_defs.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdio>
#include <random>
#include <string>
#include <vector>

#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/base/RecordPtr.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/Requests.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/records/RecordWire.h"
#include "net/transport/QoNwkFrameReader.h"
#include "platform/base/Log.h"
#include "platform/base/Number.h"
#include "platform/storage/Resources.h"
#include "tests/fuzz/Screens.h"
#include "tests/net/protocol/RecordsTest.h"
#include "tests/support/Bender.h"
#include "tests/support/GoodAnswers.h"

// Sends the client what no server should: replies that are bent a little, again and again, each time from one that
// reached code that none before had reached. What the model then holds is used as the screens do. To be built with the
// preset "fuzz".
//
//   fuzz_replies SECONDS     looks for trouble; the bytes that make some are left in the file fuzz-find
//   fuzz_replies FILE        handles those bytes once more

namespace {

using Bytes = Bender::Bytes;

constexpr std::size_t Places = 1 << 16;
bool g_reached[Places];  // by this input; a plain array, as its own code is watched, too
std::uintptr_t g_last_place = 0;
Bytes g_input;

void KeepInput() {
  if (std::FILE* file = std::fopen("fuzz-find", "wb")) {
    std::fwrite(g_input.data(), 1, g_input.size(), file);
    std::fclose(file);
  }
}

// An acknowledgement brings its request along: the length of that in a byte, its fields, and then the reply. The player
// has the tribe that the good answers were given to.
void HandleAnswer(QoNwkPacket& answer) {
  QoNwkPacket tribe{std::span(GoodAnswers().Tribe)};
  RecordReader(tribe).Read<TribeInst>();
  QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
  for (int left = answer.ReadUInt8(); left > 0; --left) request.Write(answer.ReadUInt8());
  if (!Requests::HandleReply(Requests::Server::Game, answer, &request)) {
    Requests::HandleReply(Requests::Server::Login, answer, &request);
  }
}

// As if the bytes had just come from a server.
void Handle(const Bytes& stream) {
  QoNetwork::QoNwkFrameReader reader;
  for (std::size_t done = 0; done < stream.size();) {
    const auto room = reader.GetRoom();
    const std::size_t size = std::min(room.size(), stream.size() - done);
    std::copy_n(stream.begin() + static_cast<std::ptrdiff_t>(done), size, room.begin());
    reader.Add(size);
    done += size;
    while (auto packet = reader.Next()) {
      if (packet->GetPacketType() == QoNwkPacket::NPT_ACK) {
        HandleAnswer(*packet);
        continue;
      }
      for (const auto from : {Requests::Server::Login, Requests::Server::Game}) {
        packet->SetReadOffset(packet->GetDataPos());
        Requests::HandlePacket(from, *packet);
      }
    }
  }
  if (TribeInst* tribe = AccountInfo::MyTribe()) LookAt(*tribe);
  FreeRecords();
  SocialMessages::ForgetWorldShares();
  CommonManager::ClearAllInsts();
  FreeRecords();
  AccountInfo::TribeInstID = 0;
}

Bytes RecordsOfEveryKind() {
  QoNwkPacket message = Requests::MakePacket(QoNwkPacket::NPT_MESSAGE, NetProtocol::EVENT_MGS_CREATE_TRIBE2);
  message.WriteData(WholeTribe().Bytes());
  message.SetPacketRealSize();
  return {message.GetData().begin(), message.GetData().end()};
}

void LookForTrouble(int seconds) {
  std::vector<Bytes> kept = GoodAnswers().Frames;
  kept.push_back(RecordsOfEveryKind());
  Bender bender(std::random_device{}());
  const auto pick = [&]() -> const Bytes& { return kept[static_cast<std::size_t>(bender.Below(kept.size()))]; };
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
  std::vector<bool> ever_reached(Places);
  long tries = 0, places = 0;
  for (; std::chrono::steady_clock::now() < end; ++tries) {
    g_input = bender.Bend(pick(), pick());
    std::ranges::fill(g_reached, false);
    alarm(10);  // nothing may take so long
    Handle(g_input);
    bool is_new = false;
    for (std::size_t place = 0; place < Places; ++place) {
      if (!g_reached[place] || ever_reached[place]) continue;
      is_new = ever_reached[place] = true;
      ++places;
    }
    if (is_new) kept.push_back(g_input);
  }
  std::printf("%ld tries, %zu kept, %ld places reached\n", tries, kept.size(), places);
}

}  // namespace

// Both sanitizers end in a signal. They ask before anything else runs.
#define UNWATCHED __attribute__((no_sanitize_coverage, no_sanitize("address", "undefined")))
extern "C" UNWATCHED const char* __ubsan_default_options() { return "abort_on_error=1:print_stacktrace=1"; }
extern "C" UNWATCHED const char* __asan_default_options() { return "abort_on_error=1:detect_leaks=0"; }

extern "C" UNWATCHED void __sanitizer_cov_trace_pc() {
  const auto place = reinterpret_cast<std::uintptr_t>(__builtin_return_address(0));
  g_reached[(place ^ g_last_place) % Places] = true;
  g_last_place = place >> 1;
}

int main(int count, char** arguments) {
  if (count != 2) return 2;
  Log::CurrentLevel = LogLevel::None;
  Log::Watch([](LogLevel, const std::string&) {});
  GoodAnswers();
  for (const int ending : {SIGABRT, SIGALRM}) {
    std::signal(ending, [](int signal) {
      if (signal == SIGALRM) __sanitizer_print_stack_trace();
      KeepInput();
      _exit(1);
    });
  }
  if (const auto seconds = ParseInt(arguments[1])) {
    LookForTrouble(*seconds);
  } else if (const auto input = ReadFile(arguments[1])) {
    Handle({input->begin(), input->end()});
  }
}
