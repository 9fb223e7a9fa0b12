#include "app/network/WarningDlg.h"

#include "app/Common.h"
#include "app/network/CommonNetwork.h"
#include "app/scenes/SceneController.h"
#include "platform/scene/Engine.h"

COMPONENT(WarningDlg)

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

void WarningDlg::Create(const std::string& text) {
  constexpr float Margins = 40;
  Object().Position = StartPos;
  SetText(LableWarningText, text);
  if (SpriteBg && LableWarningText) SpriteBg->SetWidth(static_cast<float>(LableWarningText->Width()) + Margins);
}

void WarningDlg::Create(const std::string& text, const Vec3& start_pos) {
  StartPos = start_pos;
  Create(text);
}

void WarningDlg::Start() {
  if (!TweenAlphaFadeOut) return Object().Destroy();
  TweenAlphaFadeOut->Delay = DestoryTime;
  ListenOnce(TweenAlphaFadeOut->OnEnd, [this] { Object().Destroy(); });
  TweenAlphaFadeOut->Restart();
}

void WarningDlg::Join(std::vector<Ref<WarningDlg>>& shown) {
  std::erase(shown, nullptr);
  if (!shown.empty() && shown.back()->Text() == Text()) return std::exchange(shown.back(), this)->Object().Destroy();
  constexpr std::size_t MostShown = 5;  // one more would be cut by the screen's edge
  if (shown.size() >= MostShown) {
    shown.front()->Object().Destroy();
    shown.erase(shown.begin());
  }
  int step = static_cast<int>(shown.size());
  for (const Ref<WarningDlg>& each : shown) each->FloatUp(step--);
  shown.push_back(this);
}

void WarningDlg::FloatUp(int step) {
  if (step <= 0 || !TweenPositionUp) return;
  TweenPositionUp->From = StartPos + OffsetPos * static_cast<float>(step - 1);
  TweenPositionUp->To = TweenPositionUp->From + OffsetPos;
  TweenPositionUp->Restart();
}

std::string WarningDlg::Text() const { return LableWarningText ? LableWarningText->Text() : ""; }

void WarningDlg::SetColor(const Color& color) {
  if (LableWarningText) LableWarningText->SetColor(color);
}
