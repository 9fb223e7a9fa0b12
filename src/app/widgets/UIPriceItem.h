#pragma once

#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "data/rows/ProductData.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "platform/ui/touch/LongPress.h"

// Shows a product and a count: a cost, a reward, a stack. Held down, it tells about the product.
class UIPriceItem : public Component {
 public:
  // What is needed or given, and what the player has: too little of that is red. Below 0 it does not matter.
  void Create(ProductType ptype, int product_id, int needs, int currents, bool show_current);
  void Create(const ProductStack& stack, bool show_plus);  // a reward
  void Create(const ProductStack& stack, int currents, bool show_current, bool show_goto);
  void Create(const ProductStack& stack, int currents, bool show_current, bool show_goto, bool show_name);
  void Create(const ProductStack& stack, int currents, bool show_current, bool show_goto, const Color& color);
  // With a sign before the count, which is green when the player has as much.
  void CreateWithSymbol(const ProductStack& stack, int currents, const std::string& symbol);
  // Against what the player's tribe has.
  void CreateCost(const ProductStack& stack, bool show_current);

  void UpdateNums(int nums);
  void StartAutoFloat(float duration);  // counts up from 0
  void MakePixelPerfect();
  void ResetIcon();
  void SetEnableCollider(bool enabled);

  void ShowBuildingMesh(int building_proto_id);
  float PlayAnimation(std::string_view name);  // of that model; gives the clip's length

  void OnClickIcon();  // tells where the product comes from

  int ProductID() const { return m_product_id; }
  const ProductData* MyData() const { return m_product_data; }
  int Count() const { return m_count; }
  int CurrentNums = 0;

  // Puts a product's picture on any sprite, at the sprite's size.
  static std::string_view AtlasOf(ProductType type);  // which has the pictures of such products
  static void ShowIcon(const Ref<Sprite>& sprite, const ProductData& product);

  Ref<Button> UIBtnClick, UIBtnGo;
  Ref<Sprite> UISpriteIcon, UISpriteBG;
  Ref<Label> UILabelName, UILabelInfo, UILabelNums, UILabelPoint, UILabelCurrent;

 protected:
  void Created() override;
  void Pressed(bool pressed) override;

 private:
  void ShowProduct(bool show_current);
  void FitIcon();
  void OfferWay(bool show_goto);
  void OnClickGoToStore();
  void OnClickGoToBuilding();

  bool IsSmall = false;     // the icon stays within its size on the template
  bool NameOrIcon = false;  // the name is shown only without an icon
  Color UILabelColor{1, 0.5f, 0.5f};
  Ref<SceneObject> ModelRoot;
  std::vector<Ref<Sprite>> UISpriteAttribList;

  int m_product_id = 0;
  const ProductData* m_product_data = nullptr;
  int m_count = 0;
  bool m_show_pluse = false;
  bool m_goto_store = false;
  int m_target_building = 0;  // its row
  Vec2 m_org_sprite_size;
  Ref<SceneObject> m_cur_mesh_obj;
  TimedCall m_counting;
  LongPress m_hold;

  FIELDS(UIPriceItem, IsSmall, NameOrIcon, UILabelColor, UISpriteIcon, UILabelNums)
  OPTIONAL_FIELDS(UIPriceItem, UIBtnClick, UIBtnGo, UISpriteBG, UILabelName, UILabelInfo, UILabelPoint, UILabelCurrent,
                  ModelRoot, UISpriteAttribList)
  OPERATIONS(UIPriceItem, OnClickIcon)
};

// A chip for each stack: those that stand on a template, or new ones in place of those that were there.
void ShowChips(const std::vector<Ref<UIPriceItem>>& chips, const ProductStacks& stacks);
void ShowChips(RowList<UIPriceItem>& chips, const Template<UIPriceItem>& prefab, const RowRoot& root,
               const ProductStacks& stacks);
