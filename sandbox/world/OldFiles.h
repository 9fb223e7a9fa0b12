#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// Convert saved worlds of old versions to the current format. Return nothing if the data is invalid.

// Version 1 had no names of fields: the fields of a record were written one after the other.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion1(QoNetwork::QoBuffer& world);
// Version 2 did not name the kinds of records, but had them in a fixed order.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion2(QoNetwork::QoBuffer& world);
