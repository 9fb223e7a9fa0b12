/*
 * Remembers what a client was last told about its tribe and compares that with the tribe as it is
 * now. Construction takes the snapshot, so it has to come before the tribe is changed. While a
 * request is handled, Sent, AgreeOnPurse and AgreeOnDiamonds move the snapshot forward, and Doubt
 * removes counts from it. Changes then turns each remaining difference into a message.
 */
#include "sandbox/Ledger.h"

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

// An id without an entry counts as different, so new stacks and seats are pushed, and so are
// stacks that Doubt has erased.
bool Differs(const std::map<int, int>& known, int id, int value) {
  const auto found = known.find(id);
  return found == known.end() || found->second != value;
}

}  // namespace

Ledger::Ledger(TribeInst& tribe) : m_tribe(tribe), m_purse(PresentPurse()), m_grade_and_exp(tribe.Grade, tribe.Exp) {
  Sent(tribe);
}

Ledger::Purse Ledger::PresentPurse() const {
  return {m_tribe.Diamond, m_tribe.Star, m_tribe.Friendship, m_tribe.Power, m_tribe.MasterInstID, m_tribe.Name};
}

void Ledger::AgreeOnPurse() { m_purse = PresentPurse(); }
void Ledger::AgreeOnDiamonds() { m_purse.Diamond = m_tribe.Diamond; }

void Ledger::Sent(const BaseInst& record) {
  m_records.emplace(record.Kind(), record.ID);
  if (record.Kind() == RecordKind::BuildingInst) NoteStacks(static_cast<const BuildingInst&>(record));
  if (record.Kind() == RecordKind::PositionInst) {
    m_seated[record.ID] = static_cast<const PositionInst&>(record).AvatarInstID;
  }
  if (record.Kind() == RecordKind::AvatarInst) {
    const auto& avatar = static_cast<const AvatarInst&>(record);
    if (avatar.Type == AvatarType::Hero) m_hero_grades[avatar.ID] = avatar.Grade;
  }
  // Only the tribe itself brings its children along. The calls for the children return here, which
  // ends the recursion.
  if (&record != &m_tribe) return;
  AgreeOnPurse();
  const auto note = [this](const BaseInst& child) { Sent(child); };
  m_tribe.ForEachChild<BuildingInst>(note);
  m_tribe.ForEachChild<AvatarInst>(note);
  m_tribe.ForEachChild<PositionInst>(note);
  m_tribe.ForEachChild<TaskInst>(note);
  m_tribe.ForEachChild<OrderInst>(note);
  m_tribe.ForEachChild<MissionInst>(note);
}

void Ledger::NoteStacks(const BuildingInst& building) {
  for (const StorageInst* stack : building.Products()) m_counts[stack->ID] = stack->Count;
}

// Forgets the counts, so Changes sends these stacks even if their number is the same. With 5 known
// and 5 in stock, nothing would be sent otherwise.
void Ledger::Doubt(int product_id) {
  for (const StorageInst* stack : m_tribe.GetRelateObjListByProtoID<StorageInst>(product_id)) m_counts.erase(stack->ID);
}

template <class Record>
std::vector<Record*> Ledger::NewRecords() const {
  std::vector<Record*> records = m_tribe.GetRelateObjList<Record>();
  std::erase_if(records, [this](const Record* each) { return m_records.contains({each->Kind(), each->ID}); });
  return records;
}

// Leaves the snapshot as it is, so a second call would return the same messages again.
std::vector<QoNwkPacket> Ledger::Changes() const {
  std::vector<QoNwkPacket> changes;
  const auto push = [&changes](NetProtocol id, const auto&... values) { changes.push_back(Message(id, values...)); };
  m_tribe.ForEachChild<StorageInst>([&](StorageInst& stack) {
    if (Differs(m_counts, stack.ID, stack.Count)) push(Id::EVENT_MGS_GET_STORAGE_INST, &stack);
  });
  for (AvatarInst* each : NewRecords<AvatarInst>()) push(Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, each);
  for (AvatarInst* hero : m_tribe.RecruitedAvatars(AvatarType::Hero)) {
    // A hero without a noted grade is left out here, because NewRecords above already covers
    // avatars that were never sent.
    const bool is_known = m_hero_grades.contains(hero->ID) && hero != m_tribe.MasterAvatarInst();
    if (is_known && Differs(m_hero_grades, hero->ID, hero->Grade)) push(Id::EVENT_MGS_GET_ROLEINST_BY_INSTID, hero);
  }
  m_tribe.ForEachChild<PositionInst>([&](PositionInst& seat) {
    if (Differs(m_seated, seat.ID, seat.AvatarInstID)) push(Id::EVENT_MGS_GET_POSITIONINST, &seat);
  });
  for (TaskInst* each : NewRecords<TaskInst>()) push(Id::EVENT_MGS_GET_TASKINST, each);
  for (OrderInst* each : NewRecords<OrderInst>()) push(Id::EVENT_MGS_GET_ORDERINST_BY_INSTID, each);
  if (const auto missions = NewRecords<MissionInst>(); !missions.empty())
    push(Id::EVENT_MGS_GET_MISSION_LIST, missions);

  // The pair is set only in the constructor, so neither Sent nor AgreeOnPurse holds this message
  // back.
  if (m_grade_and_exp != std::pair(m_tribe.Grade, m_tribe.Exp)) {
    push(Id::EVENT_MGS_UPDATE_TRIBE_EXP, m_tribe.ID, m_tribe.Grade, m_tribe.Exp);
  }
  if (m_purse != PresentPurse()) {
    // Not the whole tribe: a client would take all of its stock for newly gained.
    RecordWriter writer(changes.emplace_back(Message(Id::EVENT_MGS_GET_TRIBE_BY_TRIBEID)));
    // The message already lies in `changes`, and the writer fills it there.
    WriteBareTribe(writer, m_tribe);
  }
  return changes;
}
