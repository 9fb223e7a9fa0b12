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

void UIRewardBox::ShowRewardEffects(const ProductStacks& rewards) {
  constexpr float Rise = 200, Step = 90;
  After(BoxDisapearTime, [this] {
    if (UISpriteBox) UISpriteBox->SetOn(false);
  });
  for (float start = 0; const ProductStack& reward : rewards) {
    UIPriceItem* item = PrefabItem.Create(&Object());
    if (!item) return;
    item->Create(reward);
    const float duration = item->Object().GetOrAdd<TweenPosition>().Duration;
    Tween& rise = TweenPosition::Begin(item->Object(), duration, {0, start}, {0, start + Rise});
    if (start == 0) ListenOnce(rise.OnEnd, [this] { Object().Destroy(); });
    start += Step;
  }
}

void UIRewardBox::OnGetRewardFinish() {
  OnRewardBoxDestroy();
  Object().Destroy();
}
