#pragma once

#include <optional>
#include <string>

// Finds the IPv4 address of a machine by its name: "127.0.0.1" for "localhost". An IPv4 address is returned as it is.
// This may ask the network and take seconds. Returns nothing if no address is found.
std::optional<std::string> FindAddress(const std::string& host);
