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
#include "tests/fuzz/UseModel.h"
#include "tests/net/protocol/RecordsTest.h"
#include "tests/support/Damager.h"
#include "tests/support/GoodAnswers.h"

// A fuzz test: passes damaged replies to the client, and ends if one causes a crash, a hang or a sanitizer error.
// Inputs that reach new code are kept, and damaged further. After each input, the test uses the records as panels do.
// To be built with the preset "fuzz", which makes the compiler report each place in the code that is reached.
//
//   fuzz_replies SECONDS     tests for that long. If an input causes an error, it is saved in the file fuzz-find
//   fuzz_replies FILE        passes the saved input to the client again, for debugging

namespace {

using Bytes = Damager::Bytes;

constexpr std::size_t Places = 1 << 16;
bool g_reached[Places];           // the places in the code that the current input has reached; the index is a hash
std::uintptr_t g_last_place = 0;  // the last place that was reached, as a part of the next hash
Bytes g_input;                    // the current input

void SaveInput() {
  if (std::FILE* file = std::fopen("fuzz-find", "wb")) {
    std::fwrite(g_input.data(), 1, g_input.size(), file);
    std::fclose(file);
  }
}

// Handles the reply to a request. The packet contains the length of the request's fields as one byte, those fields, and
// the fields of the reply. First reads the tribe whose records the replies refer to.
void HandleAnswer(QoNwkPacket& answer) {
  QoNwkPacket tribe{std::span(GoodAnswers().Tribe)};
  RecordReader(tribe).Read<TribeInst>();
  QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
  for (int left = answer.ReadUInt8(); left > 0; --left) request.Write(answer.ReadUInt8());
  if (!Requests::RunHandler(Requests::Server::Game, answer, &request)) {
    Requests::RunHandler(Requests::Server::Login, answer, &request);
  }
}

// Handles a packet. If it is no reply, handles it twice: as if it came from the login server, and as if it came from
// the game server.
void HandlePacket(QoNwkPacket& packet) {
  const bool is_answer = packet.GetPacketType() == QoNwkPacket::NPT_ACK;
  if (is_answer) return HandleAnswer(packet);
  for (const auto from : {Requests::Server::Login, Requests::Server::Game}) {
    packet.SetReadOffset(packet.GetDataPos());  // reads the packet from its beginning
    Requests::HandlePacket(from, packet);
  }
}

// Passes the bytes to the client as if they had just arrived from a server. If the client has a tribe after that, calls
// functions of this tribe: they must not crash, even if its values are damaged. Removes all records at the end.
void Handle(const Bytes& stream) {
  QoNetwork::QoNwkFrameReader reader;
  std::size_t done = 0;
  while (done < stream.size()) {  // in portions that fit into the reader's buffer
    const auto buffer = reader.GetRoom();
    const std::size_t size = std::min(buffer.size(), stream.size() - done);
    std::copy_n(stream.begin() + static_cast<std::ptrdiff_t>(done), size, buffer.begin());
    reader.Add(size);
    done += size;
    while (auto packet = reader.Next()) HandlePacket(*packet);
  }
  if (TribeInst* tribe = AccountInfo::MyTribe()) UseTribe(*tribe);
  FreeRecords();  // as at the end of each frame of the game
  SocialMessages::ForgetWorldShares();
  CommonManager::ClearAllInsts();
  FreeRecords();
  AccountInfo::TribeInstID = 0;
}

// Returns a message with a tribe that has records of many kinds.
Bytes RecordsOfEveryKind() {
  QoNwkPacket message = Requests::MakePacket(QoNwkPacket::NPT_MESSAGE, NetProtocol::EVENT_MGS_CREATE_TRIBE2);
  message.WriteData(WholeTribe().Bytes());
  message.SetPacketRealSize();
  return {message.GetData().begin(), message.GetData().end()};
}

// Marks the places in the code that the current input has reached. Returns how many of them are new.
long MarkReachedPlaces(std::vector<bool>& ever_reached) {
  long new_places = 0;
  for (std::size_t place = 0; place < Places; ++place) {
    if (!g_reached[place] || ever_reached[place]) continue;
    ever_reached[place] = true;
    ++new_places;
  }
  return new_places;
}

// Damages and handles inputs for the given time. An input that reaches new code is added to `inputs`, from which the
// next ones are made.
void FuzzFor(int seconds) {
  std::vector<Bytes> inputs = GoodAnswers().Frames;
  inputs.push_back(RecordsOfEveryKind());
  Damager damager(std::random_device{}());
  const auto pick = [&]() -> const Bytes& { return inputs[static_cast<std::size_t>(damager.Below(inputs.size()))]; };
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(seconds);
  std::vector<bool> ever_reached(Places);
  long tries = 0, places = 0;
  while (std::chrono::steady_clock::now() < end) {
    g_input = damager.Damage(pick(), pick());
    std::ranges::fill(g_reached, false);
    alarm(10);  // an input that takes ten seconds counts as an error
    Handle(g_input);
    const long new_places = MarkReachedPlaces(ever_reached);
    if (new_places > 0) inputs.push_back(g_input);
    places += new_places;
    ++tries;
  }
  std::printf("%ld tries, %zu inputs, %ld places reached\n", tries, inputs.size(), places);
}

}  // namespace

// The sanitizers read their options from these two functions when the program starts. With these options, an error ends
// the program with a signal, so that the handler in main can save the input.
#define UNWATCHED __attribute__((no_sanitize_coverage, no_sanitize("address", "undefined")))
extern "C" UNWATCHED const char* __ubsan_default_options() { return "abort_on_error=1:print_stacktrace=1"; }
extern "C" UNWATCHED const char* __asan_default_options() { return "abort_on_error=1:detect_leaks=0"; }

// The compiler adds a call of this function to each block of code. Marks the way from the last block to this one.
extern "C" UNWATCHED void __sanitizer_cov_trace_pc() {
  const auto place = reinterpret_cast<std::uintptr_t>(__builtin_return_address(0));
  g_reached[(place ^ g_last_place) % Places] = true;
  g_last_place = place >> 1;
}

// Passes damaged replies to the client for the given number of seconds, or passes it the input from the given file
// once. If the program crashes or an input takes too long, a signal handler saves that input.
int main(int count, char** arguments) {
  if (count != 2) return 2;
  Log::CurrentLevel = LogLevel::None;
  Log::Watch([](LogLevel, const std::string&) {});
  GoodAnswers();  // The first call creates the undamaged replies, and clears all records. So it comes before any input.
  for (const int ending : {SIGABRT, SIGALRM}) {
    std::signal(ending, [](int signal) {
      if (signal == SIGALRM) __sanitizer_print_stack_trace();
      SaveInput();
      _exit(1);
    });
  }
  const char* seconds_or_file = arguments[1];
  if (const auto seconds = ParseInt(seconds_or_file)) {
    FuzzFor(*seconds);
  } else if (const auto input = ReadFile(seconds_or_file)) {
    Handle({input->begin(), input->end()});
  }
}
