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

// --- the figure ---

void UIBtnDevelop::Created() {
  m_obj_spirite = PrefabNpc03.Create(ObjBtnBG.Get());
  if (m_obj_spirite) {
    m_obj_spirite->Scale = {0.6f, 0.6f, 0.6f};
    m_obj_spirite->Position = {0, -52, 0};
  }
  m_b_developing = AccountInfo::Option().AutoDevelop();
  Listen(UITribeInfo::OnTribeInfoChange, [this](bool show) {
    m_b_show = show;
    TellManager();
  });
  Listen(UISNSBoard::OnUISNSBoardOpenAndClose, [this](UISNSBoard&, bool closed) {
    m_has_room = closed;
    ShowState();
    TellManager();
  });
}

void UIBtnDevelop::Start() {
  ShowState();
  TellManager();
}

void UIBtnDevelop::Destroyed() {
  if (DevelopManager::Instance) DevelopManager::Instance->SetStatus(nullptr, m_b_show, false);
}

void UIBtnDevelop::OnClickIcon() {
  m_b_developing = !m_b_developing;
  AccountInfo::Option().SetAutoDevelop(m_b_developing);
  ShowState();
  TellManager();
}

void UIBtnDevelop::ShowState() {
  ClipPlayer* figure = m_obj_spirite ? m_obj_spirite->GetBelow<ClipPlayer>() : nullptr;
  if (figure) figure->Play(m_b_developing ? "Walk" : "Idle");
  SetText(LabelState, m_b_developing ? "正在训练..." : "");
  SetShown(LabelState, m_b_developing && m_has_room);
  if (Typewriter* typing = LabelState ? LabelState->Get<Typewriter>() : nullptr) typing->Restart();
}

void UIBtnDevelop::TellManager() {
  if (DevelopManager::Instance) DevelopManager::Instance->SetStatus(this, m_b_show && m_has_room, m_b_developing);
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

// --- its bubble ---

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

void UIDevelopTipText::ShowText(std::string_view text) {
  constexpr float Rim = 100;
  SetText(UILabelText, text);
  if (UILabelText && UiSpriteBG) UiSpriteBG->SetWidth(static_cast<float>(UILabelText->Width()) + Rim);
}

void UIDevelopTipText::Open() {
  SetShown(UILabelText, false);
  if (TweenScaleBG) TweenScaleBG->Restart();
  After(TweenScaleBG ? TweenScaleBG->Duration : 0, &UIDevelopTipText::OnTweenInitFinish);
}

void UIDevelopTipText::OnTweenInitFinish() {
  if (m_can_develop) {
    const std::string tip = DevelopManager::Instance ? DevelopManager::Instance->ShowDevelopTips(false) : "";
    if (tip.empty()) return Object().Destroy();
    ShowText(tip.substr(0, tip.find(';')));
  }
  SetShown(UILabelText, true);
  const AutoDevelopData* settings = DataBank().GetAutoDevelopData();
  After(settings ? settings->TipsShowTime : 0, &UIDevelopTipText::OnTweenTextFinish);
}

void UIDevelopTipText::OnTweenTextFinish() {
  const bool goes_on =
      m_can_develop && DevelopManager::Instance && !DevelopManager::Instance->TryGetNextNewDevelopTips();
  if (!goes_on) return Object().Destroy();
  const std::string next = DevelopManager::Instance->ShowDevelopTips(true);
  ShowText(next.substr(0, next.find(';')));
  Open();
}

// --- its log ---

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
    const std::size_t headline = std::min(each.Text.find("，"), each.Text.size());
    SetText(entry->GetBelow<Label>(), "[4c8a40]{0}[-]{1}", each.Text.substr(0, headline), each.Text.substr(headline));
    const SceneObject* face = entry->FindBelow("UISpriteIcon");
    const AvatarData* warrior = DataBank().AvatarDB.Find(ParseInt(each.WarriorID).value_or(0));
    if (face && warrior) face->Get<Sprite>()->SetSprite(warrior->Icon);
  }
  UIGridRoot->Reposition();
}

std::vector<UIBuildingDevelop::Paragraph> UIBuildingDevelop::Paragraphs(const std::vector<std::string>& tips) {
  std::vector<Paragraph> paragraphs;
  for (const std::string& tip : tips) {
    const std::vector<std::string_view> fields = Split(tip, ';');
    if (fields.size() >= 3) {
      paragraphs.emplace_back(std::string(fields[1]), std::string(fields[0]));
    } else if (!paragraphs.empty()) {
      paragraphs.back().Text += "，" + std::string(fields[0]);
    }
  }
  for (Paragraph& each : paragraphs) each.Text += "。";
  return paragraphs;
}
