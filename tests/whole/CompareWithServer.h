#pragma once

#include <set>
#include <string>

// Fails if the client's copy of the player's tribe differs from the tribe that the server stores. Dates may differ by
// up to `seconds_apart`. Records of the kinds in `may_be_missing`, such as "OrderInst", may be missing in the client.
// To be called at the end of a test, because it closes the scene and clears all records.
void ExpectSameTribeAsServer(double seconds_apart = 10, const std::set<std::string>& may_be_missing = {});
