#pragma once

#include "data/ProductStack.h"

class Component;
class InputDlg;
class UIDiamondInstead;

// Questions that any screen may ask.
namespace UIManager {

void ShowDiamondNotEnoughDialog();
UIDiamondInstead* CreateDiamondInstead(Component* owner, const ProductStacks& price);  // see PayOrOfferDiamonds
InputDlg* ShowCreateTribeMaster();
InputDlg* ShowChangeTribeName(bool show_current, bool auto_random);

}  // namespace UIManager
