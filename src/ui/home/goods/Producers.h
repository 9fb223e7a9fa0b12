#pragma once

class Building;
struct BuildingData;
struct ProductData;

// FindKindOfProducer returns the kind of building that makes a product, and FindProducer the oldest such building in
// the village. Both return null if there is none.
const BuildingData* FindKindOfProducer(const ProductData& product);
Building* FindProducer(const ProductData& product);
