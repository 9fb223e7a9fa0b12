#pragma once

#include <functional>
#include <limits>

#include "platform/draw/Pages.h"

// Pixels that take long to make. They get their place on a page at once, and it stays clear until they are delivered.
// All that a frame has ordered is made at the same time, on other threads; what nobody looks at is never made.
namespace PixelOrders {

// `make` answers with pixels of that size, or with none.
Region Place(int width, int height, std::function<Pixels()> make);

// Has all orders made, waits that many seconds at most, and writes what is ready to the pages.
void Deliver(double patience = std::numeric_limits<double>::infinity());

// Drops all orders, and waits for those that are being made.
void Cancel();

}  // namespace PixelOrders
