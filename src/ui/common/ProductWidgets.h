#pragma once

#include <string>

#include "platform/ui/Ui.h"

struct ProductData;
struct TaskData;

// What the panels of a product are made of.

// A product in a recipe, or on the way that has led there.
class UIItemMakeSlot : public Component {
 public:
  // Below 0, a count is not shown.
  void Create(int product_id, int count, int currents);
  void DoSelect(bool selected) { SetShown(UISpriteSelect, selected); }

  const ProductData* MyData = nullptr;
  Ref<Button> UIBtnIcon;  // shows the product

 private:
  Ref<Sprite> UISpriteSelect;
  Ref<Label> UILabelCount;

  FIELDS(UIItemMakeSlot, UIBtnIcon, UILabelCount)
  OPTIONAL_FIELDS(UIItemMakeSlot, UISpriteSelect)
};

// A task that yields a product, or that a grade has opened. A tap leads to it on the sea map, from a fight after that.
class UIItemTaskSlot : public Component {
 public:
  void Create(int product_id, int task_id, int slot);

 private:
  void ShowLock();
  bool IsExpedition() const;  // whose battles open anew with each round of their island
  bool IsOpen() const;
  std::string Whereabouts() const;
  void OnClickItem();

  Ref<Label> UILabelTask, UILabelChapter, UILabelLevels;
  Ref<Sprite> USpriteBG, USpriteIcon, UISpriteLock;

  const TaskData* m_task_data = nullptr;
  int m_product_id = 0, m_slot = 0;

  FIELDS(UIItemTaskSlot, UILabelTask)
  OPTIONAL_FIELDS(UIItemTaskSlot, UILabelChapter, UILabelLevels, USpriteBG, USpriteIcon, UISpriteLock)
  OPERATIONS(UIItemTaskSlot, OnClickItem)
};

// A picture with a number.
class UINeedResShow : public Component {
 public:
  void Create(const std::string& name, int value);
  void Create(int product_id, int count);  // with the product's small picture

 private:
  Ref<Label> LableValue;
  Ref<Sprite> SpriteIcon;

  FIELDS(UINeedResShow, LableValue, SpriteIcon)
};
