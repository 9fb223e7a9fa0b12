#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// Converts a saved world from version 1 of the file format to the current version. Returns nothing if the data is
// invalid.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion1(QoNetwork::QoBuffer& world);
// Converts a saved world from version 2 of the file format to the current version. Returns nothing if the data is
// invalid.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion2(QoNetwork::QoBuffer& world);
