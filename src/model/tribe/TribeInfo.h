#pragma once

#include <string>
#include <vector>

#include "model/tribe/TribeInst.h"

struct TribeExpEvent;

// All tribes that this client has seen, and the news of what they gain and spend.
class TribeInfo : public BaseInfo<TribeInst> {
 public:
  static inline Event<int /*tribe_inst_id*/, int /*nums*/, bool /*is_add*/> OnTribeMoneyChange;
  static inline Event<int /*tribe_inst_id*/, int /*nums*/, bool /*is_add*/> OnTribeWoodsChange;
  static inline Event<int /*tribe_inst_id*/, int /*nums*/> OnTribeDiamondAdd;
  static inline Event<int /*tribe_inst_id*/, int /*nums*/> OnTribeDiamondUse;
  static inline Event<TribeInst&, int /*nums*/, bool /*is_add*/> OnTribeStarChange;
  static inline Event<TribeInst&, int /*product_id*/, int /*nums*/> OnTribeProductsAdd;
  static inline Event<TribeInst&, int /*product_id*/, int /*nums*/> OnTribeProductsUse;
  // What it has gained, whether the model or a server has counted it. What was paid and comes back is no gain.
  static inline Event<TribeInst&, int /*product_id*/, int /*nums*/> OnTribeGain;

  static bool UpdateInst(TribeInst& inst);
  static bool RemoveInst(TribeInst& inst, bool delete_db);

  // A computer's tribe with its buildings and its chief. Without a name it takes that of its row.
  static TribeInst* GenerateTribeInst(int account_id, int proto_id, int home_grade, const std::string& name,
                                      int parent_id, int master_id, bool permanent);
  // Those of its row that it does not have yet.
  static void InitialTribeBuildings(TribeInst& tribe_inst, int home_grade, bool auto_upgrade);

  // What the count-th time of an action is worth in tribe experience.
  static int GetTribeExpByEventType(TribeExpEvent tevent, int count);
};
