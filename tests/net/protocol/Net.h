#pragma once

#include "net/protocol/Requests.h"
#include "net/protocol/messages/ActivityMessages.h"
#include "net/protocol/messages/AvatarMessages.h"
#include "net/protocol/messages/BattleMessages.h"
#include "net/protocol/messages/BuildingMessages.h"
#include "net/protocol/messages/LoginMessages.h"
#include "net/protocol/messages/ReplyEvents.h"
#include "net/protocol/messages/SocialMessages.h"
#include "net/protocol/messages/StoreMessages.h"
#include "net/protocol/messages/TaskMessages.h"
#include "net/protocol/messages/TribeMessages.h"
#include "net/protocol/records/RecordEvents.h"

// All groups of requests and events under one name, because these tests use all of them.
struct Net : Requests,
             RecordEvents,
             ReplyEvents,
             LoginMessages,
             TribeMessages,
             BuildingMessages,
             StoreMessages,
             BattleMessages,
             AvatarMessages,
             TaskMessages,
             SocialMessages,
             ActivityMessages {};
