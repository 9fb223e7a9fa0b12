#include "data/LocalData.h"

#include "data/Indexes.h"

// In a file of their own, because so many tables take long to compile.

LocalData::LocalData() : m_indexes(std::make_unique<Indexes>()) {}
LocalData::~LocalData() = default;
