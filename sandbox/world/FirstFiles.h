#pragma once

#include <optional>

#include "net/transport/QoBuffer.h"

// The first files held the fields of a record one after another, and did not name them. This is such a world as it
// would lie in a file of today; none if it is damaged.
std::optional<QoNetwork::QoBuffer> NameFields(QoNetwork::QoBuffer& world);
