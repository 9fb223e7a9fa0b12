#pragma once

#include "world/production/WorkingBuilding.h"

// A building that makes the products in its queue one after the other, and brings the goods to the tribe's store.
class BuildingFactory : public WorkingBuilding {
 public:
  static inline Event<> OnBuildingFactoryResourceChange;  // tells a factory's panel to update itself

  // Orders a product and pays for it. With use_diamond, the player may pay diamonds for missing goods.
  void TryInsertProduce(int product_id, bool use_diamond);
  // Asks the server to finish the products whose time is over. With use_diamond, unfinished products are finished for
  // diamonds, too: only the first one if only_top is set, otherwise all.
  void TryFinishProduce(bool use_diamond, bool only_top);
  void OnClickEmptyItem() { ShowUIOperation(); }

  void ShowUIOperation() override;
  void PlayEffectWorking() override;
  void CloseEffectWorking() override;

 protected:
  void RegDelegates() override;
  void OnStartInHome() override;
  virtual void OnBuildingStorageUpdate();
  void ShowProduction(int product_id);

 private:
  void OnUpdateInHome() override;
  const char* RestingAnimation() const override { return ProductID() > 0 ? "Work" : "Idle"; }
  void OnGetBuildingInstData() override;
  void OnBuildingUpgrade() override;
  void OnGatherBuildingStorageData(const ProductStacks& products) override;
  void OnClickFinishImmediately() override { TryFinishProduce(/*use_diamond=*/true, /*only_top=*/true); }

  void FinishDueProducts();
  int FirstQueuedProduct() const;  // product ID, or 0 if the queue is empty
  void OnBuldingInstAddQueueNum(int product_id, bool start_produce);
  void OnBuldingInstRemoveQueueNum(QueueInst& slot);
  void OnBuildingFinishProduceData(bool use_diamond, bool succeeded);

  std::string AudioOnStartProduce, AudioOnFinishProduce;
  bool m_is_gathering = false;

  FIELDS(BuildingFactory, AudioOnStartProduce, AudioOnFinishProduce)
};
