#pragma once

#include "app/widgets/UIPriceItem.h"
#include "platform/ui/Lists.h"

// Shows one chip for each reward, in place of the old chips. Skips empty stacks.
inline void ShowRewardChips(RowList<UIPriceItem>& chips, const Template<UIPriceItem>& prefab, const RowRoot& root,
                            ProductStacks rewards) {
  std::erase_if(rewards, [](const ProductStack& each) { return each.ProtoID <= 0 || each.Count <= 0; });
  chips.Rebuild(prefab, root, rewards, [](UIPriceItem& chip, const ProductStack& stack) {
    chip.Create({stack.ProtoID, stack.Count});
    chip.ResetIcon();
  });
}
