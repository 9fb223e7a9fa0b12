#include "ui/avatars/heroes/UIPropertyItem.h"

#include <algorithm>

#include "app/panels/UIButtonBase.h"
#include "app/widgets/ProgressBars.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/avatars/AvatarInst.h"

COMPONENT(UIPropertyItem)
COMPONENT(UIPropertyPointBar)

// Before an upgrade, shows the maximum and what the upgrade adds, such as "100 +20". Otherwise shows the present value
// and the maximum, such as "80/100".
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
  constexpr int TopDepth = 20, Rims = 4;
  const int present = std::max(pdata.CurValue, 0), upgraded = AddSaturating(present, pdata.UpValue);
  const int full_bar = pdata.MaxValue > 0 ? std::max(pdata.MaxValue, pdata.UpValue) : upgraded;
  std::vector<std::string> sprites{"ProgressGreen"};
  std::vector<float> parts{Fraction(present, full_bar)};
  if (pdata.UpValue > 0) {
    sprites.emplace_back("ProgressYellow");
    parts.push_back(Fraction(upgraded, full_bar));
  }
  MyPregress->Create(sprites, parts, TopDepth, UISpriteBg->Width() - Rims);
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

// Shows the attribute, the points spent on it, and the price of another point: red if the avatar has too few points.
void UIPropertyPointBar::UpdateStatus() {
  if (!MyAvatar) return;
  const int spent = ToInt(MyAvatar->GetPointGrowthValue(MyAttirbType));
  const int need = MyAvatar->GetNeedPointByAttrib(MyAttirbType);
  const bool has_points = MyAvatar->Point >= need;
  if (UIBtnMinus) UIBtnMinus->SetEnable(spent > 0);
  if (UIBtnPlus) UIBtnPlus->SetEnable(has_points);
  SetText(UILabelAttribValue, ToInt(MyAvatar->GetAttribValueByType(MyAttirbType)));
  SetText(UILabelPoint, spent > 0 ? "(+{0})" : "", spent);
  SetText(UILabelNeedPoint, Texts::Get("NeedPoint"),
          FormatText(has_points ? "[ffffff]{0}[-]" : "[ff0000]{0}[-]", need));
  if (!ProgressBar) return;
  ProgressBar->max = MaxValue;
  ProgressBar->SetMyValue(spent);
}
