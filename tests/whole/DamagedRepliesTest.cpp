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
#include "tests/support/Damager.h"
#include "tests/support/GoodAnswers.h"
#include "tests/support/RestlessFinger.h"
#include "tests/whole/ListeningScreens.h"

// Damaged replies must never cause an exception, a crash or a hang. On each screen that listens to replies, this test
// passes a damaged reply to every reply handler. With RESTLESS_MOVES in the environment, it then also taps at random
// for that many moves, while half of the server's replies are damaged. RESTLESS_SEED changes the random numbers.

namespace {

class DamagedReplies : public AtAnyPlace, public testing::WithParamInterface<ListeningScreen> {
 protected:
  using Bytes = Damager::Bytes;
  using Server = Requests::Server;

  DamagedReplies() {
    Current = this;
    // In each frame, the game calls HandleInput before it reads the server's replies. So this function can read the
    // replies first, and damage some of them.
    Engine::HandleInput = [] {
      Touches::HandleInput();
      if (!Current->m_damages_replies) return;
      Requests::GameLink.Dispatch(
          {[](QoNwkPacket& packet) { Current->Intercept(packet); }, Requests::HandleLostRequest});
    };
    std::signal(SIGALRM, [](int) { std::abort(); });  // if a step hangs, the core dump shows where
  }
  ~DamagedReplies() override { alarm(0); }

  // Lets a child process create the correct replies, and reads them from a temporary file. Creating them fills the
  // model with the records of a whole world, which must not be in this process.
  static void SetUpTestSuite() {
    std::FILE* file = std::tmpfile();
    const pid_t child = fork();
    if (child == 0) {
      for (const Bytes& reply : GoodAnswers().Frames) {
        const std::size_t size = reply.size();
        std::fwrite(&size, sizeof size, 1, file);
        std::fwrite(reply.data(), 1, size, file);
      }
      std::fflush(file);
      _exit(0);
    }
    waitpid(child, nullptr, 0);
    std::rewind(file);
    GoodReplies.clear();
    for (std::size_t size = 0; std::fread(&size, sizeof size, 1, file) == 1;) {
      EXPECT_EQ(std::fread(GoodReplies.emplace_back(size).data(), 1, size, file), size);
    }
    std::fclose(file);
  }

  // Opens the screen that is tested. Always starts a new world, in which records get the same ids as in GoodReplies.
  void OpenScreen() {
    alarm(MostSecondsForAStep);
    if (CommonNetwork::Instance) {
      // If the login scene has just been loaded, it connects to the server in this frame. ReturnToLogin then ends the
      // connection, and loads the login scene again. Without this frame, the old scene would only connect after
      // ReturnToLogin, and the new scene could miss that there is a connection already.
      Frame();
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
    Run(0.5f);  // until panels that close by themselves are gone
    m_scene = Engine::SceneName();
    for (const Ref<UIGameBehavier>& panel : UIManager::UIObjList()) {
      if (panel) m_panels.emplace_back(&panel->Object());
    }
  }
  // Does the steps of a ListeningScreen. Waits for the replies to each step, unless the server is silent.
  void Follow(const std::vector<std::string>& steps) {
    bool is_silent = false;
    for (const std::string& step : steps) {
      const std::string name = step.substr(step.find(' ') + 1);
      if (step.starts_with("game ")) {
        sandbox.Tell(step);
        is_silent |= name == "silent";
      } else if (step.starts_with("type ")) {
        Type(name, "火山之子");  // the name of a tribe that exists in the sandbox, for the search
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
    return Engine::SceneName() == m_scene && std::ranges::all_of(m_panels, [](const auto& panel) { return !!panel; });
  }

  // Damages a reply and passes it to the client, as if it had come from the server `from`. `good_reply` is a packet.
  // Its content is one byte with the length of the request's fields, then these fields, and then the fields of the
  // reply. Only the fields of the reply are damaged. Returns false if the client has no handler for this reply.
  bool SendDamaged(Server from, const Bytes& good_reply) {
    QoNwkPacket frame(good_reply), request(QoNwkPacket::NPT_REQUEST);
    for (int left = frame.ReadUInt8(); left > 0; --left) request.Write(frame.ReadUInt8());
    QoNwkPacket reply(m_damager.DamageAfter(frame.GetReadOffset(), good_reply, AnyGoodReply()));
    reply.SetReadOffset(frame.GetReadOffset());
    return Requests::RunHandler(from, reply, &request);
  }

  // Damages about half of the packets that arrive from the game server, before the client handles them.
  void Intercept(QoNwkPacket& packet) {
    if (m_damager.Below(2) == 0) return Requests::HandlePacket(Server::Game, packet);
    const Bytes bytes(packet.GetData().begin(), packet.GetData().end());
    QoNwkPacket damaged(m_damager.DamageAfter(packet.GetDataPos(), bytes, AnyGoodReply()));
    damaged.ChannelID = packet.ChannelID;
    Requests::HandlePacket(Server::Game, damaged);
  }

  // Calls the handlers in random order. If a reply closes the screen, opens it again.
  void SendDamagedReplyToEveryHandler() {
    auto handlers = Requests::AllHandled();
    for (std::size_t i = 0; i < handlers.size(); ++i) std::swap(handlers[i], handlers[m_damager.Below(i + 1)]);
    for (const auto& [from, id] : handlers) {
      bool has_run = false;
      for (const Bytes& good_reply : GoodReplies) {
        if (IdOf(good_reply) != id) continue;
        alarm(MostSecondsForAStep);
        if (!IsScreenOpen()) {
          ASSERT_NO_FATAL_FAILURE(OpenScreen());
        }
        has_run = SendDamaged(from, good_reply);
        Frame(0.1f);
        LookForExceptions(id.Name());
      }
      EXPECT_TRUE(has_run) << id.Name() << " needs a correct reply in GoodAnswers.cpp";
    }
  }

  // Taps at random while replies are damaged, and also sends replies that nobody has asked for.
  void PlayOn(int moves) {
    sandbox.Tell("game good");  // lets the server answer again, because some screens have made it silent
    for (; moves > 0; --moves) {
      alarm(MostSecondsForAStep);
      // Does not tap at the login: with a damaged list of servers, the client might connect to any address.
      if (IsAtLogin()) {
        if (GetParam().Place == Whereabouts::Login) return;
        ASSERT_NO_FATAL_FAILURE(OpenScreen());
      }
      m_damages_replies = true;
      m_finger.Move();
      for (int i = 0; i < 4; ++i) {
        const Bytes& good_reply = AnyGoodReply();
        if (!EndsTheSession(good_reply)) SendDamaged(Server::Game, good_reply);
      }
      Frame();
      m_damages_replies = false;
      LookForExceptions(m_finger.LastMoves());
    }
  }

 private:
  static constexpr unsigned MostSecondsForAStep = 200;  // for one step on a busy machine

  void LookForExceptions(std::string_view after) {
    for (const std::string& line : Logged()) {
      if (line.starts_with("Exception in")) ADD_FAILURE() << line << "\nafter\n" << after;
    }
  }
  static NetProtocol IdOf(const Bytes& frame) {
    return NetProtocol(static_cast<int>(QoNwkPacket(frame).GetPacketID()));
  }
  // Whether the reply could send the player back to the login.
  static bool EndsTheSession(const Bytes& frame) {
    const NetProtocol id = IdOf(frame);
    return id == NetProtocol::EVENT_MGS_VALIDATE_LOGIN_TOKEN2 || id == NetProtocol::EVENT_MGS_SEND_CLIENTOFFLINE;
  }
  const Bytes& AnyGoodReply() { return GoodReplies[static_cast<std::size_t>(m_damager.Below(GoodReplies.size()))]; }

  static inline std::vector<Bytes> GoodReplies;
  static inline DamagedReplies* Current = nullptr;

  // A different seed for each screen, so that the replies are damaged in different ways
  const unsigned m_seed = RestlessFinger::Seed() + static_cast<unsigned>(std::hash<std::string>()(GetParam().Name));
  Damager m_damager{m_seed};
  RestlessFinger m_finger{m_seed};
  bool m_damages_replies = false;
  std::string m_scene;
  std::vector<Ref<SceneObject>> m_panels;
};

TEST_P(DamagedReplies, ReachEveryHandlerAndBreakNothing) {
  ASSERT_NO_FATAL_FAILURE(OpenScreen());
  ASSERT_NO_FATAL_FAILURE(SendDamagedReplyToEveryHandler());
  PlayOn(RestlessFinger::MovesOr(0));
}

INSTANTIATE_TEST_SUITE_P(On, DamagedReplies, testing::ValuesIn(ListeningScreens()),
                         [](const auto& test) { return test.param.Name; });

}  // namespace
