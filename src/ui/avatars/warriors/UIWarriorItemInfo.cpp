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
  ShowMask(true);
  Cards::RefreshAfterReplies(*this, [this] { UpdateStatus(); });
}

void UIWarriorItemInfo::Create(AvatarInst& avatar_inst, int slot) {
  MyAvatarInst = &avatar_inst;
  MySlot = slot;
  MyData = UIWarriorItemSlot::ItemOf(avatar_inst, slot);
  UpdateStatus();
}

void UIWarriorItemInfo::UpdateStatus() {
  UIProductBase::UpdateStatus();
  const bool already_has = MyData && MyAvatarInst->GetProductCountByIndex(MySlot) == MyData->ID;
  const bool is_too_low = MyData && MyAvatarInst->Grade < MyData->AvatarGrade;
  const bool is_wanted = MyData && !already_has;
  const bool is_held = is_wanted && AccountInfo::MyStock(MyData->ID) > 0;
  const bool has_recipe = MyData && !MyData->StorageInstList().empty();

  SetShown(UILabelNeedGrade, is_too_low);
  if (is_too_low)
    SetText(UILabelNeedGrade, Texts::Get("NeedBuildinGrade"), EscapeMarkup(MyAvatarInst->Name), MyData->AvatarGrade);
  SetShown(UIBtnUse, is_held && !is_too_low);
  SetShown(UIBtnClose, already_has);
  SetShown(UIBtnShowMake, is_wanted && !is_held && has_recipe);
  SetShown(UIBtnShowTask, is_wanted && !is_held && !has_recipe);
}

void UIWarriorItemInfo::OnClickUse() {
  if (!MyData || !CanSend() || MyAvatarInst->UseProductInSlot(MySlot, MyData->ID) == 0) return;
  AvatarMessages::SubmitUseWarriorItem(MyAvatarInst->ID, MySlot, false, MyData->ID);
  CloseUI();
}
