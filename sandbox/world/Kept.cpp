/*
 * Saves named values in one file and gives each back to the object that registers under its name,
 * even if that object only appears after reading. ReadAll parks the values, Recall takes them out,
 * and WriteAll writes parked and present ones together. KeptDates handles a clock that shows an
 * earlier time at reading than at writing: its Read compares both times, after which AsRead
 * converts dates, so Read has to come first.
 */
#include "sandbox/world/Kept.h"

#include <algorithm>
#include <map>

#include "model/base/CommonManager.h"
#include "platform/base/Log.h"

namespace {

// Never destroyed, as values of other files end after it.
struct KeptNames {
  std::map<std::string, KeptState*> Present;
  std::map<std::string, QoNetwork::QoBuffer> Unclaimed;  // by label: read, but not asked for yet
  bool HasLostValue = false;
};

// Created on first use, so that global objects of other files can register in any order.
KeptNames& Names() {
  static auto* names = new KeptNames;
  return *names;
}

}  // namespace

void KeptDates::Write(QoNetwork::QoBuffer& file) {
  WriteKept(file, CommonManager::CurDateTimeOA());
  WriteKept(file, m_setbacks);
}

void KeptDates::Forget() {
  m_written = m_read = 0;
  m_setbacks.clear();
  m_undone.clear();
}

bool KeptDates::Read(QoNetwork::QoBuffer& file) {
  Forget();  // or these dates themselves would be changed
  double written = 0;
  if (!ReadKept(file, written) || !ReadKept(file, m_setbacks)) return false;
  m_written = written;
  m_read = CommonManager::CurDateTimeOA();
  std::erase_if(m_setbacks, [](const Setback& each) { return each.Length() < 1; });  // of hours harm nobody
  // A file written on day 100, after a setback of 10 days, and read on day 111 gives 110 <= 111,
  // so that setback is undone. The newest goes first, as it was applied last.
  while (!m_setbacks.empty() && m_written + m_setbacks.back().Length() <= m_read) {
    m_written += m_setbacks.back().Length();
    m_undone.push_back(std::move(m_setbacks.back()));
    m_setbacks.pop_back();
  }
  if (WereAhead()) m_setbacks.push_back({m_read, m_written, {}});
  return true;
}

double KeptDates::AsRead(double date, DateKind kind) {
  for (const Setback& each : m_undone) date = each.Undo(date, kind);
  return WereAhead() ? m_setbacks.back().Apply(date, kind) : date;
}

// What has happened just now keeps its order within a minute, from which it also finds back.
constexpr double JustNow = 1.0 / 24 / 60;

double KeptDates::Setback::Apply(double date, DateKind kind) {
  if (date <= To) return date;
  // A deadline keeps its date and is remembered, so that Undo does not move it later.
  if (kind == DateKind::Deadline) return *Deadlines.insert(date).first;
  // With From 110 and To 100, day 112 becomes 102, and day 105 lands half a minute before 100.
  return date > From ? date - Length() : To - (From - date) / Length() * JustNow;
}

double KeptDates::Setback::Undo(double date, DateKind kind) const {
  if (Deadlines.contains(date) && kind == DateKind::Deadline) return date;
  if (date > To) return date + Length();
  const bool was_just_now = date > To - JustNow && kind == DateKind::Moment;
  return was_just_now ? From - (To - date) / JustNow * Length() : date;
}

KeptState::KeptState(std::string name, const std::string& type)
    : m_name(std::move(name)), m_label(LabelOf(m_name, type)) {
  Names().Present[m_name] = this;
}

KeptState::~KeptState() {
  // A newer object may have taken over the name, and its entry must stay.
  const auto found = Names().Present.find(m_name);
  if (found != Names().Present.end() && found->second == this) Names().Present.erase(found);
}

bool KeptState::Recall() {
  auto& unclaimed = Names().Unclaimed;
  const auto found = std::ranges::find_if(unclaimed, [this](const auto& each) { return NameIn(each.first) == m_name; });
  if (found == unclaimed.end()) return true;
  auto [label, value] = std::move(*found);
  unclaimed.erase(found);
  // A label without the type is accepted too.
  if ((label == m_name || label == m_label) && Read(value)) return true;
  Log::Write(LogLevel::Error, "The saved world holds something else under the name " + m_name);
  Names().HasLostValue = true;
  return false;
}

void KeptState::WriteAll(QoNetwork::QoBuffer& file) {
  // Begins with the values that nobody has asked for yet, or saving would lose them.
  std::map<std::string, QoNetwork::QoBuffer> values = Names().Unclaimed;
  for (const auto& [name, state] : Names().Present) state->Write(values[state->m_label]);
  WriteKept(file, values);
}

bool KeptState::ReadAll(QoNetwork::QoBuffer& file) {
  std::map<std::string, QoNetwork::QoBuffer> values;
  if (!ReadKept(file, values)) return false;
  for (auto& [label, value] : values) {
    Names().Unclaimed[label] = std::move(value);
    const auto present = Names().Present.find(std::string(NameIn(label)));
    // The values after a failed one are not parked either.
    if (present != Names().Present.end() && !present->second->Recall()) return false;
  }
  return true;
}

// Asking also resets the flag, so each loss is reported once.
bool KeptState::HasLostValue() { return std::exchange(Names().HasLostValue, false); }

void KeptState::ForgetAll() {
  Names().Unclaimed.clear();
  Names().HasLostValue = false;
  for (const auto& [name, state] : Names().Present) state->Forget();
}
