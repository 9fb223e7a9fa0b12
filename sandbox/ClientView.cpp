#include "sandbox/ClientView.h"

#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"
#include "model/buildings/BuildingInst.h"
#include "model/missions/MissionInst.h"
#include "model/tasks/TaskInst.h"
#include "model/tribe/OrderInst.h"
#include "model/tribe/PositionInst.h"
#include "model/tribe/TribeInfo.h"
#include "net/protocol/records/TribeSummary.h"
#include "sandbox/Packets.h"

namespace {

// Whether a value is new to the client. `known` has the values that the client knows, by the ids of their records.
bool Differs(const std::map<int, int>& known, int id, int value) {
  const auto found = known.find(id);
  return found == known.end() || found->second != value;
}

// Creates a message with only the fields of the tribe itself, without its buildings, avatars and goods.
QoNwkPacket MessageWithFieldsOfTribe(TribeInst& tribe) {
  QoNwkPacket message = Message(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID);
  RecordWriter writer(message);
  WriteBareTribe(writer, tribe);
  return message;
}

}  // namespace

ClientView::ClientView(TribeInst& tribe)
    : m_tribe(tribe), m_balance(CurrentBalance()), m_grade_and_exp(tribe.Grade, tribe.Exp) {
  MarkAsSent(tribe);
}

ClientView::Balance ClientView::CurrentBalance() const {
  return {m_tribe.Diamond, m_tribe.Star, m_tribe.Friendship, m_tribe.Power, m_tribe.MasterInstID, m_tribe.Name};
}

void ClientView::AssumeClientKnowsBalance() { m_balance = CurrentBalance(); }
void ClientView::AssumeClientKnowsDiamonds() { m_balance.Diamond = m_tribe.Diamond; }

// Notes that the client has this record now. For some kinds of records, also saves the values that Changes() compares
// later.
void ClientView::MarkAsSent(const BaseInst& record) {
  m_records.emplace(record.Kind(), record.ID);
  if (record.Kind() == RecordKind::BuildingInst) MarkStacksAsSent(static_cast<const BuildingInst&>(record));
  if (record.Kind() == RecordKind::PositionInst) {
    const auto& place = static_cast<const PositionInst&>(record);
    m_avatars_in_places[place.ID] = place.AvatarInstID;
  }
  if (record.Kind() == RecordKind::AvatarInst) {
    const auto& avatar = static_cast<const AvatarInst&>(record);
    if (avatar.Type == AvatarType::Hero) m_hero_grades[avatar.ID] = avatar.Grade;
  }
  const bool is_whole_tribe = &record == &m_tribe;  // its record is sent with all buildings, avatars and so on
  if (is_whole_tribe) MarkContentOfTribeAsSent();
}

void ClientView::MarkContentOfTribeAsSent() {
  AssumeClientKnowsBalance();
  const auto mark = [this](const BaseInst& record) { MarkAsSent(record); };
  m_tribe.ForEachChild<BuildingInst>(mark);
  m_tribe.ForEachChild<AvatarInst>(mark);
  m_tribe.ForEachChild<PositionInst>(mark);
  m_tribe.ForEachChild<TaskInst>(mark);
  m_tribe.ForEachChild<OrderInst>(mark);
  m_tribe.ForEachChild<MissionInst>(mark);
}

void ClientView::MarkStacksAsSent(const BuildingInst& building) {
  for (const StorageInst* stack : building.Products()) m_counts[stack->ID] = stack->Count;
}

void ClientView::AssumeClientMayDiffer(int product_id) {
  for (const StorageInst* stack : m_tribe.GetRelateObjListByProtoID<StorageInst>(product_id)) m_counts.erase(stack->ID);
}

template <class Record>
std::vector<Record*> ClientView::UnknownRecords() const {
  std::vector<Record*> records = m_tribe.GetRelateObjList<Record>();
  std::erase_if(records, [this](const Record* each) { return m_records.contains({each->Kind(), each->ID}); });
  return records;
}

// Returns the heroes whose grades have changed since the client got their records.
std::vector<AvatarInst*> ClientView::UpgradedHeroes() const {
  std::vector<AvatarInst*> heroes = m_tribe.RecruitedAvatars(AvatarType::Hero);
  std::erase_if(heroes, [this](const AvatarInst* hero) {
    const bool is_new = !m_hero_grades.contains(hero->ID);
    // The chief is left out, because the client updates his grade itself.
    const bool is_chief = hero == m_tribe.MasterAvatarInst();
    return is_new || is_chief || !Differs(m_hero_grades, hero->ID, hero->Grade);
  });
  return heroes;
}

// Compares the tribe with what the client knows of it, and returns messages about the differences.
std::vector<QoNwkPacket> ClientView::Changes() const {
  std::vector<QoNwkPacket> changes;
  const auto add = [&changes](NetProtocol id, const auto&... values) { changes.push_back(Message(id, values...)); };
  m_tribe.ForEachChild<StorageInst>([&](StorageInst& stack) {
    if (Differs(m_counts, stack.ID, stack.Count)) add(Id::EVENT_MGS_GET_STORAGE_INST, &stack);
  });
  for (AvatarInst* avatar : UnknownRecords<AvatarInst>()) add(Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, avatar);
  for (AvatarInst* hero : UpgradedHeroes()) add(Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, hero);
  m_tribe.ForEachChild<PositionInst>([&](PositionInst& place) {
    if (Differs(m_avatars_in_places, place.ID, place.AvatarInstID)) add(Id::EVENT_MGS_GET_POSITIONINST, &place);
  });
  for (TaskInst* task : UnknownRecords<TaskInst>()) add(Id::EVENT_MGS_GET_TASKINST, task);
  for (OrderInst* order : UnknownRecords<OrderInst>()) add(Id::EVENT_MGS_GET_ORDERINST_BY_INSTID, order);
  const std::vector<MissionInst*> missions = UnknownRecords<MissionInst>();
  if (!missions.empty()) add(Id::EVENT_MGS_GET_MISSION_LIST, missions);
  if (m_grade_and_exp != std::pair(m_tribe.Grade, m_tribe.Exp))
    add(Id::EVENT_MGS_UPDATE_TRIBE_EXP, m_tribe.ID, m_tribe.Grade, m_tribe.Exp);
  if (m_balance != CurrentBalance()) changes.push_back(MessageWithFieldsOfTribe(m_tribe));
  return changes;
}
