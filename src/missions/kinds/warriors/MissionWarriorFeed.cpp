#include "app/widgets/UIPriceItem.h"
#include "missions/kinds/warriors/MissionWarriorBase.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/avatars/warriors/UIWarriorFeedInfo.h"

// Goal: feed a boss. Each stack of food that he eats counts once, however large it is.
class MissionWarriorFeed : public MissionWarriorBase {
  void Created() override {
    MissionWarriorBase::Created();
    // This event is raised when a boss was fed, and also when a warrior was refined.
    Listen(AvatarMessages::OnFeedAvatarByProductData, [this](int avatar_inst_id, bool ret, int feed_count) {
      const bool is_target = TargetID() == 0 || (TargetAvatarInst() && TargetAvatarInst()->ID == avatar_inst_id);
      if (ret && is_target) DoMissionAction(feed_count);
    });
    Listen(UIWarriorFeedInfo::OnUIWarriorFeedInfoOpened, &MissionWarriorFeed::OnUIWarriorFeedInfoOpened);
    Listen(UIWarriorFeedInfo::OnUIWarriorFeedInfoSelectProduct, &MissionWarriorFeed::OnUIWarriorFeedInfoSelectProduct);
  }

  void OnMyUIWarriorUpgradeOpen(UIWarriorUpgrade& panel) override {
    m_cur_step = MStep::PointButton;
    PointAt(panel.UIBtnFeed);
  }

  void OnUIWarriorFeedInfoOpened(UIWarriorFeedInfo& table, bool opened) {
    if (!opened || m_cur_step != MStep::PointButton || table.WouldBeFull()) return;
    const UIPriceItem* food =
        table.CurProductList.Find([](const UIPriceItem& each) { return each.UIBtnClick && each.Count() > 0; });
    if (food) PointAt(food->UIBtnClick);
  }

  // Points the guide hand at the next button after the player has chosen food. UIBtnQuick adds more food, UIBtnFeed
  // feeds the boss.
  void OnUIWarriorFeedInfoSelectProduct(UIWarriorFeedInfo& table) {
    constexpr std::size_t FullTable = 4;
    if (!IsOpen() || !IsGuiding() || NoIndicator) return;
    const std::size_t chosen = table.WaitProductList().size();
    if (chosen >= FullTable || table.WouldBeFull()) return PointAt(table.UIBtnFeed);
    if (table.GetRemainProductCount() > 0) return PointAt(table.UIBtnQuick);
    if (chosen > 0) PointAt(table.UIBtnFeed);
  }
};

COMPONENT(MissionWarriorFeed)
