#pragma once

// How many of these live right now. A number that only ever grows tells of a leak.
namespace LiveCounts {

inline int Subscriptions = 0;  // to events
inline int Records = 0;

}  // namespace LiveCounts
