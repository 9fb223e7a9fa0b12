#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// These functions convert worlds that were saved in old versions of the file format to the current version. They return
// nothing if the data is invalid.

// Version 1 of the format had no names of fields: it stored the values of a record's fields in a fixed order.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion1(QoNetwork::QoBuffer& world);
// Version 2 of the format had names of fields, but no names for the kinds of records: it stored the kinds in a fixed
// order.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion2(QoNetwork::QoBuffer& world);
