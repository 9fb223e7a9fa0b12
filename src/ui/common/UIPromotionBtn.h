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

// Base of the buttons that can have a badge, which tells that there is something to do.
class UIPromotionBtn : public Component {
 public:
  Event<UIPromotionBtn&, SceneObject* /*content*/> OnUIPromotionBtnClick;
  Event<UIPromotionBtn&> OnUIPromotionBtnUpdateNums;  // the count has changed

  // Makes the button an entry of a menu. A click opens the panel that the row names, as a child of content_root.
  void Create(const PromotionData* row, SceneObject* content_root);
  // Sets the tribe to which the button belongs. By default, this is the player's own tribe.
  virtual void Initial(TribeInst* tribe);
  virtual void StandFor(AvatarInst&) {}  // for menus with one button for each boss: sets the boss of this button
  virtual void UpdateStatus() { UpdateTotalNums(); }
  virtual void UpdateTotalNums();  // counts what the player can do now, and shows the number on the badge
  virtual void OnClickIcon();
  virtual bool IsOffered() const { return true; }  // if false, UIBtnCorner leaves the button out of its menu

  // For the tabs of a panel: shows whether the tab is selected.
  virtual void UpdateSelection(bool selected);
  // For the buttons of the panel with events (UIMissionEventBoard): darkens and shrinks the button while it is not
  // selected. Does nothing if the button's template has no dark layer (ObjBtnIconDark).
  void SetSelectBtnStatus(bool selected);
  bool IsEnable() const;  // the player's tribe has the grade that this menu entry needs

  const PromotionData* MyData() const { return m_prom_data; }
  SceneObject* MyContent() const { return m_cur_content.Get(); }
  TribeInst* MyTribe() const;
  AvatarInst* MyAvatarInst() const;  // the chief of MyTribe
  int Nums() const { return m_nums; }

  bool IsSelected = false;
  int CurIndex = 0;  // the place of the button in its menu
  Ref<Label> UILabelName;
  Ref<Sprite> UISpriteIcon;
  Ref<Button> UIBtnIcon, UIBtnBG;  // both call OnClickIcon, unless the template names another function
  Ref<UINums> UINumsIcon;

 protected:
  void Created() override;
  void Start() override;

  virtual void Subscribe() {}        // derived classes listen here to the events that change the count
  virtual int Count() { return 0; }  // returns the number for the badge

  // From now on, each of these events updates the badge, unless the event passes another tribe's record.
  template <class... Events>
  void RecountOn(Events&... events) {
    (ListenToRecount(events), ...);
  }
  // Each of these functions listens to a group of events. After such an event, the number on the badge is counted
  // again.
  void RecountOnStock();     // the tribe has got or spent goods
  void RecountOnWarriors();  // changes of goods, warriors, bosses and buildings
  void RecountOnMissions();  // changes of missions
  void RecountOnGifts();     // gifts between friends
  bool Concerns(const TribeInst& tribe) const;
  bool Concerns(const BaseInst& record) const;

  // These functions count the things that the player can do now, such as upgrades that he can pay for. With only_one,
  // they stop at the first such thing and return 1.
  int GetEquipEvolutionNums(bool only_one = true) const;
  int GetEquipUpgradeNums(bool only_one = true) const;
  int GetSkillUpgradeNums(bool only_one = true) const;
  int GetSkillEvolutionNums(bool only_one = true) const;
  int GetCanAddSkill() const;
  int GetHorseBuyNums(bool only_one = true) const;
  int GetAvatarUpgradeNums(AvatarType type, bool only_one = true) const;
  // Counts the avatars' empty item slots for which the tribe has the item. With only_one, counts at most one slot for
  // each avatar.
  int GetAvatarItemSlotValidNums(AvatarType type, bool only_one = true) const;
  int GetAvatarEvolutionNums(AvatarType type, bool only_one = true) const;
  int GetAvatarUpStarNums(AvatarType type, bool only_one = true) const;
  int GetAvatarFeedNums(AvatarType type, bool only_one = true) const;
  int GetAvatarRecuitNums(AvatarType type, bool only_one = true) const;
  // Returns a number above 0 if an avatar of this type can be recruited, upgraded or evolved, or get an item or a star.
  int GetAvatarChores(AvatarType type) const;
  // The next three functions return a number of missions or orders. With only_one, they return 1 instead of any higher
  // number.
  int GetMissionAchievedNums(MissionType type, bool only_one = true) const;
  int GetMissionCanActionNums(MissionType type, bool only_one = true) const;
  int GetOrderAvailableNums(bool only_one = true) const;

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
  void OpenMenuEntry(const PromotionData& entry);
  void OpenContent(const std::string& name, SceneObject* root);

  bool MakePixelPerfect = false;  // gives the icon its natural size
  std::string ContentPrefabName;  // the panel that a click opens; if empty, m_prom_data names the panel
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
