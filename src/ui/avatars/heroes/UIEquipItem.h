#pragma once

#include "platform/ui/Ui.h"

class EquipInst;
struct EquipData;

// A label for a piece of equipment. It shows the name of the piece or its type, such as "weapon". The template can
// contain a cover (UICover), which hides the label if `show_cover` is true. `father` has no effect on the label. It is
// kept in hisFather, which no other code reads yet.
class UIEquipItem : public Component {
 public:
  // `equip_id` is the id of a table row, `equip_inst_id` that of a record.
  void Create(const EquipData& edata);
  void Create(int equip_id, SceneObject* father = nullptr);
  void Create(SceneObject* father, int equip_inst_id);  // for armour, hair and weapons: shows the type, not the name
  void Create(const EquipInst& inst, SceneObject* father, bool show_cover);
  void Create(int equip_id, SceneObject* father, bool show_cover);

  void SetCover(bool show) { SetShown(UICover, show); }

  int thisEquipsID = 0, thisEquipInstID = 0;
  const EquipData* thisEquipData = nullptr;
  Ref<SceneObject> hisFather;
  bool IsFromEquipID = false;

 private:
  Ref<Label> UILabelTitle;
  Ref<SceneObject> UICover;
  FIELDS(UIEquipItem, UILabelTitle, UICover)
};

// The pop-up for replacing a piece of equipment. So far it only names the piece, and no button opens it. A tap on the
// world closes it.
class UIEquipsChange : public UIEquipItem {
 public:
  void SelfDestroy() { Object().Destroy(); }

 private:
  void Created() override;
  OPERATIONS(UIEquipsChange, SelfDestroy)
};
