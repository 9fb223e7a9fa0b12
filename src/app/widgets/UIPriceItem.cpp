#include "app/widgets/UIPriceItem.h"

#include "data/LocalDataManager.h"

COMPONENT(UIPriceItem)

namespace {

std::string_view AtlasOf(ProductType type) {
  switch (type) {
    case ProductType::Item:
      return "Item";
    case ProductType::Warrior:
      return "Warrior";
    case ProductType::Horse:
      return "Skill";
    case ProductType::Building:
      return "Store";
    default:
      return "Product";
  }
}

// The needed count, after what there is when that is to be seen.
std::string CountText(int needs, int currents, bool show_current) {
  if (needs == -1) return "???";
  const std::string need = std::to_string(needs);
  const bool is_short = currents >= 0 && currents < needs;
  const std::string counted = show_current && currents >= 0 ? std::to_string(currents) : need;
  const std::string colored = is_short ? "[ff8080]" + counted + "[-]" : counted;
  return show_current && currents >= 0 ? colored + "/" + need : colored;
}

}  // namespace

void UIPriceItem::Create(ProductType ptype, int product_id, int needs, int currents, bool show_current) {
  const ProductData* row = ptype == ProductType::Product ? DataBank().GetProductData(product_id) : nullptr;
  if (row) {
    SetText(UILabelName, row->Name);
    SetText(UILabelInfo, row->Info);
    SetText(UILabelPoint, "+{0}", row->Point);
    ShowIcon(AtlasOf(row->MyType()), row->Icon);
  } else {
    SetShown(UILabelName, false);
    ShowIcon("Product", ptype.Name());
  }
  SetText(UILabelNums, CountText(needs, currents, show_current));
  SetText(UILabelCurrent, currents);
}

void UIPriceItem::ShowIcon(std::string_view atlas, std::string_view name) {
  SetShown(UISpriteIcon, !name.empty());
  if (!UISpriteIcon || name.empty()) return;
  const Vec2 before{static_cast<float>(UISpriteIcon->Width()), static_cast<float>(UISpriteIcon->Height())};
  UISpriteIcon->SetAtlas(atlas);
  UISpriteIcon->SetSprite(name);
  if (!IsSmall) return UISpriteIcon->TakeNaturalSize();
  const Vec2 size = UISpriteIcon->NaturalSize();
  if (size.x <= 0 || size.y <= 0) return;
  if (size.x < size.y) {
    UISpriteIcon->SetWidth(std::ceil(before.x * size.x / size.y));
  } else {
    UISpriteIcon->SetHeight(std::ceil(before.y * size.y / size.x));
  }
}

void UIPriceItem::SetEnableCollider(bool enabled) {
  if (Button* button = GetBelow<Button>()) button->SetOn(enabled);
  if (BoxCollider* collider = GetBelow<BoxCollider>()) collider->SetOn(enabled);
}
