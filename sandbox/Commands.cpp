#include "sandbox/Commands.h"

#include <sstream>

#include "data/LocalDataManager.h"
#include "data/rows/StoreRows.h"
#include "model/base/CommonManager.h"
#include "model/missions/ActivityInst.h"
#include "model/missions/MissionInst.h"
#include "model/social/MailInst.h"
#include "model/social/MessageInst.h"
#include "model/tribe/TribeInfo.h"
#include "platform/base/Number.h"
#include "platform/base/Text.h"
#include "sandbox/ClientView.h"
#include "sandbox/GameServer.h"
#include "sandbox/LoginServer.h"
#include "sandbox/Packets.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

using Command = Commands::Table::mapped_type;

// Creates a command that has no parameters.
Command WithoutParameters(std::function<void()> action) {
  return [action](const std::string& rest) {
    if (rest.empty()) action();
    return rest.empty();
  };
}

// Creates a command whose parameter is a number of seconds.
Command WithSeconds(std::function<void(float)> action) {
  return [action](const std::string& rest) {
    const std::optional<float> seconds = ParseFloat(rest);
    if (seconds) action(*seconds);
    return seconds.has_value();
  };
}

// Adds the commands for simulated errors, which both servers have. They begin with the name of the server, such as
// "game silent".
void AddCommandsFor(Node& node, const std::string& name, Commands::Table& table) {
  using Kind = InjectedFaults::Kind;
  const std::pair<const char*, Kind> kinds[] = {{" good", Kind::None},
                                                {" silent", Kind::Silent},
                                                {" refusing", Kind::Refusing},
                                                {" cut-off", Kind::CutOff},
                                                {" nonsense", Kind::Nonsense}};
  for (const auto& [word, kind] : kinds) {
    // These commands also end "refuse", "deny" and "hang-up".
    table[name + word] = WithoutParameters([&node, kind = kind] {
      node.Faults.What = kind;
      node.Faults.Refused = node.Faults.Denied = node.Faults.HungUpOn = {};
    });
  }
  table[name + " moody"] = [&node](const std::string& rest) {
    const std::optional<int> seed = ParseInt(rest);
    if (!seed) return false;
    node.Faults.What = Kind::Moody;
    node.Faults.Refused = node.Faults.Denied = node.Faults.HungUpOn = {};
    node.Faults.Random.seed(static_cast<unsigned>(*seed));
    return true;
  };
  table[name + " stall"] = WithoutParameters([&node] { node.Stall(); });
  table[name + " go-on"] = WithoutParameters([&node] { node.GoOn(); });
  table[name + " delay"] = WithSeconds([&node](float seconds) { node.Faults.Delay = seconds; });
  for (const auto& [word, chosen] : {std::pair{" refuse", &InjectedFaults::Refused},
                                     {" deny", &InjectedFaults::Denied},
                                     {" hang-up", &InjectedFaults::HungUpOn},
                                     {" lose", &InjectedFaults::Lost}}) {
    table[name + word] = [&node, chosen = chosen](const std::string& request) {
      const auto id = NetProtocol::Find(request);
      if (id) node.Faults.*chosen = *id;
      return id.has_value();
    };
  }
  table[name + " drop"] = WithoutParameters([&node] { node.DropClients(); });
  table[name + " close"] = WithoutParameters([&node] { node.Close(); });
  table[name + " open"] = [&node, port = node.Port()](const std::string& rest) {
    return rest.empty() && node.Open(port);  // fails if another program uses the port by now
  };
}

void PushChanges(GameServer& game, const TribeInst& tribe, const ClientView& client) {
  for (QoNwkPacket& change : client.Changes()) game.Push(tribe, std::move(change));
}

// Moves the clock of the server forward and informs all clients at once, because they compute remaining times from the
// dates in the next replies.
void MoveClock(GameServer& game, float seconds) {
  CommonManager::SetCurDateTimeOA(CommonManager::SecondsFromNow(seconds));
  for (const TribeInst* tribe : game.TribesOnline()) {
    game.Push(*tribe, Message(Id::EVENT_MGS_SYNC_DATETIME, CommonManager::CurDateTimeOA()));
  }
}

// Finishes a purchase as if a payment service had reported the payment. The order has the form
// CODE,PRICE,ACCOUNT,TRIBE,SERVER.
bool ReportPayment(GameServer& game, const std::string& order) {
  const auto fields = Split(order, ',');
  const GoodsData* goods = fields.size() == 5 ? DataBank().GetGoodsDataByCode(fields[0]) : nullptr;
  TribeInst* tribe = goods ? TribeInfo::GetInst(ParseInt(fields[3]).value_or(0)) : nullptr;
  if (!tribe) return false;
  ClientView client(*tribe);
  QoNwkPacket completed;
  if (!CompletePurchase(*tribe, *goods, completed)) return false;
  client.AssumeClientKnowsBalance();  // the client does the same when it receives the next message
  game.Push(*tribe, std::move(completed));
  PushChanges(game, *tribe, client);
  return true;
}

// Creates a command with the parameters PRODUCT COUNT, which gives the product to all players or takes it from them.
Command ChangeStock(GameServer& game, void (*change)(TribeInst&, const ProductStacks&)) {
  return [&game, change](const std::string& rest) {
    ProductStack stack;
    if (!(std::istringstream(rest) >> stack.ProtoID >> stack.Count) || !stack.MyData()) return false;
    for (TribeInst* tribe : game.Tribes()) {
      const ClientView client(*tribe);
      change(*tribe, {stack});
      PushChanges(game, *tribe, client);
    }
    return true;
  };
}

// Takes products from a tribe. If the tribe has less than that, takes all that it has.
void TakeAway(TribeInst& tribe, const ProductStacks& stacks) {
  for (const ProductStack& stack : stacks) {
    const int count = std::min(stack.Count, tribe.GetRemainProductStorage(stack.ProtoID));
    if (stack.ProtoID == CommonManager::PowerProductID) tribe.UsePower(count);
    tribe.UseStorage(stack.ProtoID, count, DiamondEventType::GMAdd);
  }
}

bool GiveMission(GameServer& game, const std::string& id) {
  for (TribeInst* tribe : game.Tribes()) {
    const std::vector<MissionInst*> begun = RestartMission(*tribe, ParseInt(id).value_or(0));
    if (begun.empty()) return false;
    game.Push(*tribe, Message(Id::EVENT_MGS_GET_MISSION_LIST, begun));
  }
  return true;
}

bool MailToAll(GameServer& game, const std::string& text) {
  for (TribeInst* tribe : game.Tribes()) {
    MailInst& mail = SendMail(*tribe, "漂流瓶", text.empty() ? "海浪送来了一份礼物。" : text,
                              {{CommonManager::DiamondProductID, 10}, {CommonManager::WoodsProductID, 100}});
    game.Push(*tribe, Message(Id::EVENT_MGS_PUSH_NEW_MAIL_LIST, std::vector{&mail}));
  }
  return true;
}

// Creates a command that sends a message to all players. Its parameter is the text; without a text, the default one is
// sent.
Command Announce(GameServer& game, MessageType type, const char* default_text) {
  return [&game, type, default_text](const std::string& text) {
    TribeInst* speaker = type == MessageType::World ? Neighbours().front() : nullptr;
    if (speaker) speaker->LastSendChatTime = {};  // lifts the pause that players have to make between two messages
    MessageInst* message =
        MessageInfo::GenerateMessageInst(type, speaker ? speaker->ID : 0, 0, text.empty() ? default_text : text);
    for (const TribeInst* tribe : game.Tribes()) game.Push(*tribe, Message(Id::EVENT_MGS_PUSH_MESSAGE, message));
    return true;
  };
}

bool WhisperToAll(GameServer& game, const std::string& text) {
  for (const TribeInst* tribe : game.TribesOnline()) {
    MessageInst* message = MessageInfo::GenerateMessageInst(MessageType::Personal, Neighbours().front()->ID, tribe->ID,
                                                            text.empty() ? "有空来我的岛上坐坐" : text);
    game.Push(*tribe, Message(Id::EVENT_MGS_PUSH_MESSAGE, message));
  }
  return true;
}

void WinFans(GameServer& game) {
  for (TribeInst* tribe : game.Tribes()) {
    const auto fan = std::ranges::find_if(Neighbours(), [tribe](TribeInst* each) { return Befriend(*each, *tribe); });
    if (fan != Neighbours().end()) PushNewFan(game, **fan, *tribe);
  }
}

// Lets the first neighbour damage the world boss by the given number, or without a number by a tenth of the boss's hit
// points.
bool LetNeighbourHitBoss(GameServer& game, const std::string& rest) {
  ActivityInst* boss = RunningWorldBoss();
  PlayerInst* rival = boss ? boss->GetPlayerInstByTribeInstID(Neighbours().front()->ID) : nullptr;
  const std::optional<int> damage = rival && rest.empty() ? boss->TotalScore / 10 : ParseInt(rest);
  if (!rival || !damage || boss->MyState() != ActivityState::Started) return false;
  rival->DoPlayerAction(PlayerAction::AttackBoss, *damage);
  DamageBossAndPush(game, *boss, *rival, *damage);
  return true;
}

}  // namespace

// The table of all commands; Commands.h explains them.
Commands::Commands(LoginServer& login, GameServer& game)
    : m_table{
          {"login offline", WithoutParameters([&] { login.IsOffline = true; })},
          {"login online", WithoutParameters([&] { login.IsOffline = false; })},
          {"login no-servers", WithoutParameters([&] { login.HasGameServer = false; })},
          {"login servers", WithoutParameters([&] { login.HasGameServer = true; })},
          {"game terse", WithoutParameters([&] { game.GetNode().IsTerse = true; })},
          {"game talkative", WithoutParameters([&] { game.GetNode().IsTerse = false; })},
          {"game refuse-tokens", WithoutParameters([&] { game.RefusesTokens = true; })},
          {"game accept-tokens", WithoutParameters([&] { game.RefusesTokens = false; })},
          {"game attack", WithoutParameters([&] { game.BeginAttack(); })},
          {"game peace", WithoutParameters([&] { game.EndAttack(); })},
          {"game force-off", WithoutParameters([&] { game.ForceOff(); })},
          {"game clock", WithSeconds([&](float seconds) { MoveClock(game, seconds); })},
          {"game pay", [&](const std::string& order) { return ReportPayment(game, order); }},
          {"game give", ChangeStock(game, Grant)},
          {"game take", ChangeStock(game, TakeAway)},
          {"game mission", [&](const std::string& id) { return GiveMission(game, id); }},
          {"game mail", [&](const std::string& text) { return MailToAll(game, text); }},
          {"game chat", Announce(game, MessageType::World, "今天的海风真不错")},
          {"game whisper", [&](const std::string& text) { return WhisperToAll(game, text); }},
          {"game notice", Announce(game, MessageType::Warning, "服务器今晚维护")},
          {"game marquee", Announce(game, MessageType::Marquee, "深海巨妖出现了，快来一起挑战")},
          {"game fan", WithoutParameters([&] { WinFans(game); })},
          {"game boss", [&](const std::string& damage) { return LetNeighbourHitBoss(game, damage); }},
      } {
  AddCommandsFor(login.GetNode(), "login", m_table);
  AddCommandsFor(game.GetNode(), "game", m_table);
}

bool Commands::Run(const std::string& line) const {
  std::istringstream words(line);
  std::string server, order, rest;
  std::getline(words >> server >> order >> std::ws, rest);
  const auto command = m_table.find(server + " " + order);
  return command != m_table.end() && command->second(rest);
}
