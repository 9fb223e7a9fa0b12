#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>
#include <cstdlib>

#include "app/panels/UIManager.h"
#include "net/protocol/NetProtocol.h"
#include "net/protocol/NetworkDispatcher.h"
#include "net/protocol/Requests.h"
#include "platform/ui/touch/Touches.h"
#include "tests/support/Bender.h"
#include "tests/support/GoodAnswers.h"
#include "tests/support/RestlessFinger.h"
#include "tests/whole/ListeningScreens.h"

// On each screen that listens to replies, every handler gets a bent one. With RESTLESS_MOVES in the environment the
// finger then plays on from there, while what the server answers it is bent, too. RESTLESS_SEED bends in other ways.

namespace {

class BentReplies : public Everywhere, public testing::WithParamInterface<ListeningScreen> {
 protected:
  using Bytes = Bender::Bytes;
  using Server = Requests::Server;

  BentReplies() {
    Current = this;
    Engine::HandleInput = [] {  // the frame's first step, before the game looks for replies
      Touches::HandleInput();
      if (!Current->m_is_bending) return;
      Requests::GameLink.Dispatch(
          {[](QoNwkPacket& packet) { Current->Intercept(packet); }, Requests::HandleLostRequest});
    };
    std::signal(SIGALRM, [](int) { std::abort(); });  // a hang, and where
  }
  ~BentReplies() override { alarm(0); }

  // In a process of their own, as the world that gives them would stay in the client's model.
  static void SetUpTestSuite() {
    std::FILE* file = std::tmpfile();
    const pid_t child = fork();
    if (child == 0) {
      for (const Bytes& each : GoodAnswers().Frames) {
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

  // In a new world, whose records have the ids that the good answers speak of.
  void OpenScreen() {
    alarm(Patience);
    if (CommonNetwork::Instance) {
      Frame();  // a login that has just come starts first, or it would connect once more behind our back
      sandbox.RestartWith("");
      NetworkDispatcher::LoginServerPort = sandbox.LoginPort();
      CommonNetwork::Instance->ReturnToLogin();
      Frame();
    }
    const ListeningScreen& screen = GetParam();
    ASSERT_NO_FATAL_FAILURE(GoTo(screen.Place, "", screen.Tribe));
    screen.Open();
    if (screen.Place >= Whereabouts::Home) AwaitReplies();
    Run(0.5f);
    m_panels.clear();
    Follow(screen.Steps);
    Run(0.5f);  // what closes by itself has closed
    m_scene = Engine::SceneName();
    for (const Ref<UIGameBehavier>& each : UIManager::UIObjList()) {
      if (each) m_panels.emplace_back(&each->Object());
    }
  }
  void Follow(const std::vector<std::string>& steps) {
    bool is_silent = false;
    for (const std::string& step : steps) {
      const std::string name = step.substr(step.find(' ') + 1);
      if (step.starts_with("game ")) {
        sandbox.Tell(step);
        is_silent |= name == "silent";
      } else if (step.starts_with("type ")) {
        Type(name, "火山之子");  // a neighbour
      } else if (step.starts_with("await ")) {
        AwaitShown(name);
        m_panels.emplace_back(Hand::Find(name));
      } else {
        ClickSoon(name);
      }
      if (is_silent) continue;
      AwaitReplies();
      Run(0.4f);
    }
  }
  bool IsScreenOpen() const {
    return Engine::SceneName() == m_scene && std::ranges::all_of(m_panels, [](const auto& each) { return !!each; });
  }

  // As if it came from that server, as the answer to its request. False when no handler takes it.
  bool SendBent(Server from, const Bytes& good) {
    QoNwkPacket frame(good), request(QoNwkPacket::NPT_REQUEST);
    for (int left = frame.ReadUInt8(); left > 0; --left) request.Write(frame.ReadUInt8());
    QoNwkPacket reply(m_bender.BendFrom(frame.GetReadOffset(), good, AnyGood()));
    reply.SetReadOffset(frame.GetReadOffset());
    return Requests::HandleReply(from, reply, &request);
  }

  void Intercept(QoNwkPacket& packet) {
    if (m_bender.Below(2) == 0) return Requests::HandlePacket(Server::Game, packet);
    const Bytes bytes(packet.GetData().begin(), packet.GetData().end());
    QoNwkPacket bent(m_bender.BendFrom(packet.GetDataPos(), bytes, AnyGood()));
    bent.ChannelID = packet.ChannelID;
    Requests::HandlePacket(Server::Game, bent);
  }

  void BendForEveryHandler() {
    auto handlers = Requests::AllHandled();
    for (std::size_t i = 0; i < handlers.size(); ++i) std::swap(handlers[i], handlers[m_bender.Below(i + 1)]);
    for (const auto& [from, id] : handlers) {
      bool has_run = false;
      for (const Bytes& good : Good) {
        if (IdOf(good) != id) continue;
        alarm(Patience);
        if (!IsScreenOpen()) {
          ASSERT_NO_FATAL_FAILURE(OpenScreen());
        }
        has_run = SendBent(from, good);
        Frame(0.1f);
        LookForExceptions(id.Name());
      }
      EXPECT_TRUE(has_run) << id.Name() << " wants a good answer in GoodAnswers.cpp";
    }
  }

  void PlayOn(int moves) {
    sandbox.Tell("game good");
    for (; moves > 0; --moves) {
      alarm(Patience);
      if (IsAtLogin()) {  // a bent list of servers may lead anywhere
        if (GetParam().Place == Whereabouts::Login) return;
        ASSERT_NO_FATAL_FAILURE(OpenScreen());
      }
      m_is_bending = true;
      m_finger.Move();
      for (int i = 0; i < 4; ++i) {
        const Bytes& good = AnyGood();
        if (!EndsTheStay(good)) SendBent(Server::Game, good);
      }
      Frame();
      m_is_bending = false;
      LookForExceptions(m_finger.LastMoves());
    }
  }

 private:
  static constexpr unsigned Patience = 200;  // seconds, for one step on a busy machine

  void LookForExceptions(std::string_view after) {
    for (const std::string& line : Logged()) {
      if (line.starts_with("Exception in")) ADD_FAILURE() << line << "\nafter\n" << after;
    }
  }
  static NetProtocol IdOf(const Bytes& frame) {
    return NetProtocol(static_cast<int>(QoNwkPacket(frame).GetPacketID()));
  }
  static bool EndsTheStay(const Bytes& frame) {
    const NetProtocol id = IdOf(frame);
    return id == NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2 || id == NetProtocol::EVENT_MGS_SEND_CLIENTOFFLINE;
  }
  const Bytes& AnyGood() { return Good[static_cast<std::size_t>(m_bender.Below(Good.size()))]; }

  static inline std::vector<Bytes> Good;
  static inline BentReplies* Current = nullptr;

  // Each screen gets bends of its own.
  const unsigned m_seed = RestlessFinger::Seed() + static_cast<unsigned>(std::hash<std::string>()(GetParam().Name));
  Bender m_bender{m_seed};
  RestlessFinger m_finger{m_seed};
  bool m_is_bending = false;
  std::string m_scene;
  std::vector<Ref<SceneObject>> m_panels;
};

TEST_P(BentReplies, ReachEveryHandlerAndBreakNothing) {
  ASSERT_NO_FATAL_FAILURE(OpenScreen());
  ASSERT_NO_FATAL_FAILURE(BendForEveryHandler());
  PlayOn(RestlessFinger::MovesOr(0));
}

INSTANTIATE_TEST_SUITE_P(On, BentReplies, testing::ValuesIn(ListeningScreens()),
                         [](const auto& each) { return each.param.Name; });

}  // namespace
