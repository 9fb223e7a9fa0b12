#include <benchmark/benchmark.h>

#include "model/social/MessageInst.h"
#include "net/protocol/messages/SocialMessages.h"
#include "platform/scene/Engine.h"
#include "ui/social/messages/UIChatBoard.h"

// Adding a message to a chat with 100 rows should take at most 3 times as long as with 5 rows.

namespace {

void ReceiveMessage() {
  MessageInst* message =
      MessageInfo::GenerateMessageInst(MessageType::World, 0, 0, "今天的海风真不错，有人一起去远征吗");
  SocialMessages::OnGetPushMessageData(*message);
}

// Measures adding one message to a chat that has the given number of rows.
void AMessageInAChatOf(benchmark::State& state) {
  Template<UIChatBoard> chat;
  chat.SetPath("UI/UIChatBoard");
  for (auto _ : state) {
    state.PauseTiming();
    UIChatBoard& board = *chat.Create(&Engine::Root());
    Engine::Frame(0);
    for (int row = 0; row < state.range(); ++row) ReceiveMessage();
    Engine::Run(0.5f);  // until all rows have faded in
    state.ResumeTiming();

    ReceiveMessage();
    Engine::Frame(0);

    state.PauseTiming();
    board.Object().DestroyNow();
    state.ResumeTiming();
  }
}
BENCHMARK(AMessageInAChatOf)->Arg(5)->Arg(100)->Iterations(200)->Unit(benchmark::kMicrosecond);

}  // namespace

BENCHMARK_MAIN();
