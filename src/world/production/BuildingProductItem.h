#pragma once

#include <string>

#include "net/protocol/PendingRequest.h"
#include "platform/ui/Ui.h"

class Building;
class BuildingInst;
class GameBehaviour;
struct ProductData;

// The bubble on a building with goods in stock. A tap moves them to the tribe's store or, in the god hall, opens a
// panel.
class BuildingProductItem : public Component {
 public:
  static inline Event<BuildingProductItem&> OnBuildingProductItemCreate;

  Ref<Button> UIBtnClick;
  Ref<Building> OwnerBuilding;

  void Create(GameBehaviour& owner, int product_id);
  int ProductID() const { return m_product_id; }
  const ProductData* MyData() const;
  void Refresh();
  void OnClick();

 private:
  void Start() override;
  void OnBuildingChange(BuildingInst& building);
  bool IsStoreFull() const;
  void Gather(Building& building);

  Ref<Sprite> UISpriteIcon, UISpriteBG;
  Ref<Label> UILabelNums;
  std::string AudioClipGatherWoods, AudioClipGatherMoney;

  int m_product_id = 0;
  int m_cur_count = 0;
  std::string m_org_bg_name;
  PendingRequest m_gather_request;

  FIELDS(BuildingProductItem, UIBtnClick, UISpriteIcon, UISpriteBG, UILabelNums, AudioClipGatherWoods,
         AudioClipGatherMoney)
  OPERATIONS(BuildingProductItem, OnClick)
};
