#pragma once

#include <string>
#include <vector>

#include "platform/base/Enum.h"
#include "platform/scene/Component.h"

class Renderer;

// Colours the model of one object, for example with a tint or a flash. Tints are multiplied with the original colours,
// so white restores them.
class MeshColor : public Component {
 public:
  static constexpr bool HasDefaultLook = false;
  ENUM(BlendMode, None, Gray, Plus)

  bool Enable = false;  // while false, the calls for tints and flashes do nothing

  // Sets the parts that are coloured. Each part is a Renderer, which draws one picture. Parts that were set earlier
  // first get their original colours back.
  void UpdateMeshes(const std::vector<Ref<Renderer>>& meshs);
  void UpdateMeshes(const SceneObject& model);  // uses all renderers of this object and of the objects below it
  void InsertMeshes(const std::vector<Ref<Renderer>>& meshs);
  // Marks all parts whose names contain one of these words. SetColor and ChangeColor can leave out the marked parts,
  // such as the eyes.
  void SetExcludePoints(const std::vector<std::string>& exclude_names);

  // Sets a steady tint. If `excludes` is true, parts such as the eyes are not tinted (SetExcludePoints).
  void SetColor(const Color& color, bool excludes);
  void ResetColor();  // ends the tint of SetColor and all tints of ChangeColor
  void ClearAll();    // ends all tints of ChangeColor
  // Fades in a tint, which ends after dur_time seconds, or never if dur_time is 0. If `excluded` is true, the parts
  // that SetExcludePoints has marked are not tinted.
  void ChangeColor(const Color& color, float fadein_time, float dur_time, bool excluded);

  // Lets the model pulse every `interval` seconds. Stops after `duration` seconds, or never if `duration` is 0. Each
  // pulse changes the tint from start_color to tar_color and back. With BlendMode::Plus, start_color is not used: each
  // pulse adds tar_color to the model's colours, and removes it again.
  void StartFlash(BlendMode bmode, const Color& start_color, const Color& tar_color, float interval, float duration);
  void StopFlash();
  bool IsFlashing() const { return m_cur_event == ColorEvent::Flash; }

  void SetBlendMode(BlendMode bmode);
  void SetGray(bool gray);
  void RevertShader();  // undoes SetGray, and removes the colour that a flash has added

 private:
  enum class ColorEvent { None, Flash, FadeIn };
  struct Part {
    Ref<Renderer> Picture;
    Color OriginalColor;
    bool IsExcluded = false;  // whether SetExcludePoints has marked this part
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
  float m_flash_interval = 0, m_flash_duration = 0;
  float m_time_in_interval = 0;  // seconds since the present pulse began; there is one pulse in each interval
  float m_flash_time = 0;        // seconds since StartFlash

  FIELDS(MeshColor, Enable)
};
