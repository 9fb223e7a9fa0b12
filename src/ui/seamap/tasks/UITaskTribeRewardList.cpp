#include "ui/seamap/tasks/UITaskTribeRewardList.h"

#include "app/widgets/Looks.h"
#include "app/widgets/UIPriceItem.h"
#include "data/rows/ProductData.h"
#include "data/rows/TribeRows.h"
#include "model/tribe/TribeInst.h"
#include "ui/seamap/map/SeaMap.h"

COMPONENT(UITaskTribeRewardRow)
COMPONENT(UITaskTribeRewardList)
COMPONENT(UITaskInfoShowReward)
COMPONENT(UITaskRewardItem)

// Shows the rewards for one skipped battle. The row has fixed places for money, wood and souls.
void UITaskTribeRewardRow::CreateItem(const ProductStacks& rewards, int index) {
  constexpr float CountingSeconds = 1;
  const TribeInst& tribe = SeaMap::MyTribe();
  SetText(UiLabelBattleCount, index + 1);
  SetText(UiLabelGrade, tribe.Grade);
  if (const TribeGradeExpData* next = tribe.NextGradeExpData())
    SetValue(UISliderExp, Fraction(tribe.Exp, next->NeedExp));

  ProductStacks in_fixed_places, others;
  for (const ProductStack& reward : rewards) {
    if (reward.Count <= 0 || !reward.MyData()) continue;
    const ProductType type = reward.MyData()->MyType();
    if (type == ProductType::TribeExp) {
      SetText(UiLabelExp, "+{0}", reward.Count);
    } else if (type == ProductType::Soul || type == ProductType::Money || type == ProductType::Woods) {
      in_fixed_places.push_back(reward);
    } else {
      others.push_back(reward);
    }
  }
  FillWidgets(MoneyList, in_fixed_places, [](UIPriceItem& chip, const ProductStack& stack) {
    chip.Create(stack, {.ShowPlus = true});
    chip.StartAutoFloat(CountingSeconds);  // counts up from 0
  });
  m_obj_list.Rebuild(PrefabItem, ItemRoot, others,
                     [](UIPriceItem& chip, const ProductStack& stack) { chip.Create(stack, {.ShowPlus = true}); });
}

// Shows one row for each battle, with its rewards. Every half second, the next row appears.
void UITaskTribeRewardList::Create(std::vector<ProductStacks> reward_db) {
  constexpr float SecondsPerRow = 0.5f;
  m_obj_list.RebuildOneByOne(*this, SecondsPerRow, PrefabItem, ItemRoot, std::move(reward_db),
                             [this](UITaskTribeRewardRow& row, const ProductStacks& rewards) {
                               row.CreateItem(rewards, static_cast<int>(m_obj_list.size()) - 1);
                               After(0, [this] {  // on the next frame, when the new row is part of the content
                                 ScrollView* view = ItemRoot->GetAbove<ScrollView>();
                                 if (view) view->GlideBy({0, view->Content().height});  // to the end of the list
                               });
                             });
}

void UITaskTribeRewardList::Destroyed() {
  MapPanel::Destroyed();
  OnUITaskTribeRewardListFinish(*this);
}

// --- rewards by stars ---

void UITaskInfoShowReward::GetedCurStar(bool is_get) {
  SetSprite(Bg, is_get ? "BgBlock15" : "BgBlock14");
  SetSprite(ItemBg, is_get ? "BgBlock4" : "BgBlock4On");
  SetText(Text, Texts::Get(is_get ? "HasGet" : "HasNotGet"));
  if (!is_get) SetColor(Text, {0, 0.6f, 0});
}

void UITaskRewardItem::Create(int stars, bool is_finish, const ProductStacks& rewards_of_a_star) {
  ShowStar(stars, is_finish);
  m_cur_obj_list.Rebuild(PrefabPriceItem, PriceRoot, rewards_of_a_star,
                         [stars](UIPriceItem& chip, const ProductStack& reward) {
                           chip.Create({reward.ProtoID, MultiplySaturating(stars, reward.Count)});
                         });
}

void UITaskRewardItem::Create(int stars, int money, int exp, int finished_stars) {
  ShowStar(stars, finished_stars >= stars);
  SetText(LableMoney, money);
  SetText(LableExp, exp);
}

void UITaskRewardItem::ShowStar(int stars, bool is_finish) {
  int count = 0;
  for (const Ref<SceneObject>& each : StarRoot) SetShown(each, ++count == stars);
  if (ItemBg) ItemBg->GetedCurStar(is_finish);
}
