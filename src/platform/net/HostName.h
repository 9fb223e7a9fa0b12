#pragma once

#include <optional>
#include <string>

// The address of a machine, by its name or by the address itself: "localhost" is "127.0.0.1". Asks the network, which
// may take a while. None for a name that nobody knows.
std::optional<std::string> FindAddress(const std::string& host);
