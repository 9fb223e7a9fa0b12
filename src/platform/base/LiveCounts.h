#pragma once

// How many objects of these kinds exist right now. A count that only ever grows reveals a leak.
namespace LiveCounts {

inline int Subscriptions = 0;  // the number of subscriptions to events
inline int Records = 0;        // the number of records in the game's model, such as buildings and avatars

}  // namespace LiveCounts
