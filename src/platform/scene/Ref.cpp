/*
 * Creates a target's RefBlock at its first reference and frees it once both target and references
 * are gone.
 */
#include "platform/scene/Ref.h"

#include "platform/scene/ClassInfo.h"

RefTarget::~RefTarget() {
  if (!m_block) return;
  m_block->Target = nullptr;
  if (m_block->Holders == 0) delete m_block;
}

RefBlock& RefTarget::Block() {
  if (!m_block) m_block = new RefBlock{this};
  return *m_block;
}

void RefBase::Release() {
  // A living target keeps its block even without holders, because its m_block still points there.
  if (--m_block->Holders == 0 && !m_block->Target) delete m_block;
}

EmptyReferenceError::EmptyReferenceError(const std::type_info& type)
    : std::runtime_error("used an empty reference to " + ClassInfo::NameOf(type)) {}
