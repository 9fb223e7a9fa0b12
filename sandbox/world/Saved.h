#pragma once

#include "net/transport/QoBuffer.h"

// Writes everything that is saved: the time, the records, and the values of all variables of the type Persistent.
void WriteWorld(QoNetwork::QoBuffer& file);
// Reads a saved world into an empty one. Leaves out records that are no longer needed, such as mails that were more
// than ten days old when the world was saved. Also leaves out records whose table row or owner does not exist any more.
// Then adapts all tribes to the current tables. Returns false if the data is invalid; the world is empty then.
bool ReadWorld(QoNetwork::QoBuffer& file);
void ClearWorld();
