#pragma once

#include <string>

#include "app/widgets/UINums.h"
#include "data/rows/ActivityRows.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/MissionRows.h"

class AvatarInst;
class BaseInst;
class EffectBase;
class TribeInst;

// Base of the buttons whose badge counts what the player can do behind them. A kind says what it hears and counts:
//
//   class UIBtnHorse : public UIPromotionBtn {
//     void Subscribe() override { RecountOn(TribeInst::OnTribeInstAddHorse); }
//     int Count() override { return GetHorseBuyNums(true); }
//   };
class UIPromotionBtn : public Component {
 public:
  Event<UIPromotionBtn&, SceneObject* /*content*/> OnUIPromotionBtnClick;
  Event<UIPromotionBtn&> OnUIPromotionBtnUpdateNums;  // the count has changed

  // As the entry of a menu: a click opens the row's panel under the root.
  void Create(const PromotionData* row, SceneObject* content_root);
  virtual void Initial(TribeInst* tribe);  // whose things it counts; unless it is told, the player's
  virtual void StandFor(AvatarInst&) {}    // a menu of bosses tells each entry its own
  virtual void UpdateStatus() { UpdateTotalNums(); }
  virtual void UpdateTotalNums();  // counts and shows
  virtual void OnClickIcon();
  virtual bool IsOffered() const { return true; }  // a menu asks the template, before it creates the entry

  virtual void UpdateSelection(bool selected);  // by its background, or else its icon
  void SetSelectBtnStatus(bool selected);       // by its dark overlay, if it has one
  bool IsEnable() const;                        // the player's tribe has the row's grade

  const PromotionData* MyData() const { return m_prom_data; }
  SceneObject* MyContent() const { return m_cur_content.Get(); }
  TribeInst* MyTribe() const;
  AvatarInst* MyAvatarInst() const;  // that tribe's chief
  int Nums() const { return m_nums; }

  bool IsSelected = false;
  int CurIndex = 0;  // its place in a menu
  Ref<Label> UILabelName;
  Ref<Sprite> UISpriteIcon;
  Ref<Button> UIBtnIcon, UIBtnBG;  // each calls OnClickIcon, unless the template binds it
  Ref<UINums> UINumsIcon;

 protected:
  void Created() override;
  void Start() override;

  virtual void Subscribe() {}
  virtual int Count() { return 0; }

  // Counts again once, at the end of the frame, after any of the events, unless its first argument is another tribe or
  // a record of one.
  template <class... Events>
  void RecountOn(Events&... events) {
    (ListenToRecount(events), ...);
  }
  void RecountOnStock();     // goods come and go
  void RecountOnWarriors();  // and all else that changes what can be done for a warrior or a boss
  void RecountOnMissions();
  void RecountOnGifts();  // between friends
  bool Concerns(const TribeInst& tribe) const;
  bool Concerns(const BaseInst& record) const;

  // What can be done now. With only_one they stop at the first.
  int GetEquipEvolutionNums(bool only_one) const;
  int GetEquipUpgradeNums(bool only_one) const;
  int GetSkillUpgradeNums(bool only_one) const;
  int GetSkillEvolutionNums(bool only_one) const;
  int GetCanAddSkill() const;
  int GetHorseBuyNums(bool only_one) const;
  int GetAvatarUpgradeNums(AvatarType type, bool only_one) const;
  int GetAvatarItemSlotValidNums(AvatarType type, bool only_one) const;  // only one for each avatar
  int GetAvatarEvolutionNums(AvatarType type, bool only_one) const;
  int GetAvatarUpStarNums(AvatarType type, bool only_one) const;
  int GetAvatarFeedNums(AvatarType type, bool only_one) const;
  int GetAvatarRecuitNums(AvatarType type, bool only_one) const;
  int GetAvatarChores(AvatarType type) const;  // the first of recruiting, grades, items, evolutions and stars
  int GetMissionAchievedNums(bool only_one, MissionType type) const;
  int GetMissionCanActionNums(bool only_one, MissionType type) const;
  int GetOrderAvailableNums(bool only_one) const;

  int m_nums = 0;

 private:
  void Arrange() override { UpdateTotalNums(); }
  template <class... Arguments>
  void ListenToRecount(Event<Arguments...>& event) {
    Listen(event, [this] { RequestArrange(); });
  }
  template <class Record, class... Arguments>
  requires std::is_base_of_v<BaseInst, Record>
  void ListenToRecount(Event<Record&, Arguments...>& event) {
    Listen(event, [this](Record& record) {
      if (Concerns(record)) RequestArrange();
    });
  }
  void OpenContent(const std::string& name, SceneObject* root);

  bool MakePixelPerfect = false;  // the icon takes its natural size
  std::string ContentPrefabName;  // opened in place of the row's panel
  Template<SceneObject> PrefabEffectHighlight;
  Ref<SceneObject> ObjBtnIconDark;

  int m_tribe_id = 0;
  const PromotionData* m_prom_data = nullptr;
  Ref<SceneObject> m_content_root, m_cur_content;
  Ref<EffectBase> m_effect_highlight;
  std::string m_org_bg_name;
  int m_last_nums = 0;

  FIELDS(UIPromotionBtn, MakePixelPerfect, ContentPrefabName)
  OPTIONAL_FIELDS(UIPromotionBtn, UILabelName, UISpriteIcon, UIBtnIcon, UIBtnBG, UINumsIcon, PrefabEffectHighlight,
                  ObjBtnIconDark)
  OPERATIONS(UIPromotionBtn, OnClickIcon)
};
