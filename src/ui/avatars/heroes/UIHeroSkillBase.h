#pragma once

#include "platform/ui/Lists.h"
#include "ui/avatars/heroes/UIHeroContentBase.h"

class EffectBase;
class UIHomeSkillBlock;

// Lists skills that the chief has or can learn, with details of the selected one.
class UIHeroSkillBase : public UIHeroContentBase {
 public:
  static inline Event<UIHeroSkillBase&> OnUIHeroSkillBaseOpened;
  static inline Event<UIHeroSkillBase&, UIHomeSkillBlock&> OnUIHeroSkillBaseChanged;

  void Create(AvatarInst& avatar_inst);  // Start calls this for the player's chief

  bool HasStages() const { return static_cast<bool>(PrefabUIProtoItem); }
  const RowList<UIHomeSkillBlock>& MyItemList() const { return m_item_list; }

  Ref<UIHomeSkillBlock> CurInfo;

 private:
  void Start() override;
  void UpdateItemList();
  void CreateSkillItem(int skill_id);
  void OnItemClick(UIHomeSkillBlock& item);
  void UpdateProtoList(int skill_id);
  void DoClickProtoIcon(UIHomeSkillBlock& item);
  void OnAvatarInstEvoSkill(AvatarInst& avatar, int old_id, int next_id);

  Template<UIHomeSkillBlock> PrefabUISkillItem, PrefabUIProtoItem;
  Ref<Grid> ItemRoot;
  Ref<SceneObject> ProtoRoot;
  Ref<Centering> UICenterOnChildProtos;
  Vec3 ProtoDeltaPos{184, 0, 0};  // from the icon of one evolution stage of a skill to the next
  Template<EffectBase> PrefabEffectHighlight;

  RowList<UIHomeSkillBlock> m_item_list, m_proto_item_list;
  Ref<EffectBase> m_effect_highlight;

  FIELDS(UIHeroSkillBase, ProtoDeltaPos)
  OPTIONAL_FIELDS(UIHeroSkillBase, PrefabUISkillItem, PrefabUIProtoItem, ItemRoot, ProtoRoot, UICenterOnChildProtos,
                  CurInfo, PrefabEffectHighlight)
};
