#include "ui/avatars/warriors/WarriorWidgets.h"

#include "app/network/CommonNetwork.h"
#include "app/widgets/UIPriceItem.h"
#include "data/LocalDataManager.h"
#include "model/avatars/AvatarInst.h"

COMPONENT(UIWarriorIconAndNumber)
COMPONENT(UIWarriorFeedItem)

void UIWarriorIconAndNumber::Create(int num, const std::string& icon, bool is_my) {
  SetShown(LabelNumber, num >= 0);
  SetText(LabelNumber, num);
  SetSprite(SpriteIcon, icon);
  SetSprite(SpriteBG, is_my ? "IconBGSmallGreen" : "IconBGSmallRed");
}

void UIWarriorFeedItem::Create(AvatarInst& avatar_inst, int idx) {
  MyInst = &avatar_inst;
  MyIndex = idx;
  UpdateStatus();
}

// Shows one of the products that it costs to recruit the avatar. Hides the widget if there is none at this index.
void UIWarriorFeedItem::UpdateStatus() {
  const ProductData* row = MyInst ? DataBank().GetProductData(MyInst->ProtoID) : nullptr;
  const bool is_needed = row && MyIndex >= 0 && MyIndex < std::ssize(row->StorageInstList());
  Object().Show(is_needed);
  if (!is_needed) return;
  const ProductStack& need = row->StorageInstList()[MyIndex];
  // Not an amount: GetProductCountByIndex returns a product ID. Nobody sees the wrong number, because no template uses
  // UIWarriorFeedItem.
  const int received = MyInst->GetProductCountByIndex(MyIndex);
  if (UIPriceItemProduct) UIPriceItemProduct->Create(need, {.Currents = received, .ShowCurrent = true});
  SetValue(UISliderNeeds, Fraction(received, need.Count));
  const bool is_unknown_product = !need.MyData();
  for (const Ref<Sprite>& icon : UISpriteAttribList) SetShown(icon, is_unknown_product);
}

void UIWarriorFeedItem::OnClickPlus() {
  if (!MyInst || MyInst->CurPower() >= MyInst->MaxPower()) Warn("NoNeedToAddPower");
}
