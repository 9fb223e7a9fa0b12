#include "model/tribe/TribeInst.h"

TribeInst::TribeInst() : LastGetDataTime(Clock::LocalNow()) {}
