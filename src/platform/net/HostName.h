#pragma once

#include <optional>
#include <string>

// Finds the IPv4 address of a machine by its name: "127.0.0.1" for "localhost". This may take seconds.
std::optional<std::string> FindAddress(const std::string& host);
