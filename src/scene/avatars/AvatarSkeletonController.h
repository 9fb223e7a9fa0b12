#pragma once

#include <string>
#include <string_view>

#include "platform/scene/Component.h"

class ClipPlayer;

// Plays the clips of a model by the game's own names and rules: "Walk", "Idle" and "Cheer" loop and nothing else does,
// and a clip can be stretched over a given time. It stands beside the model's ClipPlayer.
class AvatarSkeletonController : public Component {
 public:
  static constexpr bool HasDefaultLook = false;

  Ref<ClipPlayer> skeletonAnimation;  // its OnMoment tells the events of a clip
  Ref<SceneObject> FireBone, HitBone, ShieldBone;

  // Gives how long it will take: the duration, or for 0 the clip's own length. Without force, the clip played last does
  // not begin again.
  float PlayAnimation(std::string_view anim_name, float duration, bool force);
  bool HasAnimationClip(std::string_view anim_name) const;
  static bool IsAnimClipLooping(std::string_view anim_name);
  bool IsAnimationPlaying(std::string_view anim_name) const;  // any for ""
  void ChangeAnimSpeed(float speed);
  void SetFlip(bool to_left);
  void ResetRenderQ(int queue);  // of all parts

 private:
  void Created() override;
  std::string_view ParseAnimationName(std::string_view anim_name) const;

  float AnimSpeed = 1;
  // What the model calls its clips and parts
  std::string Walk = "Walk", Idle = "Idle", Attack = "Attack", Die = "Die", HardAttack = "HardAttack", Hard = "Hard",
              Cheer = "Cheer";
  std::string FireBoneName = "ShootPoint", HitBoneName = "HitPoint", ShieldBoneName;
  std::string m_prev_anim_name;

  FIELDS(AvatarSkeletonController, AnimSpeed, Walk, Idle, Attack, Die, HardAttack, Hard, Cheer, FireBoneName,
         HitBoneName, ShieldBoneName)
};
