#include "ui/home/hud/UIBtnDevelop.h"

#include "app/panels/UIManager.h"
#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "model/account/AccountInfo.h"
#include "platform/model/ClipPlayer.h"
#include "ui/home/DevelopManager.h"
#include "ui/home/hud/UITribeInfo.h"
#include "ui/social/UISNSBoard.h"

COMPONENT(UIBtnDevelop)
COMPONENT(UIDevelopTipText)
COMPONENT(UIBuildingDevelop)

// --- the button ---

// Creates the small figure on the button. Speech bubbles and the text beside the figure are hidden while the board with
// chat, mail and friends needs their place.
void UIBtnDevelop::Created() {
  m_figure = PrefabNpc03.Create(ObjBtnBG.Get());
  if (m_figure) {
    m_figure->Scale = {0.6f, 0.6f, 0.6f};
    m_figure->Position = {0, -52, 0};
  }
  m_is_developing = AccountInfo::Option().AutoDevelop();
  Listen(UITribeInfo::OnTribeInfoChange, [this](bool show) {
    m_is_display_shown = show;
    UpdateManager();
  });
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this](UISNSBoard&, bool closed) {
    m_has_room = closed;
    ShowState();
    UpdateManager();
  });
}

void UIBtnDevelop::Start() {
  ShowState();
  UpdateManager();
}

void UIBtnDevelop::Destroyed() {
  if (!DevelopManager::Instance) return;
  DevelopManager::Instance->SetStatus(nullptr, m_is_display_shown, /*is_developing=*/false);
}

void UIBtnDevelop::OnClickIcon() {
  m_is_developing = !m_is_developing;
  AccountInfo::Option().SetAutoDevelop(m_is_developing);
  ShowState();
  UpdateManager();
}

// Lets the figure walk, and types "in training..." beside it, while the improvement is on.
void UIBtnDevelop::ShowState() {
  ClipPlayer* animation = m_figure ? m_figure->GetBelow<ClipPlayer>() : nullptr;
  if (animation) animation->Play(m_is_developing ? "Walk" : "Idle");
  SetText(LabelState, m_is_developing ? "正在训练..." : "");
  SetShown(LabelState, m_is_developing && m_has_room);
  if (Typewriter* typing = LabelState ? LabelState->Get<Typewriter>() : nullptr) typing->Restart();
}

void UIBtnDevelop::UpdateManager() {
  if (!DevelopManager::Instance) return;
  DevelopManager::Instance->SetStatus(this, m_is_display_shown && m_has_room, m_is_developing);
}

void UIBtnDevelop::OnClickLogInfo() { UIManager::Show<UIBuildingDevelop>(); }

void UIBtnDevelop::SetIconStatus(bool show) {
  SetShown(UISpriteBG, show);
  SetShown(UISpriteLog, show);
}

SceneObject* UIBtnDevelop::ShowTip(bool can_develop, int avatar_id, const std::string& texts) {
  UIDevelopTipText* bubble = PrefabDevelopTip.Create(&Object());
  if (!bubble) return nullptr;
  bubble->Create(can_develop, avatar_id, texts);
  return &bubble->Object();
}

// --- the speech bubble ---

// Opens the bubble with a portrait of the speaker. With can_develop, the text is a tip such as "text;1203;NEW", whose
// second field is the row ID of the speaker. Otherwise it is a plain remark by the avatar with the row ID avatar_id.
void UIDevelopTipText::Create(bool can_develop, int avatar_id, const std::string& text) {
  m_can_develop = can_develop;
  const std::vector<std::string_view> fields = Split(text, ';');
  if (can_develop && fields.size() >= 2) avatar_id = ParseInt(fields[1]).value_or(0);
  const AvatarData* speaker = DataBank().AvatarDB.Find(avatar_id);
  SetShown(UiSpriteIcon, speaker != nullptr);
  if (speaker) SetSprite(UiSpriteIcon, speaker->Icon);
  ShowText(can_develop && !fields.empty() ? fields[0] : text);
  Open();
}

void UIDevelopTipText::Destroyed() {
  if (DevelopManager::Instance) DevelopManager::Instance->TryCancelDevelop();
}

// Makes the background of the bubble wide enough for the text and the portrait.
void UIDevelopTipText::ShowText(std::string_view text) {
  constexpr float Rim = 100;
  SetText(UILabelText, text);
  if (UILabelText && UiSpriteBG) UiSpriteBG->SetWidth(static_cast<float>(UILabelText->Width()) + Rim);
}

// Lets the bubble grow. The text appears when the bubble has its full size.
void UIDevelopTipText::Open() {
  SetShown(UILabelText, false);
  if (TweenScaleBG) TweenScaleBG->Restart();
  After(TweenScaleBG ? TweenScaleBG->Duration : 0, &UIDevelopTipText::OnTweenInitFinish);
}

// Called when the bubble has grown to its full size. Shows the next waiting tip, or the remark, for some seconds.
void UIDevelopTipText::OnTweenInitFinish() {
  if (m_can_develop) {
    const std::string tip =
        DevelopManager::Instance ? DevelopManager::Instance->ShowDevelopTips(/*read_only=*/false) : "";
    if (tip.empty()) return Object().Destroy();
    ShowText(tip.substr(0, tip.find(';')));
  }
  SetShown(UILabelText, true);
  const AutoDevelopData* settings = DataBank().GetAutoDevelopData();
  After(settings ? settings->TipsShowTime : 0, &UIDevelopTipText::OnTweenTextFinish);
}

// Called when the text has been shown for some seconds. Continues with the next tip about the same improvement of a
// warrior, or closes the bubble.
void UIDevelopTipText::OnTweenTextFinish() {
  const bool has_more_tips =
      m_can_develop && DevelopManager::Instance && !DevelopManager::Instance->TryGetNextNewDevelopTips();
  if (!has_more_tips) return Object().Destroy();
  const std::string next = DevelopManager::Instance->ShowDevelopTips(/*read_only=*/true);
  ShowText(next.substr(0, next.find(';')));  // gives the bubble its size; OnTweenInitFinish then takes the tip
  Open();
}

// --- the log ---

// Lists the paragraphs of the log, each with a portrait of the warrior.
void UIBuildingDevelop::Start() {
  UIBuilding::Start();
  ShowMask();
  const std::vector<Paragraph> paragraphs =
      Paragraphs(DevelopManager::Instance ? DevelopManager::Instance->TipListShowed() : std::vector<std::string>());
  SetShown(LabelInfo, paragraphs.empty());
  if (!UIGridRoot) return;
  for (const Paragraph& each : paragraphs) {
    const SceneObject* entry = PrefabDevelopItem.Create(&UIGridRoot->Object());
    if (!entry) continue;
    // The first tip of the paragraph, which ends at the first comma, is green.
    const std::size_t headline_end = std::min(each.Text.find("，"), each.Text.size());
    SetText(entry->GetBelow<Label>(), "[4c8a40]{0}[-]{1}", each.Text.substr(0, headline_end),
            each.Text.substr(headline_end));
    const SceneObject* portrait = entry->FindBelow("UISpriteIcon");
    const AvatarData* warrior = DataBank().AvatarDB.Find(ParseInt(each.WarriorID).value_or(0));
    if (portrait && warrior) portrait->Get<Sprite>()->SetSprite(warrior->Icon);
  }
  UIGridRoot->Reposition();
}

// Joins the tips of each step into one paragraph. The fields of a tip are separated by semicolons, and only the first
// tip of a step has a third field.
std::vector<UIBuildingDevelop::Paragraph> UIBuildingDevelop::Paragraphs(const std::vector<std::string>& tips) {
  std::vector<Paragraph> paragraphs;
  for (const std::string& tip : tips) {
    const std::vector<std::string_view> fields = Split(tip, ';');
    const bool begins_step = fields.size() >= 3;
    if (begins_step) {
      paragraphs.emplace_back(std::string(fields[1]), std::string(fields[0]));
    } else if (!paragraphs.empty()) {
      paragraphs.back().Text += "，" + std::string(fields[0]);
    }
  }
  for (Paragraph& each : paragraphs) each.Text += "。";
  return paragraphs;
}
