#pragma once

#include <string>
#include <vector>

#include "platform/base/Enum.h"
#include "platform/scene/Component.h"

class Renderer;

// Colours the model of one object: a steady tint, a pulsing flash, blends that fade in and expire, grey. A tint is laid
// over the parts' own colours, so white gives them back.
class MeshColor : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  ENUM(BlendMode, None, Gray, Plus)

  bool Enable = false;  // until then nothing is coloured

  void UpdateMeshes(const std::vector<Ref<Renderer>>& meshs);
  void UpdateMeshes(const SceneObject& model);  // all parts on and below it
  void InsertMeshes(const std::vector<Ref<Renderer>>& meshs);
  // Parts whose names contain one of these are spared by the colours that ask for it.
  void SetExcludePoints(const std::vector<std::string>& exclude_names);

  void SetColor(const Color& color, bool excludes);
  void ResetColor();  // ends all blends, and the tint
  void ClearAll();    // ends all blends
  // From white; for good with a dur_time of 0. Of several, the last one is seen.
  void ChangeColor(const Color& color, float fadein_time, float dur_time, bool excluded);

  // There and back in each interval; endless with a duration of 0. Plus adds the second colour, from nothing on.
  void StartFlash(BlendMode bmode, const Color& start_color, const Color& tar_color, float interval, float duration);
  void StopFlash();
  bool IsFlashing() const { return m_cur_event == ColorEvent::Flash; }

  void SetBlendMode(BlendMode bmode);
  void SetGray(bool gray);
  void RevertShader();  // nothing is added any more, and nothing is grey

 private:
  enum class ColorEvent { None, Flash, FadeIn };
  struct Part {
    Ref<Renderer> Look;
    Color Own;
    bool IsSpared = false;
  };
  struct BlendColor {
    Color TargetColor;
    float FadeInTime = 0, Duration = 0, CurTime = 0;
    bool Excluded = false;
  };

  void Created() override { SetEvent(ColorEvent::None); }
  void Step(float seconds) override;
  void SetEvent(ColorEvent event);
  void StepFlash(float seconds);
  void StepBlends(float seconds);
  void SetPlusColor(const Color& color);
  template <class Change>
  void ChangeParts(const Change& change);

  std::vector<Part> m_cur_mesh_renders;
  std::vector<BlendColor> m_blend_color_list;
  ColorEvent m_cur_event = ColorEvent::None;
  BlendMode m_cur_blendmode;
  Color m_start_color, m_tar_color;
  float m_flash_inteval = 0, m_duration = 0;
  float m_cur_time = 0, m_cur_total_time = 0;  // in this interval, and of the whole flash

  FIELDS(MeshColor, Enable)
};
