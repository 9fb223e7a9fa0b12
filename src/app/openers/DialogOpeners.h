#pragma once

#include "data/ProductStack.h"

class Component;
class InputDlg;
class UIDiamondInstead;

// The name that a dialog already contains when it opens.
enum class SuggestedName { Current, Random };

// Opens dialogs for paying in diamonds and for the name of the tribe.
namespace UIManager {

void ShowDiamondNotEnoughDialog();
// Opens a dialog that offers to pay diamonds for those goods in `price` that the tribe lacks.
UIDiamondInstead* CreateDiamondInstead(Component* owner, const ProductStacks& price);
InputDlg* ShowCreateTribeMaster();
InputDlg* ShowChangeTribeName(SuggestedName suggested);  // returns null if the tribe may not change its name again

}  // namespace UIManager
