#pragma once

#include <string>
#include <vector>

#include "data/rows/ProductData.h"
#include "platform/scene/Component.h"

class TribeInst;
class TweenPath;
class UIPriceItem;

// A boat that brings the wood or money that the tribe's islands owe as tribute. It waits at the shore until the player
// taps on it, and then sails away.
class TributeBoat : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  // Whether the islands owe so much wood or money (`ptype`) that a boat should bring it now.
  static bool IsTributeDue(const TribeInst& tribe, ProductType ptype);

  void Create(ProductType ptype, std::vector<Vec3> path);  // the path leads from the open sea to the shore
  void OnClick();

 private:
  void Start() override;
  void Clicked() override { OnClick(); }
  void OnGatherTotalIslandTributeData(int product_id, int count);
  void GoAway();
  TweenPath& Sail(std::vector<Vec3> path);

  std::string AudioClipGatherWoods, AudioClipGatherMoney;
  Ref<UIPriceItem> MyPriceIcon;
  Ref<SceneObject> Hull;  // its picture faces left

  ProductType m_product_type = ProductType::Money;
  std::vector<Vec3> m_path;
  bool m_is_leaving = false;

  FIELDS(TributeBoat, AudioClipGatherWoods, AudioClipGatherMoney)
  OPTIONAL_FIELDS(TributeBoat, MyPriceIcon, Hull)
};
