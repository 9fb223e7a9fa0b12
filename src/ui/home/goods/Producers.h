#pragma once

class Building;
struct BuildingData;
struct ProductData;

// Who makes a product. Null where nobody does.

const BuildingData* FindProducerRow(const ProductData& product);
Building* FindProducer(const ProductData& product);  // on the home strip
