#pragma once

#include "net/transport/QoBuffer.h"

// All that the world holds, as it lies in its file: the time, the records field by field, and what is Kept beside them.
void WriteWorld(QoNetwork::QoBuffer& file);
// Into an empty world. A record whose row or owner has gone from the tables is left out, and so is what nobody will ask
// for any more; what the tables have new reaches the tribes.
// False when something else lies in the file; the world is empty then.
bool ReadWorld(QoNetwork::QoBuffer& file);
void ForgetWorld();  // all that would be written
