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

// Replaces the old clip before raising OnEnd for it, so that its handlers see the new one. If such a handler plays yet
// another clip, the new one is over already, and OnStart is not raised for it.
ClipPlayer::Playing ClipPlayer::Play(std::string_view name, bool loop) {
  const Clip clip = Find(name);
  if (!clip) return nullptr;
  ResetPose();
  m_lacks_parts = true;
  const Playing run = std::make_shared<ClipRun>(ClipRun{clip, loop});
  const Playing before = std::exchange(m_run, run);
  Advance();
  End(before);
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

// Moves the clip on and raises the events that it passes. A handler may play another clip, which ends this one.
void ClipPlayer::Step(float seconds) {
  const Playing run = m_run;
  if (!run || run->IsOver) return;
  const float length = run->Clip->Length;
  const float time = run->Time + seconds * std::max(run->Speed, 0.0f);
  // How often this step reaches the end of the clip. The limit keeps the number in the range of an int.
  const float rounds = std::min(std::floor(time / length), 1000.0f);
  const bool reaches_end = rounds >= 1;
  run->Time = time;
  if (reaches_end) run->Time = run->Loop ? std::fmod(time, length) : length;
  Advance();
  if (reaches_end) {
    // First all events that are left in this round.
    if (!RaiseMoments(run, std::numeric_limits<float>::max())) return;
    run->Rounds += run->Loop ? static_cast<int>(rounds) : 1;
    OnComplete(run, run->Rounds);
    if (run != m_run || run->IsOver) return;
    if (!run->Loop) return End(run);
    run->NextMoment = 0;
  }
  RaiseMoments(run, run->Time);
}

// Raises the events of the clip up to a time. Returns false if one of the handlers has ended the clip.
bool ClipPlayer::RaiseMoments(const Playing& run, float to) {
  const std::vector<ClipData::Event>& moments = run->Clip->Events;
  while (run->NextMoment < moments.size() && moments[run->NextMoment].Time <= to) {
    const std::string& name = moments[run->NextMoment++].Name;
    OnMoment(run, name);
    // Calls the operation that has the name of the event, if there is one.
    Binding{name}(Object(), {.Sender = &Object(), .Text = name});
    if (run != m_run || run->IsOver) return false;
  }
  return true;
}

// Undoes what the clip has changed on the parts of the model.
void ClipPlayer::ResetPose() {
  for (const Move& each : m_moves) {
    if (!each.Part) continue;
    each.Part->Position = each.Position;
    each.Part->Scale = each.Scale;
    each.Part->Rotation = each.Rotation;
    if (each.Look && each.ShownName) each.Look->MainTexture = each.Image;
  }
  m_moves.clear();
  m_lacks_parts = m_lacks_pose = false;
}

// Called when the position in the clip has changed. Moves the parts of the model, unless PosesOnlyWhenSeen is set: then
// AddToStage moves them when the model is near the screen.
void ClipPlayer::Advance() {
  m_lacks_pose = true;
  if (!PosesOnlyWhenSeen) Pose();
}

void ClipPlayer::AddToStage(Stage& stage) {
  if (m_lacks_pose && stage.IsNearScreen()) Pose();
}

// Finds the objects that the clip moves, and remembers their state.
void ClipPlayer::FindParts() {
  for (const ClipData::Part& tracks : m_run->Clip->Parts) {
    SceneObject* part = Object().FindBelow(tracks.Name);
    if (!part) continue;
    Renderer* look = part->Get<Renderer>();
    m_moves.push_back(
        {&tracks, part, part->Position, part->Scale, part->Rotation, look, look ? look->MainTexture : Picture()});
  }
}

// Moves, rotates and scales each part as the clip's tracks say for the present time, relative to its normal pose.
void ClipPlayer::Pose() {
  if (!m_lacks_pose) return;
  m_lacks_pose = false;
  if (m_lacks_parts) FindParts();
  m_lacks_parts = false;
  const float time = m_run->Time, loop_length = m_run->Loop ? m_run->Clip->Length : 0;
  for (Move& move : m_moves) {
    const ClipData::Part& tracks = *move.Tracks;
    if (!move.Part) continue;
    SceneObject& part = *move.Part;
    if (!tracks.Position.Keys.empty()) {
      const Vec2 offset = tracks.Position.At(time, loop_length);
      part.Position = move.Position + Vec3{offset.x, offset.y, 0};
    }
    if (!tracks.Rotation.Keys.empty()) part.Rotation = move.Rotation + tracks.Rotation.At(time, loop_length);
    if (!tracks.Scale.Keys.empty()) {
      const Vec2 factor = tracks.Scale.At(time, loop_length);
      part.Scale = {move.Scale.x * factor.x, move.Scale.y * factor.y, move.Scale.z};
    }
    if (!tracks.Picture.Keys.empty() && move.Look) {
      ShowPicture(move, tracks.Picture.KeyBefore(time, loop_length).Target);
    }
  }
}

void ClipPlayer::ShowPicture(Move& move, const std::string& name) {
  if (move.ShownName == &name) return;
  move.ShownName = &name;
  const Skin* skin = GetAbove<Skin>();
  const Picture found = skin ? skin->Find(name) : Picture();
  if (found) move.Look->MainTexture = found;
}
