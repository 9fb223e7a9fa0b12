/*
 * Fills a label for a piece of equipment, given as a table row, a row id or a single piece. The
 * overloads of Create build on each other: an id is resolved to its row, and the row sets the
 * title and hides the cover.
 */
#include "ui/avatars/heroes/UIEquipItem.h"

#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "model/avatars/EquipInst.h"
#include "world/DragController.h"

COMPONENT(UIEquipItem)
COMPONENT(UIEquipsChange)

void UIEquipItem::Create(const EquipData& edata) {
  SetText(UILabelTitle, edata.Name);
  SetCover(false);
}

void UIEquipItem::Create(int equip_id, SceneObject* father) {
  hisFather = father;
  thisEquipsID = equip_id;
  thisEquipData = DataBank().GetEquipData(equip_id);
  // An unknown id leaves thisEquipData null and takes the title from a default row.
  Create(thisEquipData ? *thisEquipData : EquipData());
}

// Shows the type of the piece if it is armour, hair or a weapon, and otherwise its name.
void UIEquipItem::Create(SceneObject* father, int equip_inst_id) {
  constexpr std::pair<EquipType, const char*> TitlesOfTypes[] = {
      {EquipType::Body, "Apparel"}, {EquipType::Hair, "Hair"}, {EquipType::Weapon, "Weapon"}};
  const EquipInst* piece = EquipInfo::GetInst(equip_inst_id);
  thisEquipInstID = equip_inst_id;
  // The order of the arguments selects the overload for row ids. A missing piece is passed on as
  // id 0.
  Create(piece ? piece->ProtoID : 0, father);  // shows the name
  if (!thisEquipData) return;
  for (const auto& [type, title_key] : TitlesOfTypes) {
    // Replaces the name set above; other types keep it.
    if (thisEquipData->MyType() == type) SetText(UILabelTitle, Texts::Get(title_key));
  }
}

void UIEquipItem::Create(const EquipInst& inst, SceneObject* father, bool show_cover) {
  thisEquipInstID = inst.ID;
  Create(inst.ProtoID, father);
  // Must follow Create, which hides the cover.
  SetCover(show_cover);
}

void UIEquipItem::Create(int equip_id, SceneObject* father, bool show_cover) {
  IsFromEquipID = true;
  Create(equip_id, father);
  SetCover(show_cover);
}

void UIEquipsChange::Created() { Listen(DragController::OnDragControlClick, &UIEquipsChange::SelfDestroy); }
