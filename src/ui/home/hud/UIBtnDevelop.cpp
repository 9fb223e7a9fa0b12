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

namespace {

constexpr std::string_view Comma = "，", FullStop = "。";  // Chinese punctuation

// Returns only the text of a tip such as "text;100500", where 100500 is the row ID of a warrior.
std::string TextOf(const std::string& tip) { return tip.substr(0, tip.find(';')); }

}  // namespace

// --- the button ---

// Sets up the button that switches the automatic improvement of warriors on and off. The texts beside it have no room
// while the board with chat, mail and friends is open.
void UIBtnDevelop::Created() {
  ShowFigure();
  m_is_developing = AccountInfo::Option().AutoDevelop();
  Listen(UITribeInfo::OnTribeInfoChange, [this](bool is_hud_shown) {
    m_is_hud_shown = is_hud_shown;
    InformManager();  // tells DevelopManager whether it can show speech bubbles now
  });
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this](UISNSBoard&, bool closed) {
    m_has_room = closed;
    ShowState();
    InformManager();
  });
}

void UIBtnDevelop::ShowFigure() {
  m_figure = PrefabNpc03.Create(ObjBtnBG.Get());
  if (!m_figure) return;
  m_figure->Scale = {0.6f, 0.6f, 0.6f};
  m_figure->Position = {0, -52, 0};
}

void UIBtnDevelop::Start() {
  ShowState();
  InformManager();
}

void UIBtnDevelop::Destroyed() {
  if (!DevelopManager::Instance) return;
  DevelopManager::Instance->SetStatus(nullptr, m_is_hud_shown, /*is_developing=*/false);
}

void UIBtnDevelop::OnClickIcon() {
  m_is_developing = !m_is_developing;
  AccountInfo::Option().SetAutoDevelop(m_is_developing);
  ShowState();
  InformManager();
}

// While the automatic improvement of warriors is switched on, the small figure on the button walks, and the text "in
// training..." is typed beside it.
void UIBtnDevelop::ShowState() {
  ClipPlayer* animation = m_figure ? m_figure->GetBelow<ClipPlayer>() : nullptr;
  if (animation) animation->Play(m_is_developing ? "Walk" : "Idle");
  SetText(LabelState, m_is_developing ? "正在训练..." : "");
  SetShown(LabelState, m_is_developing && m_has_room);
  if (Typewriter* typing = LabelState ? LabelState->Get<Typewriter>() : nullptr) typing->Restart();
}

// Tells DevelopManager whether to improve warriors automatically, and whether it can show speech bubbles now.
void UIBtnDevelop::InformManager() {
  if (!DevelopManager::Instance) return;
  DevelopManager::Instance->SetStatus(this, m_is_hud_shown && m_has_room, m_is_developing);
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

// Opens the bubble with the text and a portrait of the warrior who says it.
void UIDevelopTipText::Create(bool can_develop, int avatar_id, const std::string& text) {
  m_can_develop = can_develop;
  if (can_develop) {
    const std::vector<std::string_view> fields = Split(text, ';');
    if (fields.size() >= 2) avatar_id = ParseInt(fields[1]).value_or(0);
  }
  const AvatarData* speaker = DataBank().AvatarDB.Find(avatar_id);
  SetShown(UiSpriteIcon, speaker != nullptr);
  if (speaker) SetSprite(UiSpriteIcon, speaker->Icon);
  ShowText(can_develop ? TextOf(text) : text);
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

// The bubble has its full size now. Shows the next tip, or the remark given to Create, for some seconds.
void UIDevelopTipText::OnTweenInitFinish() {
  if (m_can_develop) {
    std::string tip;
    if (DevelopManager::Instance) tip = DevelopManager::Instance->ShowDevelopTips(/*keep_in_list=*/false);
    const bool are_all_tips_shown = tip.empty();
    if (are_all_tips_shown) return Object().Destroy();
    ShowText(TextOf(tip));
  }
  SetShown(UILabelText, true);
  const AutoDevelopData* settings = DataBank().GetAutoDevelopData();
  After(settings ? settings->TipsShowTime : 0, &UIDevelopTipText::OnTweenTextFinish);
}

// If the next tip is about the same improvement as the last one, shows it in this bubble. Otherwise closes the bubble.
void UIDevelopTipText::OnTweenTextFinish() {
  // TryGetNextNewDevelopTips returns true if no tip is left, or if the next tip is about a new improvement.
  const bool is_next_about_same_improvement =
      m_can_develop && DevelopManager::Instance && !DevelopManager::Instance->TryGetNextNewDevelopTips();
  if (!is_next_about_same_improvement) return Object().Destroy();
  const std::string next_tip = DevelopManager::Instance->ShowDevelopTips(/*keep_in_list=*/true);
  ShowText(TextOf(next_tip));
  Open();
}

// --- the log ---

// Shows which warriors were improved automatically, with one paragraph for each improvement.
void UIBuildingDevelop::Start() {
  UIBuilding::Start();
  ShowMask();
  std::vector<Paragraph> paragraphs;
  if (DevelopManager::Instance) paragraphs = Paragraphs(DevelopManager::Instance->TipListShowed());
  SetShown(LabelInfo, paragraphs.empty());  // says that the log is empty
  if (!UIGridRoot) return;
  for (const Paragraph& each : paragraphs) AddEntry(each);
  UIGridRoot->Reposition();
}

// Adds a paragraph with a portrait of the warrior. The text up to the first comma is green.
void UIBuildingDevelop::AddEntry(const Paragraph& paragraph) {
  const SceneObject* entry = PrefabDevelopItem.Create(&UIGridRoot->Object());
  if (!entry) return;
  const std::size_t end_of_green_part = std::min(paragraph.Text.find(Comma), paragraph.Text.size());
  SetText(entry->GetBelow<Label>(), "[4c8a40]{0}[-]{1}", paragraph.Text.substr(0, end_of_green_part),
          paragraph.Text.substr(end_of_green_part));
  const SceneObject* portrait = entry->FindBelow("UISpriteIcon");
  const AvatarData* warrior = DataBank().AvatarDB.Find(ParseInt(paragraph.WarriorID).value_or(0));
  if (portrait && warrior) portrait->Get<Sprite>()->SetSprite(warrior->Icon);
}

// Makes one paragraph of all tips about the same improvement. The first of them looks like "text;100500;NEW", where
// 100500 is the row ID of the improved warrior.
std::vector<UIBuildingDevelop::Paragraph> UIBuildingDevelop::Paragraphs(const std::vector<std::string>& tips) {
  std::vector<Paragraph> paragraphs;
  for (const std::string& tip : tips) {
    const std::vector<std::string_view> fields = Split(tip, ';');
    const std::string text(fields[0]);
    const bool begins_paragraph = fields.size() >= 3;
    if (begins_paragraph) {
      paragraphs.push_back({.WarriorID = std::string(fields[1]), .Text = text});
    } else if (!paragraphs.empty()) {
      paragraphs.back().Text.append(Comma).append(text);
    }
  }
  for (Paragraph& each : paragraphs) each.Text += FullStop;
  return paragraphs;
}
