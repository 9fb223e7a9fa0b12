#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// These functions convert saved worlds from old file formats to the current one. They return nothing if the data is
// invalid.

// Version 1 had no names of fields: it stored their values in a fixed order.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion1(QoNetwork::QoBuffer& world);
// Version 2 had names of fields, but not of the kinds of records, such as "TribeInst".
std::optional<QoNetwork::QoBuffer> ConvertFromVersion2(QoNetwork::QoBuffer& world);
