#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// Worlds of before, as they would lie in a file of today; none if they are damaged.

// The first files held the fields of a record one after another, and did not name them.
std::optional<QoNetwork::QoBuffer> NameFields(QoNetwork::QoBuffer& world);
// The next ones held the kinds of records in a fixed order, and did not name these.
std::optional<QoNetwork::QoBuffer> NameKinds(QoNetwork::QoBuffer& world);
