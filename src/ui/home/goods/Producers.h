#pragma once

class Building;
struct BuildingData;
struct ProductData;

// Find the kind of building that makes a product, and the oldest such building in the village. Both return null if
// there is none.
const BuildingData* FindProducerRow(const ProductData& product);
Building* FindProducer(const ProductData& product);
