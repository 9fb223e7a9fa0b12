#include "ui/avatars/heroes/UIHeroOverview.h"

#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"

COMPONENT(UIHeroOverview)

// Lists the attributes of the chief's equipment. The rows appear one after the other.
void UIHeroOverview::CreateAttribList() {
  const AvatarInst* chief = AccountInfo::MyChief();
  if (!chief) return;
  const SecondaryAttribs totals = chief->TotalEquipValues();
  std::vector<AttribType> raised;
  for (const EnumName& each : AttribType::Names()) {
    if (totals.GetAttribValueByType(AttribType(each.Value)) > 0) raised.emplace_back(each.Value);
  }
  const auto fill_last_row = [this, totals](UIAvatarAttribItem& row, AttribType attrib) {
    row.Create(attrib, /*cur_value=*/UIAvatarAttribItem::NoValue, /*up_value=*/totals.GetAttribValueByType(attrib));
    PlaceLastRow(row);
  };
  m_cur_attrib_list.RebuildOneByOne(*this, ItemAnimDelay, PrefabUIAttribItem, AttribRoot, std::move(raised),
                                    fill_last_row);
}

// Puts a new row below the others. A row with a TweenPosition slides there.
void UIHeroOverview::PlaceLastRow(UIAvatarAttribItem& row) const {
  const Vec3 place = DeltaPosition * static_cast<float>(m_cur_attrib_list.size() - 1);
  row.Object().Position = place;
  if (TweenPosition* slide = row.Get<TweenPosition>()) {
    slide->From = slide->From + place;
    slide->To = slide->To + place;
  }
}
