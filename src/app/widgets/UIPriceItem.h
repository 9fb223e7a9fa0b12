#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/ProductStack.h"
#include "data/rows/ProductData.h"
#include "platform/ui/Lists.h"
#include "platform/ui/Ui.h"
#include "platform/ui/touch/LongPress.h"

// What a UIPriceItem shows besides the product and its count.
struct PriceView {
  // How much of the product the player has. -1 if unknown.
  int Currents = -1;
  bool ShowCurrent = false;        // writes "3/10" instead of "10" if the player has 3
  bool ShowGoto = false;           // shows a button that leads to a building or to the store
  bool ShowName = false;           // shows the product's name, even if the template would hide it
  bool ShowPlus = false;           // UpdateNums and StartAutoFloat write "+10" instead of "10"
  std::optional<Color> NumsColor;  // writes "3/10" in this colour if the player has 3 and the count is 10
};

// How a UIPriceItem writes a cost of 10. Plain: "10". WithStock: "3/10", where 3 is the stock of the player's tribe.
enum class CostText { Plain, WithStock };

// A small widget that shows a product and a count, such as a cost or a reward. Variables for it are often called
// `chip`.
class UIPriceItem : public Component {
 public:
  static constexpr int UnknownCount = -1;  // is written as "???"

  void Create(const ProductStack& stack, const PriceView& view = {});
  // Shows the product with this id, and `needs` as its count. If `kind` is not ProductType::Product, shows a picture of
  // the kind, such as Money, instead of the product.
  void Create(ProductType kind, int product_id, int needs, const PriceView& view);
  // Writes a symbol and the count, for example "×10". Both are green if the player has enough.
  void CreateWithSymbol(const ProductStack& stack, int currents, const std::string& symbol);
  // Shows what something costs, with a red number if the player's tribe has too little.
  void CreateCost(const ProductStack& cost, CostText text = CostText::Plain);
  void ShowProduct(const ProductData& product);  // for templates without a count

  void UpdateNums(int nums);
  // Lets the shown number run up from 0 to Count(), the number of products that Create was given. The duration is in
  // seconds.
  void StartAutoFloat(float duration);
  void MakePixelPerfect();               // gives the icon its natural size
  void ResetIcon();                      // gives the portrait of a warrior a fixed size
  void SetEnableCollider(bool enabled);  // with false, this widget ignores taps

  void ShowBuildingMesh(int building_proto_id);  // adds the model of a building
  // Plays an animation of the model. Returns its length in seconds, or 0 if the model has no animation of that name.
  float PlayAnimation(std::string_view name);

  void OnClickIcon();  // opens a panel that describes the product

  int ProductID() const { return m_product_id; }
  const ProductData* MyData() const { return m_product_data; }
  int Count() const { return m_count; }
  // How much of the product the player has. -1 if unknown.
  int CurrentNums = 0;

  static std::string_view AtlasOf(ProductType type);  // the folder with the pictures for that type
  // Shows the picture of a product on any sprite. The sprite keeps its size.
  static void ShowIcon(const Ref<Sprite>& sprite, const ProductData& product);

  Ref<Button> UIBtnClick, UIBtnGo;
  Ref<Sprite> UISpriteIcon, UISpriteBG;
  Ref<Label> UILabelName, UILabelInfo, UILabelNums, UILabelPoint, UILabelCurrent;

 protected:
  void Created() override;
  void Pressed(bool pressed) override;

 private:
  void ShowIconAndWords(bool show_current);
  void ShowIconOfKind(ProductType kind);
  void FindWayToBuilding(int product_id);
  void FitIcon();
  void UpdateGotoButton(bool show_goto);
  void OnClickGoToStore();
  void OnClickGoToBuilding();

  bool IsSmall = false;     // makes the icon fit into its area in the template, instead of using its natural size
  bool NameOrIcon = false;  // true: shows the icon or, if there is none, the name; false: shows both
  // The colour of the "×" in a text such as "×10" (CreateWithSymbol), if the player has fewer than 10.
  Color UILabelColor{1, 0.5f, 0.5f};
  Ref<SceneObject> ModelRoot;
  std::vector<Ref<Sprite>> UISpriteAttribList;  // icons of attributes; hidden when Create shows a product

  int m_product_id = 0;
  const ProductData* m_product_data = nullptr;
  int m_count = 0;
  bool m_has_plus_sign = false;   // UpdateNums writes a plus sign before the count
  bool m_leads_to_store = false;  // the button beside the item leads to the store, not to a building
  int m_target_building = 0;      // id of the building to which the button beside the item leads; 0 if there is none
  Vec2 m_icon_area;               // size of the icon in the template
  Ref<SceneObject> m_cur_mesh_obj;
  TimedCall m_counting;
  LongPress m_hold;

  FIELDS(UIPriceItem, IsSmall, NameOrIcon, UILabelColor, UISpriteIcon, UILabelNums)
  OPTIONAL_FIELDS(UIPriceItem, UIBtnClick, UIBtnGo, UISpriteBG, UILabelName, UILabelInfo, UILabelPoint, UILabelCurrent,
                  ModelRoot, UISpriteAttribList)
  OPERATIONS(UIPriceItem, OnClickIcon)
};

// Show each stack in a widget of its own. The first function ignores stacks for which `chips` has no widget left. The
// second one creates new widgets.
void ShowChips(const std::vector<Ref<UIPriceItem>>& chips, const ProductStacks& stacks);
void ShowChips(RowList<UIPriceItem>& chips, const Template<UIPriceItem>& prefab, const RowRoot& root,
               const ProductStacks& stacks);
