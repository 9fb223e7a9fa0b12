#pragma once

#include <span>
#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// A short message to the player that fades after some seconds. Several can be visible at a time.
class WarningDlg : public Component {
 public:
  float DestoryTime = 5;  // seconds of real time until the message fades
  Vec3 StartPos;

  void Create(const std::string& text);
  void Create(const std::string& text, const Vec3& start_pos);
  void Join(std::vector<Ref<WarningDlg>>& shown);  // adds itself to the warnings on the screen and arranges them

  std::string Text() const;
  void SetColor(const Color& color);

 private:
  static constexpr float Gap = 8;  // between two warnings in the same row, in UI units

  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  static void Arrange(const std::vector<Ref<WarningDlg>>& shown);
  static float PlaceSideBySide(std::span<const Ref<WarningDlg>> warnings, const Vec3& middle);
  void MoveTo(const Vec3& offset);  // relative to StartPos
  float Width() const;

  float m_extra_height = 0;  // height of all lines after the first, in UI units

  Vec3 OffsetPos{0, 50, 0};  // distance from one row of warnings to the next
  Ref<Widget> SpriteBg;
  Ref<Label> LableWarningText;
  Ref<TweenAlpha> TweenAlphaFadeOut;
  Ref<TweenPosition> TweenPositionUp;
  FIELDS(WarningDlg, DestoryTime, StartPos, OffsetPos, SpriteBg, LableWarningText, TweenAlphaFadeOut, TweenPositionUp)
};
