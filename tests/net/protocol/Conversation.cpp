#include "tests/net/protocol/Conversation.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "data/LocalDataManager.h"
#include "data/rows/TaskRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "model/base/CommonManager.h"
#include "model/buildings/BuildingInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/NetworkDispatcher.h"
#include "platform/base/Text.h"

namespace {

template <class Record>
Record& Found(Record* record) {
  if (!record) throw std::runtime_error("the client has no such record");
  return *record;
}

// Describes each avatar of a tribe in one line. So a test can compare the avatars of the client with those of the
// sandbox.
std::vector<std::string> DescribeAvatars(const TribeInst& tribe) {
  std::vector<std::string> avatars;
  for (const AvatarInst* each : tribe.AvatarInstList()) {
    avatars.push_back(FormatText("{0}: grade {1}, exp {2}, stars {3}, level {4}, horse {5}, worth {6}", each->ProtoID,
                                 each->Grade, each->Exp, each->Stars, each->Level, each->HorseInstID,
                                 each->TotalBattlePoint()));
    for (const int skill : each->MySkillIDs) avatars.back() += " " + std::to_string(each->GetSkillGrade(skill));
  }
  return avatars;
}

}  // namespace

Conversation::Conversation() {
  Requests::IsOwnTribeShown = [] { return true; };
  Listen(Net::OnError, [this](DBRetType code) { refusals.push_back(code); });
  Listen(Net::OnWarning, [this](const std::string& text) { warnings.push_back(text); });
  Listen(Net::OnRewards, [this](const ProductStacks& rewards) { shown = rewards; });
}

Conversation::~Conversation() { Requests::IsOwnTribeShown = nullptr; }

// Logs in as a new account, and creates a tribe of this name.
void Conversation::Enter(const std::string& name) {
  Net::LoginLink.Connect("127.0.0.1", sandbox.LoginPort());
  ASSERT_TRUE(WaitUntil([] { return Net::LoginLink.IsConnected(); }));
  Net::SubmitCreateAccount(name, "secret", "device");
  Net::SubmitValidateNameAndPassword(name, "secret");
  ASSERT_TRUE(WaitUntil([] { return NetworkDispatcher::ConnectGameServer(ServerInfo::GameServerCurrent); }));
  ASSERT_TRUE(WaitUntil([] { return Net::GameLink.IsConnected(); }));
  Net::SubmitValidateLoginToken(AccountInfo::Token, /*is_reconnect=*/false, /*get_datas=*/true);
  Net::SubmitCreateTribe(CommonManager::PlayerTribeProtoID, name, /*parent_id=*/0, /*master_id=*/0,
                         /*default_buildings=*/true);
  ASSERT_TRUE(WaitUntil(AccountInfo::MyTribe));
  m_wealth = WealthOfClient();
}

bool Conversation::WaitUntil(const std::function<bool()>& condition) {
  for (int tries = 0; tries < 30'000; ++tries) {
    Requests::Dispatch();
    if (condition()) return true;
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return false;
}

// Sends one more request. A server answers requests in the order in which they arrive. So when the reply to the last
// request has come, all other replies have come, too.
void Conversation::WaitForReplies() {
  const PendingRequest last = Requests::Send(Guard::Game, NetProtocol::EVENT_MLS_GET_BOARDCAST_MESSAGE_LIST);
  EXPECT_TRUE(WaitUntil([&last] { return !last; }));
}

void Conversation::MoveClock(int seconds) {
  sandbox.Tell("game clock " + std::to_string(seconds));
  Net::SubmitSyncDateTime();
  WaitForReplies();
}

// Counts the goods that the tribe owns, according to the client. The key is the product's id, or the negative id for
// goods that are still in other buildings than the store. Key 0 is the tribe's grade.
Conversation::Wealth Conversation::WealthOfClient() {
  Wealth wealth{{0, Tribe().Grade}};
  for (const int product :
       {CommonManager::DiamondProductID, CommonManager::TribeExpProductID, CommonManager::StarProductID,
        CommonManager::FriendshipProductID, CommonManager::PowerProductID}) {
    wealth[product] = Tribe().GetRemainProductStorage(product);
  }
  for (const BuildingInst* building : Tribe().BuildingInstList()) {
    for (const StorageInst* stack : building->Products()) {
      wealth[building == Tribe().MyStoreBuilding() ? stack->ProtoID : -stack->ProtoID] += stack->Count;
    }
  }
  return wealth;
}

Conversation::Wealth Conversation::Step(const PendingRequest& request) {
  EXPECT_TRUE(request) << "the request was not sent";
  return Step();
}

// Fetches the tribe from the sandbox. This must not change the client's data, because client and sandbox should agree.
// Returns what the tribe has gained and lost since the last step.
Conversation::Wealth Conversation::Step() {
  WaitForReplies();
  const Wealth before_fetching = WealthOfClient();
  const std::vector<std::string> avatars = DescribeAvatars(Tribe());
  Net::SubmitGetTribeByID(Tribe().ID);
  WaitForReplies();
  Wealth change = WealthOfClient();  // the present amounts; those after the last step are subtracted below
  EXPECT_EQ(before_fetching, change) << "the data of the client before and after it was fetched from the sandbox";
  EXPECT_EQ(avatars, DescribeAvatars(Tribe()));
  EXPECT_TRUE(std::exchange(refusals, {}).empty());
  // std::exchange saves the present amounts in m_wealth, for the next step. It returns the amounts after the last step,
  // which the loop subtracts from the present amounts.
  for (const auto& [product, count] : std::exchange(m_wealth, change)) change[product] -= count;
  std::erase_if(change, [](const auto& entry) { return entry.second == 0; });
  return change;
}

TribeInst& Conversation::Tribe() { return Found(AccountInfo::MyTribe()); }
BuildingInst& Conversation::BuildingOf(int proto_id) {
  return Found(Tribe().GetRelateObjByProtoID<BuildingInst>(proto_id));
}
AvatarInst& Conversation::AvatarOf(int proto_id) { return Found(Tribe().FindAvatarInstByProtoID(proto_id)); }
TaskInst& Conversation::TaskOf(int proto_id) { return Found(Tribe().FindTaskInstByProtoID(proto_id)); }

TaskInst& Conversation::PortOf(TaskEventType event) {
  return Found(
      Tribe().FindChild<TaskInst>([event](const TaskInst& task) { return task.MyData()->MyEventType() == event; }));
}

std::vector<TribeInst*> Conversation::Neighbours() {
  std::vector<TribeInst*> found;
  Listener listener;
  listener.Listen(Net::OnSearchTribeInstsByNameData,
                  [&found](const std::vector<TribeInst*>& tribes) { found = tribes; });
  Net::SubmitSearchTribeInstsByName(false, "", 5);
  WaitForReplies();
  return found;
}
