#include "platform/model/ClipPlayer.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

#include "platform/ui/Stage.h"

COMPONENT(ClipPlayer)

void ClipPlayer::Created() {
  for (const std::string& set : Sets) {
    for (const Clip clip : Clip::LoadSet(set)) Add(clip);
  }
  Add(DefaultClip);
}

void ClipPlayer::Start() {
  if (DefaultClip && !m_run) Play(DefaultClip->Name)->Time = DefaultTime;
}

void ClipPlayer::Add(Clip clip) {
  if (clip && std::ranges::find(m_clips, clip) == m_clips.end()) m_clips.push_back(clip);
}

Clip ClipPlayer::Find(std::string_view name) const {
  for (const Clip each : m_clips) {
    if (each->Name == name) return each;
  }
  return {};
}

ClipPlayer::Playing ClipPlayer::Play(std::string_view name) {
  const Clip clip = Find(name);
  return clip ? Play(name, clip->Loop) : nullptr;
}

// Plays a clip from its beginning, in place of the present one. Returns null if there is none of this name.
ClipPlayer::Playing ClipPlayer::Play(std::string_view name, bool loop) {
  const Clip clip = Find(name);
  if (!clip) return nullptr;
  ResetPose();
  m_must_find_parts = true;  // because the new clip may move other parts of the model
  const Playing run = std::make_shared<ClipRun>(ClipRun{clip, loop});
  const Playing replaced = std::exchange(m_run, run);
  UpdatePose();
  End(replaced);  // after m_run has changed, so that handlers of OnEnd see the new clip
  // If a handler of OnEnd has started yet another clip, `run` is over already.
  if (!run->IsOver) OnStart(run);
  return run;
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
  return m_run && !m_run->IsOver && (name.empty() || m_run->Clip->Name == name);
}

void ClipPlayer::End(const Playing& run) {
  if (!run || run->IsOver) return;
  run->IsOver = true;
  OnEnd(run);
}

// Advances the clip by a time step, and raises the events of the clip that lie in this time. A handler may play another
// clip, which ends this one.
void ClipPlayer::Step(float seconds) {
  const Playing run = m_run;  // keeps the ClipRun alive if a handler plays another clip
  if (!run || run->IsOver) return;
  const float length = run->Clip->Length;
  const float time = run->Time + seconds * std::max(run->Speed, 0.0f);
  // How often this step reaches the end of a looping clip. Without a limit, the number could be too large for an int.
  constexpr float MostRounds = 1000;
  const float rounds = std::min(std::floor(time / length), MostRounds);
  const bool reaches_end = rounds >= 1;
  run->Time = time;
  if (reaches_end) run->Time = run->Loop ? std::fmod(time, length) : length;
  UpdatePose();
  if (reaches_end) {
    // Raises the events up to the end of the clip, and OnComplete.
    const bool begins_again = CompleteRounds(run, static_cast<int>(rounds));
    if (!begins_again) return;  // the clip does not loop, or a handler has ended it
  }
  RaiseClipEvents(run, run->Time);  // raises the events up to the present position in the clip
}

// Raises the remaining events of the clip, and OnComplete. Returns true if the clip begins again. `rounds` says how
// often a looping clip has reached its end in this step.
bool ClipPlayer::CompleteRounds(const Playing& run, int rounds) {
  constexpr float EndOfClip = std::numeric_limits<float>::max();
  const bool is_still_playing = RaiseClipEvents(run, EndOfClip);
  if (!is_still_playing) return false;  // a handler has ended the clip
  run->Rounds += run->Loop ? rounds : 1;
  OnComplete(run, run->Rounds);  // only once, even if a short loop has ended several times in this step
  const bool was_ended_by_handler = run != m_run || run->IsOver;
  if (was_ended_by_handler) return false;
  if (!run->Loop) {
    End(run);
    return false;
  }
  run->NextEvent = 0;
  return true;
}

// Raises the clip's events, such as "Shoot", up to the time `to`. Returns false if a handler has ended the clip.
bool ClipPlayer::RaiseClipEvents(const Playing& run, float to) {
  const std::vector<ClipData::Event>& events = run->Clip->Events;
  while (run->NextEvent < events.size() && events[run->NextEvent].Time <= to) {
    const std::string& name = events[run->NextEvent].Name;
    ++run->NextEvent;
    OnClipEvent(run, name);
    // Calls the function with this name, if a component on the object or on an ancestor has one.
    Binding{name}(Object(), {.Sender = &Object(), .Text = name});
    const bool was_ended_by_handler = run != m_run || run->IsOver;
    if (was_ended_by_handler) return false;
  }
  return true;
}

// Puts the parts that the clip has moved back to where they were before, and shows their own pictures again.
void ClipPlayer::ResetPose() {
  for (const MovedPart& each : m_moved_parts) {
    if (!each.Part) continue;  // deleted meanwhile
    each.Part->Position = each.NormalPosition;
    each.Part->Scale = each.NormalScale;
    each.Part->Rotation = each.NormalRotation;
    if (each.Look && each.OtherPicture) each.Look->MainTexture = each.NormalPicture;
  }
  m_moved_parts.clear();
  m_must_find_parts = m_is_pose_old = false;  // so that Pose does not move the parts again
}

// Called when the position in the clip has changed. Moves the parts of the model, unless PosesOnlyWhenSeen is set: then
// AddToStage moves them when the model is near the screen.
void ClipPlayer::UpdatePose() {
  m_is_pose_old = true;
  if (!PosesOnlyWhenSeen) Pose();
}

void ClipPlayer::AddToStage(Stage& stage) {
  if (m_is_pose_old && stage.IsNearScreen()) Pose();
}

// Finds the objects that the clip moves, and remembers their state.
void ClipPlayer::FindParts() {
  for (const ClipData::Part& tracks : m_run->Clip->Parts) {
    SceneObject* part = Object().FindBelow(tracks.Name);
    if (!part) continue;
    Renderer* look = part->Get<Renderer>();
    m_moved_parts.push_back(
        {&tracks, part, part->Position, part->Scale, part->Rotation, look, look ? look->MainTexture : Picture()});
  }
}

// Gives the parts of the model the pose that the clip describes for the present time.
void ClipPlayer::Pose() {
  if (!m_is_pose_old) return;
  m_is_pose_old = false;
  if (m_must_find_parts) FindParts();
  m_must_find_parts = false;
  const float time = m_run->Time, loop_length = m_run->Loop ? m_run->Clip->Length : 0;  // 0: no loop
  for (MovedPart& moved : m_moved_parts) {
    if (!moved.Part) continue;  // deleted meanwhile
    const ClipData::Part& tracks = *moved.Tracks;
    SceneObject& part = *moved.Part;
    if (!tracks.Position.Keys.empty()) {
      const Vec2 offset = tracks.Position.At(time, loop_length);
      part.Position = moved.NormalPosition + Vec3{offset.x, offset.y, 0};
    }
    if (!tracks.Rotation.Keys.empty()) part.Rotation = moved.NormalRotation + tracks.Rotation.At(time, loop_length);
    if (!tracks.Scale.Keys.empty()) {
      const Vec2 factor = tracks.Scale.At(time, loop_length);
      part.Scale = {moved.NormalScale.x * factor.x, moved.NormalScale.y * factor.y, moved.NormalScale.z};
    }
    if (!tracks.Picture.Keys.empty() && moved.Look) {
      const std::string& picture_name = tracks.Picture.KeyBefore(time, loop_length).Target;
      ShowPicture(moved, picture_name);
    }
  }
}

void ClipPlayer::ShowPicture(MovedPart& part, const std::string& name) {
  if (part.OtherPicture == &name) return;
  part.OtherPicture = &name;
  const Skin* skin = GetAbove<Skin>();
  const Picture found = skin ? skin->Find(name) : Picture();
  if (found) part.Look->MainTexture = found;
}
