#pragma once

#include <string>
#include <vector>

#include "model/tribe/TribeInst.h"

struct TribeExpEvent;

// All tribes that the client knows, and the events about what they gain and spend.
class TribeInfo : public BaseInfo<TribeInst> {
 public:
  static inline Event<int /*tribe_inst_id*/, int /*nums*/, bool /*is_add*/> OnTribeMoneyChange;
  static inline Event<int /*tribe_inst_id*/, int /*nums*/, bool /*is_add*/> OnTribeWoodsChange;
  static inline Event<int /*tribe_inst_id*/, int /*nums*/> OnTribeDiamondAdd;
  static inline Event<int /*tribe_inst_id*/, int /*nums*/> OnTribeDiamondUse;
  static inline Event<TribeInst&, int /*nums*/, bool /*is_add*/> OnTribeStarChange;
  static inline Event<TribeInst&, int /*product_id*/, int /*nums*/> OnTribeProductsAdd;
  static inline Event<TribeInst&, int /*product_id*/, int /*nums*/> OnTribeProductsUse;
  // A tribe has gained diamonds, stars or goods. Missions add up these gains.
  static inline Event<TribeInst&, int /*product_id*/, int /*nums*/> OnTribeGain;

  static bool UpdateInst(TribeInst& inst);
  static bool RemoveInst(TribeInst& inst, bool delete_db);

  // Creates a tribe with its buildings and, if `master_id` is above 0, its chief. `permanent` is false for a tribe that
  // is needed for one battle only.
  static TribeInst* GenerateTribeInst(int account_id, int proto_id, int home_grade, const std::string& name,
                                      int parent_id, int master_id, bool permanent);
  // Adds the buildings that the tribe does not have yet. With `auto_upgrade`, the new ones get at least the grade
  // `home_grade`, unless they are locked.
  static void InitialTribeBuildings(TribeInst& tribe_inst, int home_grade, bool auto_upgrade);

  static int GetTribeExpByEventType(TribeExpEvent tevent, int count);
};
