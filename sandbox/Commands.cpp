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
#include "sandbox/GameServer.h"
#include "sandbox/Ledger.h"
#include "sandbox/LoginServer.h"
#include "sandbox/Packets.h"
#include "sandbox/answers/Pushes.h"
#include "sandbox/world/Activities.h"
#include "sandbox/world/Home.h"
#include "sandbox/world/Tribes.h"
#include "sandbox/world/World.h"

namespace {

using Command = Commands::Table::mapped_type;

// A command that takes nothing, and one that takes a number.
Command Plain(std::function<void()> action) {
  return [action](const std::string& rest) {
    if (rest.empty()) action();
    return rest.empty();
  };
}

Command WithSeconds(std::function<void(float)> action) {
  return [action](const std::string& rest) {
    const std::optional<float> seconds = ParseFloat(rest);
    if (seconds) action(*seconds);
    return seconds.has_value();
  };
}

void AddCommandsFor(Node& node, const std::string& name, Commands::Table& table) {
  using Kind = Mischief::Kind;
  const std::pair<const char*, Kind> kinds[] = {{" good", Kind::None},
                                                {" silent", Kind::Silent},
                                                {" refusing", Kind::Refusing},
                                                {" cut-off", Kind::CutOff},
                                                {" nonsense", Kind::Nonsense}};
  for (const auto& [word, kind] : kinds) {
    table[name + word] = Plain([&node, kind = kind] {
      node.Behaviour.What = kind;
      node.Behaviour.Refused = node.Behaviour.Denied = node.Behaviour.HungUpOn = {};
    });
  }
  table[name + " moody"] = [&node](const std::string& rest) {
    const std::optional<int> seed = ParseInt(rest);
    if (!seed) return false;
    node.Behaviour.What = Kind::Moody;
    node.Behaviour.Refused = node.Behaviour.Denied = node.Behaviour.HungUpOn = {};
    node.Behaviour.Mood.seed(static_cast<unsigned>(*seed));
    return true;
  };
  table[name + " stall"] = Plain([&node] { node.Stall(); });
  table[name + " go-on"] = Plain([&node] { node.GoOn(); });
  table[name + " delay"] = WithSeconds([&node](float seconds) { node.Behaviour.Delay = seconds; });
  for (const auto& [word, chosen] : {std::pair{" refuse", &Mischief::Refused},
                                     {" deny", &Mischief::Denied},
                                     {" hang-up", &Mischief::HungUpOn},
                                     {" lose", &Mischief::Lost}}) {
    table[name + word] = [&node, chosen = chosen](const std::string& request) {
      const auto id = NetProtocol::Find(request);
      if (id) node.Behaviour.*chosen = *id;
      return id.has_value();
    };
  }
  table[name + " drop"] = Plain([&node] { node.DropClients(); });
  table[name + " close"] = Plain([&node] { node.Close(); });
  table[name + " open"] = [&node, port = node.Port()](const std::string& rest) {
    return rest.empty() && node.Open(port);  // not where another program has taken the port meanwhile
  };
}

void PushChanges(GameServer& game, const TribeInst& tribe, const Ledger& ledger) {
  for (QoNwkPacket& change : ledger.Changes()) game.Push(tribe, std::move(change));
}

// Each player hears of it between the last answer of before and the first of after it, as answers tell how much is left
// of a wait.
void MoveClock(GameServer& game, float seconds) {
  CommonManager::SetCurDateTimeOA(CommonManager::SecondsFromNow(seconds));
  for (const TribeInst* tribe : game.TribesOnline()) {
    game.Push(*tribe, Message(Id::EVENT_MGS_SYNC_DATETIME, CommonManager::CurDateTimeOA()));
  }
}

bool ReportPayment(GameServer& game, const std::string& order) {
  const auto fields = Split(order, ',');
  const GoodsData* goods = fields.size() == 5 ? DataBank().GetGoodsDataByCode(fields[0]) : nullptr;
  TribeInst* tribe = goods ? TribeInfo::GetInst(ParseInt(fields[3]).value_or(0)) : nullptr;
  if (!tribe) return false;
  Ledger ledger(*tribe);
  QoNwkPacket completed;
  if (!CompletePurchase(*tribe, *goods, completed)) return false;
  ledger.AgreeOnPurse();
  game.Push(*tribe, std::move(completed));
  PushChanges(game, *tribe, ledger);
  return true;
}

Command ChangeStock(GameServer& game, void (*change)(TribeInst&, const ProductStacks&)) {
  return [&game, change](const std::string& rest) {
    ProductStack stack;
    if (!(std::istringstream(rest) >> stack.ProtoID >> stack.Count) || !stack.MyData()) return false;
    for (TribeInst* tribe : game.Tribes()) {
      const Ledger ledger(*tribe);
      change(*tribe, {stack});
      PushChanges(game, *tribe, ledger);
    }
    return true;
  };
}

// As much as there is.
void TakeAway(TribeInst& tribe, const ProductStacks& stacks) {
  for (const ProductStack& stack : stacks) {
    const int count = std::min(stack.Count, tribe.GetRemainProductStorage(stack.ProtoID));
    if (stack.ProtoID == CommonManager::PowerProductID) tribe.UsePower(count);
    tribe.UseStorage(stack.ProtoID, count, DiamondEventType::GMAdd, 0, 0);
  }
}

bool GiveMission(GameServer& game, const std::string& id) {
  for (TribeInst* tribe : game.Tribes()) {
    const std::vector<MissionInst*> begun = BeginMissionAnew(*tribe, ParseInt(id).value_or(0));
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

Command Announce(GameServer& game, MessageType type, const char* usual_words) {
  return [&game, type, usual_words](const std::string& text) {
    TribeInst* speaker = type == MessageType::World ? Neighbours().front() : nullptr;
    if (speaker) speaker->LastSendChatTime = {};  // he need not wait
    MessageInst* message =
        MessageInfo::GenerateMessageInst(type, speaker ? speaker->ID : 0, 0, text.empty() ? usual_words : text);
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
    if (fan != Neighbours().end()) TellOfNewFan(game, **fan, *tribe);
  }
}

bool LetNeighbourStrike(GameServer& game, const std::string& rest) {
  ActivityInst* boss = RunningWorldBoss();
  PlayerInst* rival = boss ? boss->GetPlayerInstByTribeInstID(Neighbours().front()->ID) : nullptr;
  const std::optional<int> damage = rival && rest.empty() ? boss->TotalScore / 10 : ParseInt(rest);
  if (!rival || !damage || boss->MyState() != ActivityState::Started) return false;
  rival->DoPlayerAction(PlayerAction::AttackBoss, *damage);
  StrikeBoss(game, *boss, *rival, *damage);
  return true;
}

}  // namespace

Commands::Commands(LoginServer& login, GameServer& game)
    : m_table{
          {"login offline", Plain([&] { login.IsOffline = true; })},
          {"login online", Plain([&] { login.IsOffline = false; })},
          {"login no-servers", Plain([&] { login.HasGameServer = false; })},
          {"login servers", Plain([&] { login.HasGameServer = true; })},
          {"game terse", Plain([&] { game.GetNode().IsTerse = true; })},
          {"game talkative", Plain([&] { game.GetNode().IsTerse = false; })},
          {"game refuse-tokens", Plain([&] { game.RefusesTokens = true; })},
          {"game accept-tokens", Plain([&] { game.RefusesTokens = false; })},
          {"game attack", Plain([&] { game.BeginAttack(); })},
          {"game peace", Plain([&] { game.EndAttack(); })},
          {"game force-off", Plain([&] { game.ForceOff(); })},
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
          {"game fan", Plain([&] { WinFans(game); })},
          {"game boss", [&](const std::string& damage) { return LetNeighbourStrike(game, damage); }},
      } {
  AddCommandsFor(login.GetNode(), "login", m_table);
  AddCommandsFor(game.GetNode(), "game", m_table);
}

bool Commands::Obey(const std::string& line) const {
  std::istringstream words(line);
  std::string server, order, rest;
  std::getline(words >> server >> order >> std::ws, rest);
  const auto command = m_table.find(server + " " + order);
  return command != m_table.end() && command->second(rest);
}
