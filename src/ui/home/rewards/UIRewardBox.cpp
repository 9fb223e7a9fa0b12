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

// Lets the pictures of the rewards rise, one above the other. Then destroys this object.
void UIRewardBox::ShowRewardEffects(const ProductStacks& rewards) {
  constexpr float Rise = 200, DistanceOfRewards = 90;
  After(BoxDisapearTime, [this] {
    if (UISpriteBox) UISpriteBox->SetOn(false);
  });
  float height = 0;
  for (const ProductStack& reward : rewards) {
    UIPriceItem* item = PrefabItem.Create(&Object());
    if (!item) return;
    item->Create(reward);
    const float seconds = item->Object().GetOrAdd<TweenPosition>().Duration;
    Tween& motion = TweenPosition::Begin(item->Object(), seconds, /*from=*/{0, height}, /*to=*/{0, height + Rise});
    // All rewards stop at the same time, so it is enough to listen to the first one.
    const bool is_first_reward = height == 0;
    if (is_first_reward) ListenOnce(motion.OnEnd, [this] { Object().Destroy(); });
    height += DistanceOfRewards;
  }
}

void UIRewardBox::OnGetRewardFinish() {
  OnRewardBoxDestroy();
  Object().Destroy();
}
