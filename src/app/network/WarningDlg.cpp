#include "app/network/WarningDlg.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneController.h"
#include "platform/draw/Screen.h"
#include "platform/scene/Engine.h"

COMPONENT(WarningDlg)

// Shows a short message to the player, which fades after some seconds.
WarningDlg* CommonNetwork::BeginWarning(const std::string& text) {
  if (!Instance || !Common::Instance) return nullptr;
  WarningDlg* warning = Instance->PrefabUIWarningDlg.Create(Common::Instance->UILayer());
  if (!warning) return nullptr;
  warning->Create(text, SceneController::Current->PlaceOfWarnings());
  warning->Join(Instance->WarningList);
  Instance->m_last_warning_frame = Engine::FrameNumber();
  return warning;
}

WarningDlg* CommonNetwork::BeginWarning(const std::string& text, const Color& color) {
  WarningDlg* warning = BeginWarning(text);
  if (warning) warning->SetColor(color);
  return warning;
}

WarningDlg* CommonNetwork::BeginWarning(const std::string& text, const Color& color, float show_time) {
  WarningDlg* warning = BeginWarning(text, color);
  if (warning) warning->DestoryTime = show_time;
  return warning;
}

void WarningDlg::Created() {
  if (TweenAlphaFadeOut) TweenAlphaFadeOut->Stop();
  if (TweenPositionUp) TweenPositionUp->Stop();
}

// Breaks a long text into lines that fit the screen. Each further line makes the message taller, and lets it stay
// longer.
void WarningDlg::Create(const std::string& text) {
  constexpr float Margins = 40;
  Object().Position = StartPos;
  if (!SpriteBg || !LableWarningText) return SetText(LableWarningText, text);
  const auto height_of_line = static_cast<float>(LableWarningText->Height());  // still empty, but as high as one line
  LableWarningText->SetText(text);
  const float widest = Screen::Units().x - 2 * (std::abs(StartPos.x) + Margins);
  if (static_cast<float>(LableWarningText->Width()) > widest) LableWarningText->SetWidth(widest);
  const auto height = static_cast<float>(LableWarningText->Height());
  m_extra_height = height - height_of_line;  // the height of all lines after the first
  DestoryTime *= height / height_of_line;    // the seconds until the message fades
  SpriteBg->SetSize(static_cast<float>(LableWarningText->Width()) + Margins,
                    static_cast<float>(SpriteBg->Height()) + m_extra_height);
}

void WarningDlg::Create(const std::string& text, const Vec3& start_pos) {
  StartPos = start_pos;
  Create(text);
}

void WarningDlg::Start() {
  if (!TweenAlphaFadeOut) return Object().Destroy();
  ListenOnce(TweenAlphaFadeOut->OnEnd, [this] { Object().Destroy(); });
}

void WarningDlg::Step(float) {
  DestoryTime -= Engine::RealFrameTime();
  if (DestoryTime <= 0 && !TweenAlphaFadeOut->IsPlaying()) TweenAlphaFadeOut->Restart();
}

// Adds this warning to those on the screen, and arranges them all.
void WarningDlg::Join(std::vector<Ref<WarningDlg>>& shown) {
  std::erase(shown, nullptr);
  if (!shown.empty() && shown.back()->Text() == Text()) {  // replaces the same warning instead of repeating it
    shown.back()->Object().Destroy();
    shown.pop_back();
  }
  constexpr std::size_t MaxShown = 5;
  if (shown.size() >= MaxShown) {
    shown.front()->Object().Destroy();
    shown.erase(shown.begin());
  }
  shown.push_back(this);
  Arrange(shown);
}

// Arranges the warnings in rows, the newest in the lowest row.
void WarningDlg::Arrange(const std::vector<Ref<WarningDlg>>& shown) {
  // If a panel with a dark mask is open, warnings lie side by side where there is room, to cover fewer of its buttons.
  // Otherwise, each warning has a row of its own.
  const bool can_share_row = Common::CurMaskUI() != nullptr;
  const float widest_row = can_share_row ? Screen::Units().x : 0;
  Vec3 middle_of_row;                             // relative to StartPos
  std::span<const Ref<WarningDlg>> rest = shown;  // the warnings that have no place yet
  while (!rest.empty()) {
    std::size_t count = 1;  // how many of the newest warnings fit into the row
    float width = rest.back()->Width();
    while (count < rest.size()) {
      const Ref<WarningDlg>& next_older = rest[rest.size() - count - 1];
      width += Gap + next_older->Width();
      if (width > widest_row) break;
      ++count;
    }
    const float extra_height = PlaceSideBySide(rest.last(count), middle_of_row);
    // OffsetPos is the distance to the next row if all texts have one line. Longer texts add extra_height.
    middle_of_row = middle_of_row + shown.front()->OffsetPos + Vec3{0, extra_height, 0};
    rest = rest.first(rest.size() - count);
  }
}

// Places the warnings side by side, around `middle`. Returns the extra height that the row needs for long texts.
float WarningDlg::PlaceSideBySide(std::span<const Ref<WarningDlg>> warnings, const Vec3& middle) {
  float width = -Gap;
  for (const Ref<WarningDlg>& each : warnings) width += Gap + each->Width();

  float left = -width / 2, extra_height = 0;
  for (const Ref<WarningDlg>& each : warnings) {
    // m_extra_height is the height of the text without its first line.
    each->MoveTo(middle + Vec3{left + each->Width() / 2, each->m_extra_height / 2, 0});
    left += each->Width() + Gap;
    extra_height = std::max(extra_height, each->m_extra_height);
  }
  return extra_height;
}

void WarningDlg::MoveTo(const Vec3& offset) {
  if (!TweenPositionUp) return;
  TweenPositionUp->From = Object().Position;
  TweenPositionUp->To = StartPos + offset;
  TweenPositionUp->Restart();
}

float WarningDlg::Width() const { return SpriteBg ? static_cast<float>(SpriteBg->Width()) : 0; }

std::string WarningDlg::Text() const { return LableWarningText ? LableWarningText->Text() : ""; }

void WarningDlg::SetColor(const Color& color) {
  if (LableWarningText) LableWarningText->SetColor(color);
}
