/*
 * Ties an AI to its avatar, and enables it by showing its object.
 */
#include "scene/ai/AvatarAI.h"

COMPONENT(AvatarAI)

void AvatarAI::Create(Avatar& owner) { Owner = &owner; }

void AvatarAI::SetEnable(bool enable) {
  Object().Show(enable);
  if (enable) ResetState();
}
