/*
 * Translates the game's animation names into one model's clip names and plays them through the
 * ClipPlayer that Created looks up. Without that player, the queries return false and
 * PlayAnimation starts nothing. AnimSpeed links two methods: ChangeAnimSpeed stores it, and
 * PlayAnimation applies it to clips started without a duration.
 */
#include "scene/avatars/AvatarSkeletonController.h"

#include <cmath>

#include "platform/model/ClipPlayer.h"

COMPONENT(AvatarSkeletonController)

void AvatarSkeletonController::Created() {
  const auto find = [this](const std::string& name) { return name.empty() ? nullptr : Object().FindBelow(name); };
  skeletonAnimation = Get<ClipPlayer>();
  FireBone = find(FireBoneName);
  HitBone = find(HitBoneName);
  ShieldBone = find(ShieldBoneName);
}

// Translates the game's name of an animation into the name that this model uses.
std::string_view AvatarSkeletonController::ParseAnimationName(std::string_view anim_name) const {
  if (anim_name == "Walk") return Walk;
  if (anim_name == "Idle") return Idle;
  if (anim_name == "Attack") return Attack;
  if (anim_name == "Die") return Die;
  if (anim_name == "HardAttack") return HardAttack;
  if (anim_name == "Hard") return Hard;
  if (anim_name == "Cheer") return Cheer;
  // Other names, such as "Run", pass through unchanged, so the model's clip must bear the same
  // name.
  return anim_name;
}

// Expects the game's name, so PlayAnimation passes anim_name here and not the translated clip.
bool AvatarSkeletonController::IsAnimClipLooping(std::string_view anim_name) {
  return anim_name == "Walk" || anim_name == "Idle" || anim_name == "Cheer";
}

float AvatarSkeletonController::PlayAnimation(std::string_view anim_name, float duration) {
  const std::string_view clip = ParseAnimationName(anim_name);
  const ClipPlayer::Playing run =
      skeletonAnimation ? skeletonAnimation->Play(clip, IsAnimClipLooping(anim_name)) : nullptr;
  if (!run) return duration;
  // A clip of 2 seconds with a duration of 0.5 runs at speed 4.
  run->Speed = duration > 0 ? run->Clip->Length / duration : AnimSpeed;
  return duration > 0 ? duration : run->Clip->Length;
}

bool AvatarSkeletonController::HasAnimationClip(std::string_view anim_name) const {
  return skeletonAnimation && skeletonAnimation->Find(ParseAnimationName(anim_name));
}

bool AvatarSkeletonController::IsAnimationPlaying(std::string_view anim_name) const {
  return skeletonAnimation && skeletonAnimation->IsPlaying(ParseAnimationName(anim_name));
}

void AvatarSkeletonController::ChangeAnimSpeed(float speed) {
  AnimSpeed = speed;
  // This also replaces the speed that PlayAnimation fitted to a duration.
  if (skeletonAnimation && skeletonAnimation->IsPlaying()) skeletonAnimation->Current()->Speed = speed;
}

void AvatarSkeletonController::SetFlip(bool to_left) {
  // Dropping the old sign first keeps a repeated call from flipping the model back.
  Object().Scale.x = std::abs(Object().Scale.x) * (to_left ? -1.0f : 1.0f);
}

void AvatarSkeletonController::ResetRenderQ(int queue) {
  for (Renderer* each : Object().AllBelow<Renderer>()) each->RenderQueue = queue;
}
