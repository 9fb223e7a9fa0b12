#pragma once

#include <string>
#include <vector>

#include "platform/ui/Ui.h"

// A line of text that stands for a while and fades; a long one takes more lines, and as much more time. It moves up
// when a newer one comes, or aside where a panel has its buttons above it. A fast fight leaves as much time to read it.
class WarningDlg : public Component {
 public:
  float DestoryTime = 5;  // seconds before it fades
  Vec3 StartPos;

  void Create(const std::string& text);
  void Create(const std::string& text, const Vec3& start_pos);
  void Join(std::vector<Ref<WarningDlg>>& shown);  // the older ones make room; a repeated one gives its place

  std::string Text() const;
  void SetColor(const Color& color);

 private:
  void Created() override;
  void Start() override;
  void Step(float seconds) override;
  static void Arrange(const std::vector<Ref<WarningDlg>>& shown);
  void MoveTo(const Vec3& offset);  // from where the newest begins
  float Width() const;

  float m_further_lines = 0;  // their height

  Vec3 OffsetPos{0, 50, 0};  // of each line
  Ref<Widget> SpriteBg;
  Ref<Label> LableWarningText;
  Ref<TweenAlpha> TweenAlphaFadeOut;
  Ref<TweenPosition> TweenPositionUp;
  FIELDS(WarningDlg, DestoryTime, StartPos, OffsetPos, SpriteBg, LableWarningText, TweenAlphaFadeOut, TweenPositionUp)
};
