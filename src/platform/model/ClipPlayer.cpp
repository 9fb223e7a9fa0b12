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

ClipPlayer::Playing ClipPlayer::Play(std::string_view name, bool loop) {
  const Clip clip = Find(name);
  if (!clip) return nullptr;
  TakeOwnPose();
  m_lacks_parts = true;
  const Playing run = std::make_shared<ClipRun>(ClipRun{clip, loop});
  const Playing before = std::exchange(m_run, run);
  Advance();
  End(before);
  if (!run->IsOver) OnStart(run);
  return run;
}

bool ClipPlayer::IsPlaying(std::string_view name) const {
  return m_run && !m_run->IsOver && (name.empty() || m_run->What->Name == name);
}

void ClipPlayer::End(const Playing& run) {
  if (!run || run->IsOver) return;
  run->IsOver = true;
  OnEnd(run);
}

void ClipPlayer::Step(float seconds) {
  const Playing run = m_run;
  if (!run || run->IsOver) return;
  const float length = run->What->Length;
  const float time = run->Time + seconds * std::max(run->Speed, 0.0f);
  const float rounds = std::min(std::floor(time / length), 1000.0f);
  run->Time = rounds < 1 ? time : run->Loop ? std::fmod(time, length) : length;
  Advance();
  if (rounds >= 1) {
    if (!RaiseMoments(run, std::numeric_limits<float>::max())) return;
    run->Rounds += run->Loop ? static_cast<int>(rounds) : 1;
    OnComplete(run, run->Rounds);
    if (run != m_run || run->IsOver) return;
    if (!run->Loop) return End(run);
    run->NextMoment = 0;
  }
  RaiseMoments(run, run->Time);
}

bool ClipPlayer::RaiseMoments(const Playing& run, float to) {
  const std::vector<ClipData::Event>& moments = run->What->Events;
  while (run->NextMoment < moments.size() && moments[run->NextMoment].Time <= to) {
    const std::string& name = moments[run->NextMoment++].Name;
    OnMoment(run, name);
    Binding{name}(Object(), {.Sender = &Object(), .Text = name});
    if (run != m_run || run->IsOver) return false;
  }
  return true;
}

void ClipPlayer::TakeOwnPose() {
  for (const Move& each : m_moves) {
    if (!each.Part) continue;
    each.Part->Position = each.Position;
    each.Part->Scale = each.Scale;
    each.Part->Rotation = each.Rotation;
    if (each.Look && each.Shown) each.Look->MainTexture = each.Image;
  }
  m_moves.clear();
  m_lacks_parts = m_lacks_pose = false;
}

void ClipPlayer::Advance() {
  m_lacks_pose = true;
  if (!PosesOnlyWhenSeen) Pose();
}

void ClipPlayer::AddToStage(Stage& stage) {
  if (m_lacks_pose && stage.IsNearScreen()) Pose();
}

void ClipPlayer::FindParts() {
  for (const ClipData::Part& how : m_run->What->Parts) {
    SceneObject* part = Object().FindBelow(how.Name);
    if (!part) continue;
    Renderer* look = part->Get<Renderer>();
    m_moves.push_back(
        {&how, part, part->Position, part->Scale, part->Rotation, look, look ? look->MainTexture : Picture()});
  }
}

void ClipPlayer::Pose() {
  if (!std::exchange(m_lacks_pose, false)) return;
  if (std::exchange(m_lacks_parts, false)) FindParts();
  const float time = m_run->Time, loop = m_run->Loop ? m_run->What->Length : 0;
  for (Move& move : m_moves) {
    const ClipData::Part& how = *move.How;
    if (!move.Part) continue;
    SceneObject& part = *move.Part;
    if (!how.Position.Keys.empty()) {
      const Vec2 by = how.Position.At(time, loop);
      part.Position = move.Position + Vec3{by.x, by.y, 0};
    }
    if (!how.Rotation.Keys.empty()) part.Rotation = move.Rotation + how.Rotation.At(time, loop);
    if (!how.Scale.Keys.empty()) {
      const Vec2 by = how.Scale.At(time, loop);
      part.Scale = {move.Scale.x * by.x, move.Scale.y * by.y, move.Scale.z};
    }
    if (!how.Picture.Keys.empty() && move.Look) ShowPicture(move, how.Picture.KeyBefore(time, loop).What);
  }
}

void ClipPlayer::ShowPicture(Move& move, const std::string& name) {
  if (move.Shown == &name) return;
  move.Shown = &name;
  const Skin* skin = GetAbove<Skin>();
  const Picture found = skin ? skin->Find(name) : Picture();
  if (found) move.Look->MainTexture = found;
}
