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

// Chooses how the server answers all requests from now on. Also ends the effects of the commands "refuse", "deny" and
// "hang-up", each of which applies to only one kind of request.
void SwitchTo(InjectedFaults::Kind kind, Node& node) {
  node.Faults.What = kind;
  node.Faults.Refused = node.Faults.AnsweredWithZeros = node.Faults.HungUpOn = {};
}

// Creates a command that chooses which request a simulated fault affects.
Command ForOneRequest(Node& node, NetProtocol InjectedFaults::*field) {
  return [&node, field](const std::string& name) {
    const std::optional<NetProtocol> request = NetProtocol::Find(name);
    if (request) node.Faults.*field = *request;
    return request.has_value();
  };
}

// Adds the commands with which tests simulate errors of a server.
void AddCommandsFor(Node& node, const std::string& server, Commands::Table& table) {
  using Kind = InjectedFaults::Kind;
  table[server + " good"] = WithoutParameters([&node] { SwitchTo(Kind::None, node); });
  table[server + " silent"] = WithoutParameters([&node] { SwitchTo(Kind::Silent, node); });
  table[server + " refusing"] = WithoutParameters([&node] { SwitchTo(Kind::Refusing, node); });  // all requests
  table[server + " cut-off"] = WithoutParameters([&node] { SwitchTo(Kind::CutOff, node); });
  table[server + " nonsense"] = WithoutParameters([&node] { SwitchTo(Kind::Nonsense, node); });
  // "moody": replies to about every eighth request with an error code. The parameter is the seed for choosing these
  // requests at random.
  table[server + " moody"] = [&node](const std::string& rest) {
    const std::optional<int> seed = ParseInt(rest);
    if (!seed) return false;
    SwitchTo(Kind::Moody, node);
    node.Faults.Random.seed(static_cast<unsigned>(*seed));
    return true;
  };

  // These commands take the name of the request that they affect.
  table[server + " refuse"] = ForOneRequest(node, &InjectedFaults::Refused);  // answers with an error code
  table[server + " deny"] = ForOneRequest(node, &InjectedFaults::AnsweredWithZeros);
  table[server + " hang-up"] = ForOneRequest(node, &InjectedFaults::HungUpOn);  // closes the connection
  table[server + " lose"] = ForOneRequest(node, &InjectedFaults::Lost);         // sends no reply to the next one

  table[server + " delay"] = WithSeconds([&node](float seconds) { node.Faults.Delay = seconds; });
  table[server + " stall"] = WithoutParameters([&node] { node.Stall(); });  // answers nothing until "go-on"
  table[server + " go-on"] = WithoutParameters([&node] { node.GoOn(); });
  table[server + " drop"] = WithoutParameters([&node] { node.DropClients(); });
  table[server + " close"] = WithoutParameters([&node] { node.Close(); });
  table[server + " open"] = [&node, port = node.Port()](const std::string& rest) {
    return rest.empty() && node.Open(port);  // fails if another program uses the port by now
  };
}

// Sends a player the changes of his tribe that ClientView finds.
void PushChanges(GameServer& game, const TribeInst& tribe, const ClientView& client) {
  for (QoNwkPacket& change : client.Changes()) game.Push(tribe, std::move(change));
}

// Moves the clock of the server forward, and sends the new time to all players who are online.
void MoveClock(GameServer& game, float seconds) {
  CommonManager::SetCurDateTimeOA(CommonManager::SecondsFromNow(seconds));
  for (const TribeInst* tribe : game.TribesOnline()) {
    game.Push(*tribe, Message(Id::EVENT_MGS_SYNC_DATETIME, CommonManager::CurDateTimeOA()));
  }
}

// The command "game pay": finishes a purchase as if the payment service had reported the payment. `order` has the form
// GOODS_CODE,PRICE,ACCOUNT,TRIBE,SERVER.
bool ReportPayment(GameServer& game, const std::string& order) {
  const auto fields = Split(order, ',');
  if (fields.size() != 5) return false;
  const std::string_view code = fields[0], tribe_id = fields[3];  // the others are not needed
  const GoodsData* goods = DataBank().GetGoodsDataByCode(code);
  TribeInst* tribe = TribeInfo::GetInst(ParseInt(tribe_id).value_or(0));
  if (!goods || !tribe) return false;
  ClientView client(*tribe);
  QoNwkPacket delivery;  // makes the client add the goods to its own copy of the tribe
  const bool is_delivered = CompletePurchase(*tribe, *goods, delivery);
  if (!is_delivered) return false;
  // When the client gets the delivery, it computes the tribe's new diamonds itself. So PushChanges need not send them.
  client.AssumeClientKnowsBalance();
  game.Push(*tribe, std::move(delivery));
  PushChanges(game, *tribe, client);
  return true;
}

// Creates the command "game give" or "game take", which changes the stock of one product for every player.
Command ChangeStock(GameServer& game, void (*give_or_take)(TribeInst&, const ProductStacks&)) {
  return [&game, give_or_take](const std::string& parameters) {
    ProductStack stack;
    std::istringstream words(parameters);
    words >> stack.ProtoID >> stack.Count;
    const bool is_valid = words && stack.MyData();
    if (!is_valid) return false;
    for (TribeInst* tribe : game.Tribes()) {
      const ClientView client(*tribe);  // remembers what the client knows before the change
      give_or_take(*tribe, {stack});
      PushChanges(game, *tribe, client);
    }
    return true;
  };
}

// Takes products from a tribe, at most as many as it has. Some products cannot be taken, such as experience, friendship
// points, horses and warriors.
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

// Creates a command that sends a text to all players: as a chat message from a tribe that the computer plays, or as a
// message from the server.
Command Announce(GameServer& game, MessageType type, const char* default_text) {
  return [&game, type, default_text](const std::string& text) {
    constexpr int Server = 0, Everybody = 0;
    int sender = Server;
    if (type == MessageType::World) {
      TribeInst& neighbour = *Neighbours().front();
      neighbour.LastSendChatTime = {};  // lifts the pause that players have to make between two messages
      sender = neighbour.ID;
    }
    MessageInst* message =
        MessageInfo::GenerateMessageInst(type, sender, Everybody, text.empty() ? default_text : text);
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

// The command "game boss": one of the computer's tribes hits the world boss. If `damage_text` is empty, the hit takes a
// tenth of the boss's full hit points.
bool LetNeighbourHitBoss(GameServer& game, const std::string& damage_text) {
  ActivityInst* boss = RunningWorldBoss();
  PlayerInst* neighbour = boss ? boss->GetPlayerInstByTribeInstID(Neighbours().front()->ID) : nullptr;
  if (!neighbour || boss->MyState() != ActivityState::Started) return false;
  const std::optional<int> damage = damage_text.empty() ? boss->TotalScore / 10 : ParseInt(damage_text);
  if (!damage) return false;
  neighbour->DoPlayerAction(PlayerAction::AttackBoss, *damage);  // adds the damage to the neighbour's score
  DamageBossAndPush(game, *boss, *neighbour, *damage);
  return true;
}

}  // namespace

// Fills the table of the commands that control the two servers. Commands.h describes each of them.
Commands::Commands(LoginServer& login, GameServer& game)
    : m_table{
          {"login offline", WithoutParameters([&] { login.IsOffline = true; })},
          {"login online", WithoutParameters([&] { login.IsOffline = false; })},
          {"login no-servers", WithoutParameters([&] { login.HasGameServer = false; })},
          {"login servers", WithoutParameters([&] { login.HasGameServer = true; })},
          {"game terse", WithoutParameters([&] { game.GetNode().IsTerse = true; })},  // sends fewer messages
          {"game talkative", WithoutParameters([&] { game.GetNode().IsTerse = false; })},
          {"game refuse-tokens", WithoutParameters([&] { game.RefusesTokens = true; })},
          {"game accept-tokens", WithoutParameters([&] { game.RefusesTokens = false; })},
          {"game attack", WithoutParameters([&] { game.BeginAttack(); })},
          {"game peace", WithoutParameters([&] { game.EndAttack(); })},
          {"game force-off", WithoutParameters([&] { game.ForceOff(); })},  // disconnects all players
          {"game clock", WithSeconds([&](float seconds) { MoveClock(game, seconds); })},
          {"game pay", [&](const std::string& order) { return ReportPayment(game, order); }},
          {"game give", ChangeStock(game, Grant)},
          {"game take", ChangeStock(game, TakeAway)},
          {"game mission", [&](const std::string& id) { return GiveMission(game, id); }},
          {"game mail", [&](const std::string& text) { return MailToAll(game, text); }},
          {"game chat", Announce(game, MessageType::World, "今天的海风真不错")},  // "a nice breeze today"
          {"game whisper", [&](const std::string& text) { return WhisperToAll(game, text); }},
          {"game notice", Announce(game, MessageType::Warning, "服务器今晚维护")},  // "maintenance tonight"
          // "The sea monster has appeared. Come and fight it together!"
          {"game marquee", Announce(game, MessageType::Marquee, "深海巨妖出现了，快来一起挑战")},
          {"game fan", WithoutParameters([&] { WinFans(game); })},  // a new fan for each player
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
