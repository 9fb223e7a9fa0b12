#pragma once

#include <functional>

#include "net/protocol/NetProtocol.h"
#include "net/protocol/RequestUnderWay.h"

// For a gift, reward or mail that the model has booked ahead of the server. The success is told once the server agrees,
// also when the panel has closed meanwhile. If it does not, the panels close and the tribe is fetched as it really is;
// `undo` is for what that would not put right.
void AwaitConfirmation(RequestUnderWay request, NetProtocol id, std::function<void()> tell_success = {},
                       std::function<void()> undo = {});
