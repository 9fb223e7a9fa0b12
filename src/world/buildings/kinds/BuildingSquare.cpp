#include "world/buildings/kinds/BuildingSquare.h"

#include <algorithm>

#include "world/HomeManager.h"

COMPONENT(BuildingSquare)

void BuildingSquare::RegDelegates() {
  Building::RegDelegates();
  ListenForOwnRecord(BuildingInfo::OnBuildingStorageUpdate, &BuildingSquare::OnBuildingStorageUpdate);
}

int BuildingSquare::ShownCount(int product_id) const {
  const auto found = m_shown_counts.find(product_id);
  return found == m_shown_counts.end() ? 0 : found->second;
}

void BuildingSquare::OnBuildingUpgrade() {
  Building::OnBuildingUpgrade();
  ScheduleRefresh();
}

void BuildingSquare::OnBuildingStorageUpdate() {
  CloseEffectFull();
  ScheduleRefresh();
}

void BuildingSquare::ScheduleRefresh() {
  if (HomeManager::Instance && !m_refresh.IsPending()) m_refresh = After(1, [this] { Run(Refresh()); });
}

// Updates how many pieces of each product to draw. Adds new pieces one by one, every half second.
Routine BuildingSquare::Refresh() {
  constexpr int MaxOfAKind = 5;
  ProductStacks stock;  // a copy, because the records may change while this routine waits
  for (const StorageInst* each : MyInst->Products()) stock.push_back({each->ProtoID, each->Count});
  for (const ProductStack& each : stock) {
    const int wanted = std::clamp(each.Count, 0, MaxOfAKind);
    int& shown = m_shown_counts[each.ProtoID];
    shown = std::min(shown, wanted);
    while (shown < wanted) {
      ++shown;
      co_await Seconds(0.5f);
    }
  }
}
