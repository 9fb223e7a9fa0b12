/*
 * Creates and frees the row indexes of LocalData.
 */
#include "data/LocalData.h"

#include "data/Indexes.h"

LocalData::LocalData() : m_indexes(std::make_unique<Indexes>()) {}
// Defaulted here because unique_ptr can only delete a complete Indexes.
LocalData::~LocalData() = default;
