#include "ui/avatars/warriors/UIWarriorEquipInfo.h"

#include "app/network/CommonNetwork.h"
#include "app/openers/WarriorOpeners.h"
#include "app/panels/UIManager.h"
#include "app/widgets/Looks.h"
#include "data/rows/EquipRows.h"
#include "model/account/AccountInfo.h"
#include "model/avatars/AvatarInst.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "ui/common/cards/CardRules.h"

COMPONENT(UIWarriorEquipInfo)

namespace {

// Returns a text for what a piece of equipment adds to its wearer at the given grade, such as "HP +3%".
std::string BonusOfPiece(EquipType type, int grade) {
  constexpr struct {
    EquipType Type;
    const char* Text;
    float GradesPerPercent;
  } Bonuses[] = {
      {EquipType::Body, "物理防御 +{0}%", 10},      // physical defence
      {EquipType::Hair, "生命 +{0}%", 10},          // HP
      {EquipType::Weapon, "物理攻击 +{0}%", 10},    // physical attack
      {EquipType::Ring, "魔法攻击 +{0}%", 10},      // magic attack
      {EquipType::Necklase, "魔法防御 +{0}%", 10},  // magic defence
      {EquipType::Watch, "破防 +{0}%", 50},         // reduces the enemy's defence
  };
  for (const auto& bonus : Bonuses) {
    if (bonus.Type == type) return FormatText(bonus.Text, static_cast<float>(grade) / bonus.GradesPerPercent);
  }
  return "";
}

}  // namespace

UIWarriorEquipInfo* UIManager::ShowUIWarriorEquipInfo(AvatarInst& avatar, int slot) {
  return Replace<UIWarriorEquipInfo>(avatar, slot);
}

void UIWarriorEquipInfo::Created() {
  UIProductBase::Created();
  Listen(ReplyEvents::OnUpDateEquipInstData, &UIWarriorEquipInfo::UpdateStatus);
  Cards::RefreshAfterReplies(*this, [this] { UpdateStatus(); });
}

void UIWarriorEquipInfo::Create(AvatarInst& avatar_inst, int slot) {
  MyAvatarInst = &avatar_inst;
  MySlot = slot;
  UpdateStatus();
}

// Describes the piece of equipment in the warrior's slot, and shows the price of its next grade. Does nothing if the
// slot is empty.
void UIWarriorEquipInfo::UpdateStatus() {
  constexpr auto PriceText = "所需 勇闯币 {0}/{1}";  // "Needs coins of courage", with the price and the stock
  const EquipInst* piece = MyAvatarInst ? Cards::PieceInSlot(*MyAvatarInst, MySlot) : nullptr;
  const EquipData* row = piece ? piece->MyData() : nullptr;
  if (!row) return;
  const ProductStack price = piece->GetForgePrice();
  SetSprite(IconSprite, row->Icon);
  SetText(UILabelTitle, row->Name);
  SetText(UILabelInfo, row->Info);
  SetText(UILabelCount, "LV.{0}", piece->Grade);
  SetText(UILabelNeedGrade, PriceText, price.Count, AccountInfo::MyStock(price.ProtoID));
  SetText(AttInfo, BonusOfPiece(row->MyType(), piece->Grade));
}

// Upgrades the piece of equipment by one grade. Its grade can be at most ten times that of the warrior.
void UIWarriorEquipInfo::OnClickUse() {
  constexpr int GradesPerWearerGrade = 10;
  const EquipInst* piece = Cards::PieceInSlot(*MyAvatarInst, MySlot);
  if (!piece) return;
  const ProductStack price = piece->GetForgePrice();
  const int highest_grade = MultiplySaturating(MyAvatarInst->Grade, GradesPerWearerGrade);
  if (AccountInfo::MyStock(price.ProtoID) < price.Count) {
    CommonNetwork::BeginWarning("勇闯币不足", Palette::White);  // too few coins
  } else if (piece->Grade >= highest_grade) {
    CommonNetwork::BeginWarning("请提升小兵等级", Palette::White);  // please upgrade the warrior first
  } else {
    AvatarMessages::SubmitEquipUp2(MyAvatarInst->ID, MySlot);  // for warriors; SubmitEquipUp is for heroes
  }
}
