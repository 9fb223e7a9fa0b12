#pragma once

#include "platform/base/Enum.h"

// The tabs of the social panel (UISNSBoard).
ENUM(SNSType, Chat, Mail, Friend)
