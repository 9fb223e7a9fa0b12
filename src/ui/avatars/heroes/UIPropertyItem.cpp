#include "ui/avatars/heroes/UIPropertyItem.h"

#include <algorithm>

#include "app/panels/UIButtonBase.h"
#include "app/widgets/ProgressBars.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"

COMPONENT(UIPropertyItem)
COMPONENT(UIPropertyPointBar)

// If is_upgrade is set, shows the maximum and what an upgrade would add, such as "100 +20". Otherwise shows the present
// value and the maximum, such as "80/100".
void UIPropertyItem::Create(const PropertyData& pdata, bool is_upgrade) {
  if (!pdata.Icon.empty()) SetSprite(UISpriteIcon, pdata.Icon);
  SetText(UILabelTitle, pdata.Title);
  if (is_upgrade) {
    SetText(UILabelValue, pdata.MaxValue);
    SetText(UILabelUpValue, pdata.UpValue > 0 ? "+{0}" : "", pdata.UpValue);
  } else {
    SetText(UILabelValue, "");
    SetText(UILabelUpValue, "{0}/{1}", pdata.CurValue, pdata.MaxValue);
  }
  if (MyPregress && UISpriteBg) ShowBar(pdata);
}

// Draws the present value as a green bar, in front of a longer yellow bar for the value after an upgrade.
void UIPropertyItem::ShowBar(const PropertyData& pdata) {
  constexpr int TopDepth = 20;    // draw order of the green bar
  constexpr int WidthOfRims = 4;  // of the left and the right rim together
  const int present = std::max(pdata.CurValue, 0), upgraded = AddSaturating(present, pdata.UpValue);
  const int value_of_full_bar = pdata.MaxValue > 0 ? std::max(pdata.MaxValue, pdata.UpValue) : upgraded;
  std::vector<std::string> sprites{"ProgressGreen"};
  std::vector<float> lengths{Fraction(present, value_of_full_bar)};
  if (pdata.UpValue > 0) {
    sprites.emplace_back("ProgressYellow");
    lengths.push_back(Fraction(upgraded, value_of_full_bar));
  }
  MyPregress->Create(sprites, lengths, TopDepth, UISpriteBg->Width() - WidthOfRims);
}

void UIPropertyPointBar::Created() {
  Listen(AvatarInfo::OnDataInstUpdate, [this](AvatarInst& avatar) {
    if (&avatar == MyAvatar) UpdateStatus();
  });
}

void UIPropertyPointBar::Create(AvatarInst& avatar, AttribType atype) {
  MyAvatar = &avatar;
  MyAttirbType = atype;
  const RoleAttribExchangeData* exchange = DataBank().RoleAttribExchangeDB.Find(atype);
  SetText(UILabelName, Texts::Get(atype.Name()));
  SetText(UILabelTips, exchange ? exchange->Info : "");
  UpdateStatus();
}

// Shows the attribute, how much the player has raised it with points, and how many points the next increase costs. This
// price is red if the avatar has too few points.
void UIPropertyPointBar::UpdateStatus() {
  if (!MyAvatar) return;
  const int spent = ToInt(MyAvatar->GetPointGrowthValue(MyAttirbType));
  const int price = MyAvatar->GetNeedPointByAttrib(MyAttirbType);
  const bool has_enough = MyAvatar->Point >= price;
  const char* price_in_colour = has_enough ? "[ffffff]{0}[-]" : "[ff0000]{0}[-]";  // white or red
  if (UIBtnMinus) UIBtnMinus->SetEnable(spent > 0);
  if (UIBtnPlus) UIBtnPlus->SetEnable(has_enough);
  SetText(UILabelAttribValue, ToInt(MyAvatar->GetAttribValueByType(MyAttirbType)));
  SetText(UILabelPoint, spent > 0 ? "(+{0})" : "", spent);
  SetText(UILabelNeedPoint, Texts::Get("NeedPoint"), FormatText(price_in_colour, price));
  if (!ProgressBar) return;
  ProgressBar->max = MaxValue;
  ProgressBar->SetMyValue(spent);
}
