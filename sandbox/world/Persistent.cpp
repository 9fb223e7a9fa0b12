#include "sandbox/world/Persistent.h"

#include <algorithm>
#include <map>

#include "model/base/CommonManager.h"
#include "platform/base/Log.h"

namespace {

struct PersistentRegistry {
  std::map<std::string, PersistentState*> Variables;  // by name
  // Values from the file for which there is no variable yet, by label.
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

// Reads when the file was written. Finds out whether the clock was set back since then, and which earlier setbacks are
// over because the clock has caught up.
bool SavedDates::Read(QoNetwork::QoBuffer& file) {
  Reset();  // so that the next dates are read without a correction
  double written = 0;
  if (!ReadSaved(file, written) || !ReadSaved(file, m_setbacks)) return false;
  m_written = written;
  m_read = CommonManager::CurDateTimeOA();
  const auto is_harmless = [](const Setback& each) { return each.Length() < 1; };  // less than a day
  std::erase_if(m_setbacks, is_harmless);
  while (!m_setbacks.empty()) {
    Setback& latest = m_setbacks.back();
    // What the clock would have shown when the file was written, without this setback.
    const double original_time = m_written + latest.Length();
    const bool has_reached_it = m_read >= original_time;
    if (!has_reached_it) break;
    m_written = original_time;
    m_undone.push_back(std::move(latest));
    m_setbacks.pop_back();
  }
  if (WasClockSetBack()) m_setbacks.push_back({.To = m_read, .From = m_written});
  return true;
}

// Converts a date from the file, in case the clock was set back or set right since the file was written.
double SavedDates::Correct(double date, DateKind kind) {
  for (const Setback& each : m_undone) date = each.Undo(date, kind);
  return WasClockSetBack() ? m_setbacks.back().Apply(date, kind) : date;
}

// When the clock is set back, past events whose dates would now be in the future are squeezed into the minute before
// the new time. So they keep their order, and can be moved back later.
constexpr double Minute = 1.0 / 24 / 60;

// Returns the new value of a date after the clock was set back. Deadlines and dates up to `To` do not change.
double SavedDates::Setback::Apply(double date, DateKind kind) {
  if (date <= To) return date;
  if (kind == DateKind::Deadline) return *Deadlines.insert(date).first;
  const bool was_future = date > From;
  return was_future ? date - Length() : To - (From - date) / Length() * Minute;
}

// Returns the date as it was before Apply changed it.
double SavedDates::Setback::Undo(double date, DateKind kind) const {
  if (Deadlines.contains(date) && kind == DateKind::Deadline) return date;
  if (date > To) return date + Length();
  const bool was_squeezed = date > To - Minute && kind == DateKind::Moment;
  return was_squeezed ? From - (To - date) / Minute * Length() : date;
}

PersistentState::PersistentState(std::string name, const std::string& type)
    : m_name(std::move(name)), m_label(LabelOf(m_name, type)) {
  Registry().Variables[m_name] = this;
}

PersistentState::~PersistentState() {
  const auto found = Registry().Variables.find(m_name);
  if (found != Registry().Variables.end() && found->second == this) Registry().Variables.erase(found);
}

// Gives the variable its value from the saved world, if there is one in Unclaimed. Returns false if the value is
// invalid.
bool PersistentState::TakeSavedValue() {
  auto& unclaimed = Registry().Unclaimed;
  const auto found = std::ranges::find_if(unclaimed, [this](const auto& each) { return NameIn(each.first) == m_name; });
  if (found == unclaimed.end()) return true;
  auto [label, value] = std::move(*found);
  unclaimed.erase(found);
  const bool has_type = label != m_name;  // in old files, the label is only the name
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

// Reads the values of all persistent variables. Existing variables take their values at once, others when they are
// created.
bool PersistentState::ReadAll(QoNetwork::QoBuffer& file) {
  std::map<std::string, QoNetwork::QoBuffer> values;
  if (!ReadSaved(file, values)) return false;
  for (auto& [label, value] : values) {
    Registry().Unclaimed[label] = std::move(value);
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
