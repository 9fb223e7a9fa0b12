#include "sandbox/world/Persistent.h"

#include <algorithm>
#include <map>

#include "model/base/CommonManager.h"
#include "platform/base/Log.h"

namespace {

struct PersistentRegistry {
  std::map<std::string, PersistentState*> Variables;  // by name
  // Saved values for which no Persistent variable exists. The key is the value's label, such as "LastNews:float64".
  std::map<std::string, QoNetwork::QoBuffer> Unclaimed;
  bool HasLostValue = false;
};

// Never destroyed, because Persistent variables still use it when they are destroyed at exit.
PersistentRegistry& Registry() {
  static auto* registry = new PersistentRegistry;
  return *registry;
}

}  // namespace

void SavedDates::Write(QoNetwork::QoBuffer& file) {
  WriteSaved(file, CommonManager::CurDateTimeOA());
  WriteSaved(file, m_setbacks);
}

void SavedDates::Reset() {
  m_written = m_read = 0;
  m_setbacks.clear();
  m_undone.clear();
}

// Reads when the file was written, and compares this time with the computer's clock, which may have been set back or
// forward since then.
bool SavedDates::Read(QoNetwork::QoBuffer& file) {
  Reset();  // forgets the setbacks of the last file, so that the dates in this function are read unchanged
  double written = 0;
  if (!ReadSaved(file, written) || !ReadSaved(file, m_setbacks)) return false;
  m_written = written;
  m_read = CommonManager::CurDateTimeOA();
  // Drops setbacks of less than a day: a night without playing could look as if the clock had been set forward again.
  std::erase_if(m_setbacks, [](const Setback& each) { return each.Length() < 1; });
  // If the clock was set forward again after a setback, moves the setback to m_undone.
  while (!m_setbacks.empty()) {
    Setback& latest = m_setbacks.back();
    const double written_without_setback = m_written + latest.Length();
    const bool was_set_forward_again = m_read >= written_without_setback;
    if (!was_set_forward_again) break;
    m_written = written_without_setback;
    m_undone.push_back(std::move(latest));
    m_setbacks.pop_back();
  }
  if (WasClockSetBack()) m_setbacks.push_back({.To = m_read, .From = m_written});
  return true;
}

double SavedDates::Correct(double date, DateKind kind) {
  for (const Setback& each : m_undone) date = each.Undo(date, kind);
  return WasClockSetBack() ? m_setbacks.back().Apply(date, kind) : date;
}

constexpr double Minute = 1.0 / 24 / 60;  // dates are counted in days

// Corrects a date after the computer's clock was set back from `From` to `To` (see SavedDates).
double SavedDates::Setback::Apply(double date, DateKind kind) {
  if (date <= To) return date;
  if (kind == DateKind::Deadline) return *Deadlines.insert(date).first;  // remembers the deadline for Undo
  // Dates between `To` and `From` are squeezed into the minute before `To`, so that they stay in the past.
  const bool was_future = date > From;
  return was_future ? date - Length() : To - (From - date) / Length() * Minute;
}

// Reverses Apply, because the computer's clock was set forward again. Also moves forward the dates that were stored
// since the setback.
double SavedDates::Setback::Undo(double date, DateKind kind) const {
  if (Deadlines.contains(date) && kind == DateKind::Deadline) return date;
  if (date > To) return date + Length();
  const bool was_compressed = date > To - Minute && kind == DateKind::Moment;  // by Apply
  return was_compressed ? From - (To - date) / Minute * Length() : date;
}

PersistentState::PersistentState(std::string name, const std::string& type)
    : m_name(std::move(name)), m_label(LabelOf(m_name, type)) {
  Registry().Variables[m_name] = this;
}

PersistentState::~PersistentState() {
  const auto found = Registry().Variables.find(m_name);
  if (found != Registry().Variables.end() && found->second == this) Registry().Variables.erase(found);
}

// Gives the variable its saved value, if there is one. Returns false if the saved value is invalid.
bool PersistentState::TakeSavedValue() {
  auto& values = Registry().Unclaimed;  // the saved values that no variable has taken yet
  const auto found = std::ranges::find_if(values, [this](const auto& each) { return NameIn(each.first) == m_name; });
  if (found == values.end()) return true;
  auto [label, value] = std::move(*found);
  values.erase(found);
  // The label of a saved value consists of the variable's name and type. In old files, it is only the name.
  const bool has_type = label != m_name;
  const bool is_type_right = !has_type || label == m_label;
  if (is_type_right && Read(value)) return true;
  Log::Write(LogLevel::Error, "The saved world holds something else under the name " + m_name);
  Registry().HasLostValue = true;
  return false;
}

void PersistentState::WriteAll(QoNetwork::QoBuffer& file) {
  std::map<std::string, QoNetwork::QoBuffer> values = Registry().Unclaimed;
  for (const auto& [name, state] : Registry().Variables) state->Write(values[state->m_label]);
  WriteSaved(file, values);
}

// Reads the saved values of all Persistent variables. If a variable does not exist yet, its value is kept for later.
bool PersistentState::ReadAll(QoNetwork::QoBuffer& file) {
  std::map<std::string, QoNetwork::QoBuffer> values;
  if (!ReadSaved(file, values)) return false;
  for (auto& [label, value] : values) {
    Registry().Unclaimed[label] = std::move(value);
    const auto variable = Registry().Variables.find(std::string(NameIn(label)));  // without the type
    if (variable != Registry().Variables.end() && !variable->second->TakeSavedValue()) return false;
  }
  return true;
}

bool PersistentState::HasLostValue() { return std::exchange(Registry().HasLostValue, false); }

void PersistentState::ResetAll() {
  Registry().Unclaimed.clear();
  Registry().HasLostValue = false;
  for (const auto& [name, state] : Registry().Variables) state->Reset();
}
