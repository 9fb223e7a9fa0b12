#include "ui/avatars/warriors/UIWarriorItemInfo.h"

#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "data/rows/ProductData.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/CanSend.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "ui/common/cards/CardRules.h"
#include "ui/common/cards/UIWarriorItemSlot.h"

COMPONENT(UIWarriorItemInfo)

UIGameBehavier* UIManager::ShowUIWarriorItemInfo(AvatarInst& avatar, int slot) {
  return Replace<UIWarriorItemInfo>(avatar, slot);
}

void UIWarriorItemInfo::Created() {
  UIProductBase::Created();
  ShowMask(/*transparent=*/true);
  Cards::RefreshAfterReplies(*this, [this] { UpdateStatus(); });
}

void UIWarriorItemInfo::Create(AvatarInst& avatar_inst, int slot) {
  MyAvatarInst = &avatar_inst;
  MySlot = slot;
  MyData = UIWarriorItemSlot::ItemOf(avatar_inst, slot);
  UpdateStatus();
}

// Shows only the buttons that make sense for this item, for example "use" only if the item is in stock.
void UIWarriorItemInfo::UpdateStatus() {
  UIProductBase::UpdateStatus();
  // Despite its name, GetProductCountByIndex returns the ID of the item in the slot.
  const bool is_in_slot = MyData && MyAvatarInst->GetProductCountByIndex(MySlot) == MyData->ID;
  const bool is_grade_too_low = MyData && MyAvatarInst->Grade < MyData->AvatarGrade;
  const bool is_needed = MyData && !is_in_slot;
  const bool is_in_stock = is_needed && AccountInfo::MyStock(MyData->ID) > 0;
  const bool has_recipe = MyData && !MyData->StorageInstList().empty();

  SetShown(UILabelNeedGrade, is_grade_too_low);
  if (is_grade_too_low)
    SetText(UILabelNeedGrade, Texts::Get("NeedBuildinGrade"), EscapeMarkup(MyAvatarInst->Name), MyData->AvatarGrade);
  SetShown(UIBtnUse, is_in_stock && !is_grade_too_low);
  SetShown(UIBtnClose, is_in_slot);
  SetShown(UIBtnShowMake, is_needed && !is_in_stock && has_recipe);   // leads to the recipe
  SetShown(UIBtnShowTask, is_needed && !is_in_stock && !has_recipe);  // leads to battles that bring the item
}

// Puts the item into the warrior's slot, and closes the panel.
void UIWarriorItemInfo::OnClickUse() {
  if (!MyData || !CanSend() || MyAvatarInst->UseProductInSlot(MySlot, MyData->ID) == 0) return;
  AvatarMessages::SubmitUseWarriorItem(MyAvatarInst->ID, MySlot, /*remove=*/false, MyData->ID);
  CloseUI();
}
