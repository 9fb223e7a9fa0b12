#pragma once

#include "platform/base/Enum.h"

// The tabs of the hub.
ENUM(SNSType, Chat, Mail, Friend)
