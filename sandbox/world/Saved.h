#pragma once

#include "net/transport/QoBuffer.h"

// Writes everything that is saved: the time, the records and the Persistent values.
void WriteWorld(QoNetwork::QoBuffer& file);
// Reads a saved world into an empty one. Leaves out old records, and records whose table row or owner does not exist
// any more. Then adapts all tribes to the current tables. Returns false if the data is invalid; the world is empty
// then.
bool ReadWorld(QoNetwork::QoBuffer& file);
void ClearWorld();
