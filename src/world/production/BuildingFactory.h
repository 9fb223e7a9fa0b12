#pragma once

#include "world/production/WorkingBuilding.h"

// Works off the queue of its record: asks the server to finish each product when its time is over, and brings what was
// made to the store.
class BuildingFactory : public WorkingBuilding {
 public:
  static inline Event<> OnBuildingFactoryResourceChange;  // something that a factory's panel shows

  // Pays for a product and queues it. With use_diamond, diamonds are offered for what is missing.
  void TryInsertProduce(int product_id, bool use_diamond);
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
  void OnClickFinishImmediately() override { TryFinishProduce(true, true); }

  int FirstQueuedProduct() const;  // 0 for an empty queue
  void OnBuldingInstAddQueueNum(int product_id, bool start_produce);
  void OnBuldingInstRemoveQueueNum(QueueInst& slot);
  void OnBuildingFinishProduceData(bool use_diamond, bool succeeded);

  std::string AudioOnStartProduce, AudioOnFinishProduce;
  bool m_is_gathering = false;

  FIELDS(BuildingFactory, AudioOnStartProduce, AudioOnFinishProduce)
};
