#include "sandbox/world/Persistent.h"

#include <algorithm>
#include <map>

#include "model/base/CommonManager.h"
#include "platform/base/Log.h"

namespace {

struct PersistentRegistry {
  std::map<std::string, PersistentState*> Variables;  // by name
  // Values from the saved world whose Persistent variables have not been created yet. When such a variable is created,
  // it takes its value from here. The key is the value's label, such as "LastNews:float64".
  std::map<std::string, QoNetwork::QoBuffer> Unclaimed;
  bool HasLostValue = false;
};

// Never destroyed, because persistent variables in other files may be destroyed later.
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

// Reads when the file was written, and finds out whether the dates in the file have to be corrected. If so, the
// function Correct does that later. There are two reasons:
//
// - The computer's clock was set back after the file was written. Then dates in the file may be too late, and Correct
//   moves them back.
// - The clock was set back before the file was written, and was set forward again afterwards. Then dates in the file
//   may be too early, and Correct moves them forward. Example: the clock was set back from May 20 to May 10, and the
//   file was written on the same day. If the clock shows May 20 or a later day now, this function assumes that it was
//   set forward again.
bool SavedDates::Read(QoNetwork::QoBuffer& file) {
  Reset();  // forgets the setbacks of the last file, so that the dates in this function are read unchanged
  double written = 0;
  if (!ReadSaved(file, written) || !ReadSaved(file, m_setbacks)) return false;
  m_written = written;
  m_read = CommonManager::CurDateTimeOA();
  // Forgets the cases in which the clock was set back by less than a day. Dates are never moved forward because of
  // them. Otherwise, if the game was closed for some hours, the loop below could assume that the clock was set forward
  // again.
  std::erase_if(m_setbacks, [](const Setback& each) { return each.Length() < 1; });
  while (!m_setbacks.empty()) {
    Setback& latest = m_setbacks.back();
    // The time when the file was written, as the clock would have shown it without the latest setback.
    const double time_without_setback = m_written + latest.Length();
    const bool was_set_forward_again = m_read >= time_without_setback;
    if (!was_set_forward_again) break;
    m_written = time_without_setback;
    m_undone.push_back(std::move(latest));  // Correct calls Undo for each of these setbacks
    m_setbacks.pop_back();
  }
  if (WasClockSetBack()) m_setbacks.push_back({.To = m_read, .From = m_written});  // since the file was written
  return true;
}

// Returns the corrected value of a date from the file. There are two reasons to correct a date:
//
// - The clock was set back after the file was written. Then Apply moves the date back if it is in the future now,
//   unless it is a deadline.
// - The clock was set back before the file was written, and was set forward again afterwards. Then the date may be too
//   early: because Apply has moved it back before, or because it was created while the clock was behind. Undo moves
//   such dates forward.
double SavedDates::Correct(double date, DateKind kind) {
  for (const Setback& each : m_undone) date = each.Undo(date, kind);
  return WasClockSetBack() ? m_setbacks.back().Apply(date, kind) : date;
}

constexpr double Minute = 1.0 / 24 / 60;  // dates are counted in days

// Returns the new value of a date after the clock was set back from `From` to `To`:
//
// - Deadlines do not change, nor do dates before `To`.
// - Dates after `From` are moved back by as much as the clock.
// - Dates between `To` and `From` belong to past events, but would be in the future now. They are compressed into the
//   last minute before `To`. There they keep their order, and Undo can calculate their old values.
double SavedDates::Setback::Apply(double date, DateKind kind) {
  if (date <= To) return date;
  if (kind == DateKind::Deadline) return *Deadlines.insert(date).first;  // remembers the deadline for Undo
  const bool was_future = date > From;
  return was_future ? date - Length() : To - (From - date) / Length() * Minute;
}

// Returns the new value of a date after the clock was set forward again, so that the setback from `From` to `To` is
// over:
//
// - Deadlines that Apply has left unchanged stay as they are.
// - Other dates after `To` are moved forward by as much as the clock had been set back.
// - Past events in the last minute before `To` get their old dates back. Apply has compressed these dates into this
//   minute.
// - All earlier dates do not change.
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

// Gives the variable its value from the saved world. The value is in Unclaimed until then. If there is none, the
// variable does not change. Returns false if the saved value is invalid.
bool PersistentState::TakeSavedValue() {
  auto& unclaimed = Registry().Unclaimed;
  const auto found = std::ranges::find_if(unclaimed, [this](const auto& each) { return NameIn(each.first) == m_name; });
  if (found == unclaimed.end()) return true;
  auto [label, value] = std::move(*found);
  unclaimed.erase(found);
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

// Reads the values of all Persistent variables. Variables that exist already take their values at once. The other
// values stay in Unclaimed until their variables are created. Each value has a label: the name of its variable and,
// except in old files, the type.
bool PersistentState::ReadAll(QoNetwork::QoBuffer& file) {
  std::map<std::string, QoNetwork::QoBuffer> values;
  if (!ReadSaved(file, values)) return false;
  for (auto& [label, value] : values) {
    Registry().Unclaimed[label] = std::move(value);  // TakeSavedValue takes it from there
    const auto variable = Registry().Variables.find(std::string(NameIn(label)));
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
