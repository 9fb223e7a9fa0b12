#pragma once

#include "net/transport/QoBuffer.h"

// Writes everything that is saved: the time, the records and the Persistent values.
void WriteWorld(QoNetwork::QoBuffer& file);
// Reads it into an empty world. Old records are left out, and those whose table row or owner does not exist any more.
// Then all tribes are adapted to the current tables. Returns false if the data is invalid; then the world stays empty.
bool ReadWorld(QoNetwork::QoBuffer& file);
void ClearWorld();
