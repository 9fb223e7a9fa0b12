#pragma once

#include <string>

#include "platform/ui/Ui.h"

struct ProductData;
struct TaskData;

// Small widgets that show a product, a task or a number.

// The picture of a product, such as an ingredient of a recipe. It can show a count: "10" or, with the amount in stock,
// "3/10".
class UIItemMakeSlot : public Component {
 public:
  static constexpr int NoCount = -1;

  void Create(int product_id, int count = NoCount, int currents = NoCount);
  void DoSelect(bool selected) { SetShown(UISpriteSelect, selected); }

  const ProductData* MyData = nullptr;
  Ref<Button> UIBtnIcon;  // contains the picture

 private:
  Ref<Sprite> UISpriteSelect;
  Ref<Label> UILabelCount;

  FIELDS(UIItemMakeSlot, UIBtnIcon, UILabelCount)
  OPTIONAL_FIELDS(UIItemMakeSlot, UISpriteSelect)
};

// An entry in a list of tasks. A tap opens the sea map near the task.
class UIItemTaskSlot : public Component {
 public:
  // `product_id`: the product that the player wants to win in the task, or 0. `slot`: the item slot of the warrior who
  // needs the product, if any.
  void Create(int product_id, int task_id, int slot);

 private:
  void ShowLock();
  bool IsExpedition() const;  // whether the task is a battle of an expedition to an island
  bool IsOpen() const;
  std::string PlaceName() const;
  void OnClickItem();

  Ref<Label> UILabelTask, UILabelChapter, UILabelLevels;
  Ref<Sprite> USpriteBG, USpriteIcon, UISpriteLock;

  const TaskData* m_task_data = nullptr;
  int m_product_id = 0, m_slot = 0;

  FIELDS(UIItemTaskSlot, UILabelTask)
  OPTIONAL_FIELDS(UIItemTaskSlot, UILabelChapter, UILabelLevels, USpriteBG, USpriteIcon, UISpriteLock)
  OPERATIONS(UIItemTaskSlot, OnClickItem)
};

// A picture with a number
class UINeedResShow : public Component {
 public:
  void Create(const std::string& name, int value);  // `name` is the name of the picture
  void Create(int product_id, int count);           // shows the small picture of the product

 private:
  Ref<Label> LableValue;
  Ref<Sprite> SpriteIcon;

  FIELDS(UINeedResShow, LableValue, SpriteIcon)
};
