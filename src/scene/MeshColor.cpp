#include "scene/MeshColor.h"

#include <algorithm>

#include "platform/model/Renderer.h"

COMPONENT(MeshColor)

namespace {

constexpr Color NoTint{1, 1, 1, 1}, NothingAdded{0, 0, 0, 0};

}  // namespace

void MeshColor::UpdateMeshes(const std::vector<Ref<Renderer>>& meshs) {
  for (const Part& each : std::exchange(m_cur_mesh_renders, {})) {
    if (each.Picture) each.Picture->MainColor = each.OriginalColor;
  }
  InsertMeshes(meshs);
}

void MeshColor::UpdateMeshes(const SceneObject& model) {
  const std::vector<Renderer*> parts = model.AllBelow<Renderer>();
  UpdateMeshes(std::vector<Ref<Renderer>>(parts.begin(), parts.end()));
}

void MeshColor::InsertMeshes(const std::vector<Ref<Renderer>>& meshs) {
  for (const Ref<Renderer>& each : meshs) {
    if (each) m_cur_mesh_renders.push_back({each, each->MainColor});
  }
}

void MeshColor::SetExcludePoints(const std::vector<std::string>& exclude_names) {
  for (Part& part : m_cur_mesh_renders) {
    part.IsExcluded = part.Picture && std::ranges::any_of(exclude_names, [&](const std::string& name) {
                        return part.Picture->Object().Name().find(name) != std::string::npos;
                      });
  }
}

// Calls change(picture, part) for each part of the model.
template <class Change>
void MeshColor::ChangeParts(const Change& change) {
  if (!Enable) return;
  for (const Part& each : m_cur_mesh_renders) {
    if (each.Picture) change(*each.Picture, each);
  }
}

void MeshColor::SetColor(const Color& color, bool excludes) {
  ChangeParts([&](Renderer& picture, const Part& part) {
    if (excludes && part.IsExcluded) return;  // parts such as the eyes keep their colours
    picture.MainColor = {part.OriginalColor.r * color.r, part.OriginalColor.g * color.g, part.OriginalColor.b * color.b,
                         part.OriginalColor.a * color.a};
  });
}

void MeshColor::SetPlusColor(const Color& color) {
  ChangeParts([&](Renderer& picture, const Part&) { picture.PlusColor = color; });
}

void MeshColor::SetGray(bool gray) {
  ChangeParts([&](Renderer& picture, const Part&) { picture.IsGray = gray; });
}

void MeshColor::SetBlendMode(BlendMode bmode) {
  if (!Enable) return;
  m_cur_blendmode = bmode;
  if (bmode == BlendMode::Gray) SetGray(true);
}

void MeshColor::RevertShader() {
  SetPlusColor(NothingAdded);
  SetGray(false);
}

void MeshColor::ResetColor() {
  ClearAll();
  // A tint can leave out parts such as the eyes. Here, no part is left out: all get their original colours back.
  SetColor(NoTint, /*excludes=*/false);
}

void MeshColor::ClearAll() {
  if (Enable) m_blend_color_list.clear();
}

void MeshColor::ChangeColor(const Color& color, float fadein_time, float dur_time, bool excluded) {
  if (!Enable) return;
  SetEvent(ColorEvent::FadeIn);
  m_blend_color_list.push_back(
      {.TargetColor = color, .FadeInTime = fadein_time, .Duration = dur_time, .Excluded = excluded});
}

// Lets the colours pulse. Each pulse, there and back, takes `interval` seconds. Ends after `duration` seconds, or never
// if `duration` is 0.
void MeshColor::StartFlash(BlendMode bmode, const Color& start_color, const Color& tar_color, float interval,
                           float duration) {
  if (!Enable) return;
  SetEvent(ColorEvent::Flash);
  m_cur_blendmode = bmode;
  m_start_color = start_color;
  m_tar_color = tar_color;
  m_flash_interval = interval;
  m_flash_duration = duration;
  m_time_in_interval = m_flash_time = 0;
}

void MeshColor::StopFlash() {
  RevertShader();
  // A tint can leave out parts such as the eyes. Here, no part is left out: all get their original colours back.
  SetColor(NoTint, /*excludes=*/false);
  SetEvent(ColorEvent::None);
}

// Starts or ends a flash or a fade. While there is neither, the component is off, so that Step is not called.
void MeshColor::SetEvent(ColorEvent event) {
  if (IsFlashing()) SetPlusColor(NothingAdded);
  m_cur_event = event;
  SetOn(event != ColorEvent::None);
}

void MeshColor::Step(float seconds) {
  if (!Enable) return;
  if (IsFlashing()) {
    StepFlash(seconds);
  } else {
    StepBlends(seconds);
  }
}

// Shows the colour that the flash has at this moment, and ends the flash when its time is over.
void MeshColor::StepFlash(float seconds) {
  m_flash_time += seconds;
  const bool has_end = m_flash_duration > 0;
  if (has_end && m_flash_time >= m_flash_duration) return StopFlash();
  m_time_in_interval += seconds;
  if (m_time_in_interval >= m_flash_interval) m_time_in_interval = 0;
  // Rises from 0 to 1 in the first half of the interval, and falls back in the second.
  const float strength = m_time_in_interval > 0 ? 1 - std::abs(2 * m_time_in_interval / m_flash_interval - 1) : 0;
  if (m_cur_blendmode == BlendMode::Plus) {
    SetPlusColor(m_tar_color * strength);
  } else {
    const Color tint = Lerp(m_start_color, m_tar_color, strength);
    SetColor(tint, /*excludes=*/false);  // tints all parts, also the eyes
  }
}

// Fades the newest tint in, and drops tints whose time is over. Without any tint left, the original colours return.
void MeshColor::StepBlends(float seconds) {
  const bool is_last_step = m_blend_color_list.empty();  // this step restores the original colours
  if (is_last_step) SetEvent(ColorEvent::None);          // no more steps after this one
  Color color = NoTint;
  bool excludes = false;  // becomes true if at least one tint leaves out parts such as the eyes
  for (BlendColor& each : m_blend_color_list) {
    each.CurTime += seconds;
    const float strength = each.FadeInTime > 0 ? std::min(each.CurTime / each.FadeInTime, 1.0f) : 1;
    color = Lerp(NoTint, each.TargetColor, strength);  // the newest tint comes last, and its colour replaces the others
    excludes |= each.Excluded;
  }
  std::erase_if(m_blend_color_list,
                [](const BlendColor& each) { return each.Duration > 0 && each.CurTime >= each.Duration; });
  SetColor(color, excludes);
}
