#pragma once

#include <string>
#include <string_view>

#include "platform/scene/Component.h"

class ClipPlayer;

// Plays the clips of a model under the game's names, such as "Walk", whatever the model calls them.
class AvatarSkeletonController : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Ref<ClipPlayer> skeletonAnimation;
  Ref<SceneObject> FireBone, HitBone, ShieldBone;

  // Starts a clip, and returns its length in seconds. With a duration above 0, the clip is fitted to that length.
  float PlayAnimation(std::string_view anim_name, float duration = 0);
  bool HasAnimationClip(std::string_view anim_name) const;
  static bool IsAnimClipLooping(std::string_view anim_name);
  bool IsAnimationPlaying(std::string_view anim_name) const;  // "" stands for any animation
  void ChangeAnimSpeed(float speed);
  void SetFlip(bool to_left);
  void ResetRenderQ(int queue);  // sets the draw order of all parts

 private:
  void Created() override;
  std::string_view ParseAnimationName(std::string_view anim_name) const;

  float AnimSpeed = 1;
  // The names that this model gives to its clips and parts
  std::string Walk = "Walk", Idle = "Idle", Attack = "Attack", Die = "Die", HardAttack = "HardAttack", Hard = "Hard",
              Cheer = "Cheer";
  std::string FireBoneName = "ShootPoint", HitBoneName = "HitPoint", ShieldBoneName;

  FIELDS(AvatarSkeletonController, AnimSpeed, Walk, Idle, Attack, Die, HardAttack, Hard, Cheer, FireBoneName,
         HitBoneName, ShieldBoneName)
};
