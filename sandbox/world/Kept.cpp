#include "sandbox/world/Kept.h"

#include <algorithm>
#include <map>

namespace {

// Never destroyed, as values of other files end after it.
struct KeptNames {
  std::map<std::string, KeptState*> Present;
  std::map<std::string, QoNetwork::QoBuffer> Unclaimed;  // read, but not asked for yet
};

KeptNames& Names() {
  static auto* names = new KeptNames;
  return *names;
}

}  // namespace

double KeptDates::AsRead(double date, std::string_view name) {
  const bool may_lie_ahead = name.find("Expire") != name.npos || name.find("Until") != name.npos;
  if (!WereAhead() || date <= ReadOA || may_lie_ahead) return date;
  return ReadOA + std::max(date - WrittenOA, 0.0);
}

KeptState::KeptState(std::string name) : m_name(std::move(name)) { Names().Present[m_name] = this; }

KeptState::~KeptState() {
  if (const auto found = Names().Present.find(m_name); found->second == this) Names().Present.erase(found);
}

void KeptState::Recall() {
  if (auto found = Names().Unclaimed.extract(m_name)) Read(found.mapped());
}

void KeptState::WriteAll(QoNetwork::QoBuffer& file) {
  std::map<std::string, QoNetwork::QoBuffer> values = Names().Unclaimed;
  for (const auto& [name, state] : Names().Present) state->Write(values[name]);
  file.Write(static_cast<int>(values.size()));
  for (const auto& [name, value] : values) {
    file.Write(name, value.GetAllDataSize());
    file.WriteData(value.GetData());
  }
}

void KeptState::ReadAll(QoNetwork::QoBuffer& file) {
  for (int count = file.ReadInt32(); count > 0 && file.GetUnreadSize() > 0; --count) {
    const std::string name = file.ReadString();
    const int size = file.ReadInt32(), begin = file.GetReadOffset();
    if (size < 0 || !file.MoveReadOffset(size)) return;
    Names().Unclaimed[name].WriteData(
        file.GetData().subspan(static_cast<std::size_t>(begin), static_cast<std::size_t>(size)));
    if (const auto present = Names().Present.find(name); present != Names().Present.end()) present->second->Recall();
  }
}
