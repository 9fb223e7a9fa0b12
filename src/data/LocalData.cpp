#include "data/LocalData.h"

#include "data/Indexes.h"

// The constructor and the destructor have a file of their own, because the code for so many tables takes long to
// compile.

LocalData::LocalData() : m_indexes(std::make_unique<Indexes>()) {}
LocalData::~LocalData() = default;
