#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <set>

#include "app/panels/UIManager.h"
#include "platform/base/Number.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/AtHome.h"
#include "tests/support/Bender.h"
#include "tests/support/GoodAnswers.h"
#include "tests/support/RestlessFinger.h"
#include "world/HomeManager.h"

// For a longer look, RESTLESS_MOVES and RESTLESS_SEED in the environment change what the finger does.

namespace {

int FromEnvironment(const char* name, int otherwise) {
  const char* value = std::getenv(name);
  return ParseInt(value ? value : "").value_or(otherwise);
}

class Restless : public AtHome, public testing::WithParamInterface<const char*> {
 protected:
  void MakeMischief() {
    constexpr const char* mischief[] = {"game delay 0.3", "game refusing", "game drop", "game clock 4000",
                                        "game mail",      "game chat",     "game fan",  "game marquee"};
    if (m_finger.Below(8) == 0) Behave();
    if (m_finger.Below(40) == 0) sandbox.Tell(mischief[m_finger.Below(std::size(mischief))]);
  }
  void Behave() {
    sandbox.Tell("game good");
    sandbox.Tell("game delay 0");
  }

  static bool IsAtLogin() { return EqualsIgnoreCase(Engine::SceneName(), "login"); }
  void EnterAnew() {
    Behave();
    SetOut(GetParam() + std::to_string(++m_accounts));
    Await([] { return !IsAtLogin(); });
  }

  // Refusals are errors, too, and belong to the game.
  void LookForFaults() {
    for (const std::string& line : Logged()) {
      for (const char* sign : {"Exception in", "There is no text", "There is no picture", "There is no template"}) {
        if (line.starts_with(sign)) Report(line);
      }
    }
    LookForGaps(Engine::Root());
  }
  void LookForGaps(const SceneObject& object) {
    if (!object.IsShown()) return;
    const Label* label = object.Get<Label>();
    if (label && label->Text().find("{0") != std::string::npos) Report(object.Name() + " reads " + label->Text());
    for (const SceneObject* each : object.Children()) LookForGaps(*each);
  }
  void Report(const std::string& fault) {
    if (m_faults.insert(fault).second) ADD_FAILURE() << fault << "\nafter\n" << m_finger.LastMoves();
  }

  static bool IsHome() {
    const HomeManager* home = HomeManager::Instance.Get();
    return home && home->FinishInitialHome && !home->CurShowMap() && Common::CheckCurrentMyTribe() &&
           std::ranges::none_of(UIManager::UIObjList(), [](const auto& each) { return each && each->IsOpened(); });
  }

  void Roam(int moves) {
    for (; moves > 0; --moves) {
      if (IsAtLogin()) EnterAnew();
      MakeMischief();
      m_finger.Move();
      LookForFaults();
    }
  }
  void GoHome() {
    Behave();
    for (int moves = 0; !IsHome() && moves < 1000; ++moves) {
      if (IsAtLogin()) EnterAnew();
      m_finger.MoveHomeward();
      LookForFaults();
      std::this_thread::sleep_for(std::chrono::milliseconds(moves / 20));  // it may be the server that is slow
    }
    if (IsHome()) return;
    Snap("DeadEnd");
    FAIL() << "a dead end in the scene " << Engine::SceneName() << ", after\n" << m_finger.LastMoves();
  }

  RestlessFinger m_finger{static_cast<unsigned>(FromEnvironment("RESTLESS_SEED", 1))};

 private:
  std::set<std::string> m_faults;
  int m_accounts = 0;
};

TEST_P(Restless, FingerBreaksNothingAndFindsHome) {
  constexpr int MovesOfAnOuting = 300;
  EnterAnew();
  for (int moves = FromEnvironment("RESTLESS_MOVES", 300); moves > 0 && !HasFatalFailure(); moves -= MovesOfAnOuting) {
    Roam(MovesOfAnOuting);
    GoHome();
  }
  EXPECT_FALSE(Engine::IsQuitting());
  EXPECT_GT(m_finger.CountTouched(), 20u);
  std::printf("%zu things touched\n", m_finger.CountTouched());
}

INSTANTIATE_TEST_SUITE_P(As, Restless, testing::Values("new", "young", "grown", "sailor"),
                         [](const auto& each) { return each.param; });

// The finger plays on while the server's replies are bent, and bent messages of every id come between its moves.
class BentReplies : public Restless {
 protected:
  using Bytes = Bender::Bytes;

  // In a process of their own, as the world that gives them would stay in the client's model.
  static void SetUpTestSuite() {
    std::FILE* file = std::tmpfile();
    const pid_t child = fork();
    if (child == 0) {
      for (const Bytes& each : GoodMessages()) {
        const std::size_t size = each.size();
        std::fwrite(&size, sizeof size, 1, file);
        std::fwrite(each.data(), 1, size, file);
      }
      std::fflush(file);
      _exit(0);
    }
    waitpid(child, nullptr, 0);
    std::rewind(file);
    Good.clear();
    for (std::size_t size = 0; std::fread(&size, sizeof size, 1, file) == 1;) {
      EXPECT_EQ(std::fread(Good.emplace_back(size).data(), 1, size, file), size);
    }
    std::fclose(file);
  }

  BentReplies() {
    Current = this;
    Engine::HandleInput = [] {  // the frame's first step, before the game looks for replies
      Touches::HandleInput();
      Requests::GameLink.Dispatch({[](QoNwkPacket& packet) { Current->Intercept(packet); },
                                   [](const QoNwkPacket& lost) {
                                     Requests::OnRequestFailed(NetProtocol(static_cast<int>(lost.GetPacketID())));
                                   }});
    };
  }

  void Intercept(QoNwkPacket& packet) {
    if (!m_is_bending || m_bender.Below(2) == 0) return Requests::HandlePacket(Requests::Server::Game, packet);
    const Bytes bytes(packet.GetData().begin(), packet.GetData().end());
    QoNwkPacket bent(m_bender.BendFrom(packet.GetDataPos(), bytes, AnyGood()));
    bent.ChannelID = packet.ChannelID;
    m_intercepted.insert(bent.GetPacketID());
    Requests::HandlePacket(Requests::Server::Game, bent);
  }

  void SendUnasked() {
    const Bytes& good = Good[m_next++ % Good.size()];
    QoNwkPacket packet(m_bender.BendFrom(QoNwkPacket(good).GetDataPos(), good, AnyGood()));
    QoNwkPacket request(QoNwkPacket::NPT_REQUEST);
    const bool is_answer = packet.GetPacketType() == QoNwkPacket::NPT_ACK;
    for (int left = is_answer ? packet.ReadUInt8() : 0; left > 0; --left) request.Write(packet.ReadUInt8());
    m_unasked.insert(packet.GetPacketID());
    Requests::HandleReply(Requests::Server::Game, packet, is_answer ? &request : nullptr);
  }

  const Bytes& AnyGood() { return Good[static_cast<std::size_t>(m_bender.Below(Good.size()))]; }

  static inline std::vector<Bytes> Good;
  static inline BentReplies* Current = nullptr;
  Bender m_bender{static_cast<unsigned>(FromEnvironment("RESTLESS_SEED", 1))};
  bool m_is_bending = false;
  std::size_t m_next = static_cast<std::size_t>(m_bender.Below(Good.size()));
  std::set<std::uint32_t> m_intercepted, m_unasked;
};

TEST_P(BentReplies, DISABLED_BreakNoScreen) {
  ASSERT_FALSE(Good.empty());
  Enter(GetParam());
  for (int moves = FromEnvironment("RESTLESS_MOVES", 300); moves > 0 && !HasFatalFailure(); --moves) {
    alarm(120);  // a hang
    m_is_bending = false;
    if (IsAtLogin()) EnterAnew();
    m_is_bending = true;
    m_finger.Move();
    SendUnasked();
    Frame();
    for (const std::string& line : Logged()) {
      if (line.starts_with("Exception in")) Report(line);
    }
  }
  alarm(0);
  std::printf("%zu things touched; bent: %zu ids as they came from the server, %zu unasked\n", m_finger.CountTouched(),
              m_intercepted.size(), m_unasked.size());
}

INSTANTIATE_TEST_SUITE_P(As, BentReplies, testing::Values("grown"), [](const auto& each) { return each.param; });

}  // namespace
