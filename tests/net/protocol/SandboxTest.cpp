#include <gtest/gtest.h>

#include <chrono>
#include <functional>
#include <thread>

#include "data/LocalDataManager.h"
#include "model/account/AccountInfo.h"
#include "model/base/CommonManager.h"
#include "model/tribe/TribeInst.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/base/Log.h"
#include "tests/support/Sandbox.h"

namespace {

// The client's requests against the servers that it is played with.
class SandboxTest : public testing::Test, public Listener {
 protected:
  SandboxTest() {
    Log::Watch([](LogLevel, const std::string&) {});
    LocalDataManager::Instance().LoadData();
    Listen(Requests::OnError, [this](DBRetType code, NetProtocol) { error = code; });
  }
  ~SandboxTest() override {
    Requests::LoginLink.Disconnect();
    Requests::GameLink.Disconnect();
    ServerInfo::GameServerCurrent.reset();
    AccountInfo::TribeInstID = 0;
    CommonManager::ClearAllInsts();
    FreeRecords();
    Log::Watch({});
  }

  // Plays on until it is so.
  static bool Await(const std::function<bool()>& condition) {
    for (int tries = 0; tries < 20'000; ++tries) {
      Requests::Dispatch();
      if (condition()) return true;
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return false;
  }
  // Plays on until the event comes.
  template <class... Arguments>
  static bool Await(Event<Arguments...>& event) {
    bool has_come = false;
    Listener waiting;
    waiting.Listen(event, [&](const Arguments&...) { has_come = true; });
    return Await([&] { return has_come; });
  }

  void LogIn(const std::string& name) {
    ASSERT_TRUE(Requests::LoginLink.Connect("127.0.0.1", sandbox.LoginPort()));
    ASSERT_TRUE(Await(Requests::LoginLink.OnConnected));
    LoginMessages::SubmitCreateAccount(name, "secret", "device");
    ASSERT_TRUE(Await(LoginMessages::OnCreateAccount));
    LoginMessages::SubmitValidateNameAndPassword(name, "secret");
    ASSERT_TRUE(Await(LoginMessages::OnGetGameServerList));
  }
  void EnterGame() {
    ASSERT_TRUE(NetworkDispatcher::ConnectGameServer(ServerInfo::GameServerCurrent));
    ASSERT_TRUE(Await(Requests::GameLink.OnConnected));
    TribeMessages::SubmitValidateLoginToken(AccountInfo::Token, false, true);
  }

  Sandbox sandbox;
  DBRetType error;
};

TEST_F(SandboxTest, LeadsANewPlayerToATribe) {
  LogIn("anna");
  EnterGame();
  ASSERT_TRUE(Await(TribeMessages::OnValidateLoginToken));
  EXPECT_EQ(AccountInfo::TribeInstID, 0);
  TribeMessages::SubmitCreateTribe(CommonManager::PlayerTribeProtoID, "Anna", 0, 0, true);
  ASSERT_TRUE(Await(TribeMessages::OnCreateTribeInstData));

  TribeInst* tribe = AccountInfo::MyTribe();
  ASSERT_TRUE(tribe);
  EXPECT_EQ(tribe->Name, "Anna");
  EXPECT_TRUE(tribe->TotalDatas);
  EXPECT_GT(tribe->GetHomeGrade(), 0);
  EXPECT_GT(tribe->Money(), 0);
  EXPECT_GT(tribe->Woods(), 0);
  EXPECT_TRUE(tribe->MasterAvatarInst());
  EXPECT_EQ(tribe->AvatarInstList().size(), 3u);
  EXPECT_TRUE(tribe->FindTaskInstByProtoID(CommonManager::FirstTaskProtoID));
}

}  // namespace
