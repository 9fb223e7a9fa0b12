#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "data/rows/ProductData.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "platform/ui/touch/LongPress.h"

// What a chip shows beside a product and its count.
struct PriceView {
  int Currents = -1;               // the amount the player has: a count above it is red. -1: does not matter
  bool ShowCurrent = false;        // writes "3/10" in place of "10"
  bool ShowGoto = false;           // a button leads to the building that makes the product, or to the store
  bool ShowName = false;           // also where the template hides the name beside an icon
  bool ShowPlus = false;           // UpdateNums and StartAutoFloat write "+10"
  std::optional<Color> NumsColor;  // writes "3/10" in this colour
};

// How a chip writes what something costs: "10", or "3/10" where the tribe has 3.
enum class CostText { Plain, WithStock };

// A chip that shows a product and a count: a cost, a reward, a stack. While it is held down, a pop-up describes the
// product.
class UIPriceItem : public Component {
 public:
  static constexpr int UnknownCount = -1;  // is written as "???"

  void Create(const ProductStack& stack, const PriceView& view = {});
  // Of any kind but Product, shows only the kind's picture, such as "Money".
  void Create(ProductType kind, int product_id, int needs, const PriceView& view);
  // Writes the symbol before the count, which is green if the player has enough.
  void CreateWithSymbol(const ProductStack& stack, int currents, const std::string& symbol);
  // The count is red if the player's tribe has less.
  void CreateCost(const ProductStack& cost, CostText text = CostText::Plain);
  void ShowProduct(const ProductData& product);  // for templates without a count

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
  void ShowIconAndWords(bool show_current);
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
