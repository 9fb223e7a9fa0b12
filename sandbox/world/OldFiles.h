#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// The sandbox server saves its data in a file, which is called a "world". These functions convert worlds that were
// saved in old versions of the file format to the current version. They return nothing if the data is invalid.

// Converts a world that was saved in version 1 of the file format. That version had no names of fields: it stored the
// values of a record's fields in a fixed order.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion1(QoNetwork::QoBuffer& world);
// Converts a world that was saved in version 2 of the file format. That version had names of fields, but no names for
// the kinds of records, such as "TribeInst": it stored the kinds in a fixed order.
std::optional<QoNetwork::QoBuffer> ConvertFromVersion2(QoNetwork::QoBuffer& world);
