#pragma once

#include "net/transport/QoBuffer.h"

// Writes everything that is saved: the time, the records, and the values of all variables of the type Persistent.
void WriteWorld(QoNetwork::QoBuffer& file);
// Loads a saved world, and adapts it to the game's current data tables. If the data is invalid, returns false and
// leaves the world empty.
bool ReadWorld(QoNetwork::QoBuffer& file);
void ClearWorld();
