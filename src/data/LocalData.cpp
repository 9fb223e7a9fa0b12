#include "data/LocalData.h"

#include "data/Indexes.h"

// Here alone, since the compiler takes its time over so many tables.

LocalData::LocalData() : m_indexes(std::make_unique<Indexes>()) {}
LocalData::~LocalData() = default;
