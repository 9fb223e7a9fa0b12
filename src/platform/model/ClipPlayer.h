#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/model/Clip.h"
#include "platform/model/Renderer.h"
#include "platform/scene/Component.h"

// An animation clip that is being played, or was played.
struct ClipRun {
  ::Clip Clip;
  bool Loop = false;
  float Speed = 1;            // 2 is twice as fast
  float Time = 0;             // the present position in the clip, in seconds
  int Rounds = 0;             // how often the clip has reached its end
  std::size_t NextEvent = 0;  // the index of the next event in Clip->Events
  bool IsOver = false;
};

// Plays the animations of a model. Belongs to the model's top object. At the end of a clip, the model keeps its last
// pose.
class ClipPlayer : public Component {
 public:
  using Playing = std::shared_ptr<ClipRun>;  // a clip that was started; null if there is none

  std::vector<std::string> Sets;  // files in content/Clips; if two have a clip of the same name, the first counts
  Clip DefaultClip;               // played when the object is first shown, unless another clip was played before
  float DefaultTime = 0;          // where DefaultClip starts, in seconds, so that models do not move in unison
  // If set, the parts only move while the model is near the screen. Call Pose before you read the position of a part.
  bool PosesOnlyWhenSeen = false;

  void Add(Clip clip);
  Clip Find(std::string_view name) const;

  // Plays a clip in place of the present one. Returns null if there is no clip of that name.
  Playing Play(std::string_view name);
  Playing Play(std::string_view name, bool loop);
  // The clip that was played last, even if it is over. Null if no clip has been played yet.
  const Playing& Current() const { return m_run; }
  bool IsPlaying(std::string_view name = "") const;  // without a name: whether any clip is playing
  void ResetPose();                                  // puts the parts back to where they were before the clip
  void Pose();                                       // moves the parts to the present position of the clip

  Event<const Playing&> OnStart;
  // The clip has reached its end. If it loops, it then begins again. The int says how often it has reached the end.
  Event<const Playing&, int> OnComplete;
  Event<const Playing&> OnEnd;  // the clip is not played any longer: it has finished, or another clip has replaced it
  // The clip has reached one of its events, such as "Shoot".
  Event<const Playing&, const std::string&> OnClipEvent;

 private:
  // A part that the clip moves, and how it looked before.
  struct MovedPart {
    const ClipData::Part* Tracks;
    Ref<SceneObject> Part;
    Vec3 NormalPosition, NormalScale;
    float NormalRotation = 0;
    Ref<Renderer> Look;  // the renderer of the part; empty if it has none
    Picture NormalPicture;
    // The name of the picture that the clip asks for instead of NormalPicture. Null if it asks for none.
    const std::string* OtherPicture = nullptr;
  };

  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }

  void End(const Playing& run);
  void AddToStage(Stage& stage) override;
  void UpdatePose();
  void FindParts();
  void ShowPicture(MovedPart& part, const std::string& name);
  bool RaiseClipEvents(const Playing& run, float to);
  bool CompleteRounds(const Playing& run, int rounds);

  std::vector<Clip> m_clips;
  std::vector<MovedPart> m_moved_parts;
  Playing m_run;
  bool m_must_find_parts = false;  // m_moved_parts has yet to be filled for the present clip
  bool m_is_pose_old = false;      // the parts are not at the present position of the clip

  FIELDS(ClipPlayer, Sets, DefaultClip, DefaultTime)
};
