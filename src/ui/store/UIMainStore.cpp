#include "ui/store/UIMainStore.h"

#include "app/panels/UIManager.h"
#include "data/rows/StoreRows.h"

COMPONENT(UIMainStore)

UIMainStore* UIManager::ShowStore(ShopType, int) { return Show<UIMainStore>(); }
