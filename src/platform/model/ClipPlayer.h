#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "platform/model/Clip.h"
#include "platform/model/Renderer.h"
#include "platform/scene/Component.h"

// One run of a clip.
struct ClipRun {
  Clip What;
  bool Loop = false;
  float Speed = 1;  // 2 is twice as fast
  float Time = 0;   // in seconds of the clip
  int Rounds = 0;   // how often its end was reached
  std::size_t NextMoment = 0;
  bool IsOver = false;
};

// Moves the parts of the model below it as clips say, one clip at a time. Parts are known by their names. At the end of
// a clip the model stays as it then stands.
class ClipPlayer : public Component {
 public:
  using Playing = std::shared_ptr<ClipRun>;

  std::vector<std::string> Sets;  // all clips of these sets can be played
  Clip DefaultClip;               // runs from the start on, unless something else was played before
  float DefaultTime = 0;          // where it begins, so that not all of a crowd blink at once
  // For crowds: time and moments go on, but the parts move only when the model is drawn near the screen. Whoever reads
  // the place of a part calls Pose first.
  bool PosesOnlyWhenSeen = false;

  void Add(Clip clip);
  Clip Find(std::string_view name) const;  // none without a clip of that name

  // Puts the model back into its own pose and lets the clip run from its beginning; the run before it ends. Null, and
  // nothing happens, without such a clip.
  Playing Play(std::string_view name);
  Playing Play(std::string_view name, bool loop);
  const Playing& Current() const { return m_run; }   // the last one, also when it is over; may be null
  bool IsPlaying(std::string_view name = "") const;  // any clip for ""
  void TakeOwnPose();                                // undoes what the last clip did
  void Pose();                                       // as the clip now has it

  Event<const Playing&> OnStart;
  Event<const Playing&, int> OnComplete;  // its end was reached, for the nth time
  Event<const Playing&> OnEnd;            // over, or replaced by another
  // A moment that the clip names. An operation of that name on this object, or on the nearest above it, runs, too.
  Event<const Playing&, const std::string&> OnMoment;

 private:
  // A part that the clip moves, and how it stood before.
  struct Move {
    const ClipData::Part* How;
    Ref<SceneObject> Part;
    Vec3 Position, Scale;
    float Rotation = 0;
    Ref<Renderer> Look;
    Picture Image;
    const std::string* Shown = nullptr;  // the name of the picture that the clip put in its place
  };

  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  int StepOrder() const override { return MotionOrder; }

  void End(const Playing& run);
  void AddToStage(Stage& stage) override;
  void Advance();
  void FindParts();
  void ShowPicture(Move& move, const std::string& name);
  bool RaiseMoments(const Playing& run, float to);  // false when a handler began another run

  std::vector<Clip> m_clips;
  std::vector<Move> m_moves;
  Playing m_run;
  bool m_lacks_parts = false;  // of the clip that runs
  bool m_lacks_pose = false;

  FIELDS(ClipPlayer, Sets, DefaultClip, DefaultTime)
};
