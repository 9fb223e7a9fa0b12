#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// These functions convert saved worlds from old file formats to the current one. They return nothing if the data is
// invalid.

// Converts a saved world of version 1, which lacks the names of fields and stores their values in a fixed order.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion1(QoNetwork::QoBuffer& world);
// Converts a saved world of version 2, which lacks the names of classes, such as "TribeInst".
std::optional<QoNetwork::QoBuffer> ConvertFromVersion2(QoNetwork::QoBuffer& world);
