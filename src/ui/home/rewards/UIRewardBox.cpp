#include "ui/home/rewards/UIRewardBox.h"

#include "app/widgets/UIPriceItem.h"
#include "model/account/AccountInfo.h"
#include "model/tasks/IslandInst.h"

COMPONENT(UIRewardBox)

void UIRewardBox::Create(SceneObject* parent, IslandInst& island) {
  MyParent = parent;
  MyIslandInst = &island;
}

void UIRewardBox::Create(SceneObject* parent, int box_id) {
  MyParent = parent;
  TribeInstID = AccountInfo::TribeInstID;
  BoxInstID = box_id;
}

// Lets all rewards rise at the same time, one above the other. Destroys this object, and the rewards with it, when the
// first reward has reached its place.
void UIRewardBox::ShowRewardEffects(const ProductStacks& rewards) {
  constexpr float Rise = 200, Distance = 90;
  After(BoxDisapearTime, [this] {
    if (UISpriteBox) UISpriteBox->SetOn(false);
  });
  float start = 0;
  for (const ProductStack& reward : rewards) {
    UIPriceItem* item = PrefabItem.Create(&Object());
    if (!item) return;
    item->Create(reward);
    const float duration = item->Object().GetOrAdd<TweenPosition>().Duration;
    Tween& rise = TweenPosition::Begin(item->Object(), duration, {0, start}, {0, start + Rise});
    const bool is_first = start == 0;
    if (is_first) ListenOnce(rise.OnEnd, [this] { Object().Destroy(); });
    start += Distance;
  }
}

void UIRewardBox::OnGetRewardFinish() {
  OnRewardBoxDestroy();
  Object().Destroy();
}
