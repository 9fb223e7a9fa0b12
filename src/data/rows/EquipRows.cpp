/*
 * Supplies the list of products that evolving a piece of equipment needs.
 */
#include "data/rows/EquipRows.h"

#include "data/rows/ResourcePairs.h"

const ProductStacks& EquipEvolutionData::StorageInstList() const { return Kept(m_resources, *this); }
