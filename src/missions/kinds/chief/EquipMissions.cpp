// Missions about upgrading and evolving the chief's equipment.

#include "data/LocalDataManager.h"
#include "data/rows/EquipRows.h"
#include "data/rows/ProductData.h"
#include "missions/kinds/chief/MissionHeroBase.h"
#include "model/avatars/EquipInst.h"
#include "model/tribe/TribeInfo.h"
#include "ui/avatars/heroes/UIHeroEquipBase.h"
#include "ui/avatars/heroes/UIHeroEquipItem.h"

class MissionEquipBase : public MissionHeroBase {
 protected:
  void Created() override {
    MissionHeroBase::Created();
    Listen(UIHeroEquipBase::OnUIHeroEquipBaseOpened, [this](UIHeroEquipBase& pane) { OnPaneChanged(pane); });
    Listen(UIHeroEquipBase::OnUIHeroEquipBaseChanged, [this](UIHeroEquipBase& pane) { OnPaneChanged(pane); });
  }

  // Whether the piece can be improved now and the tribe can pay for that.
  virtual bool IsReady(const EquipInst& piece) const = 0;
  virtual void PointAtPiece(const UIHeroEquipItem& item, const UIHeroEquipItem& details) = 0;

  std::vector<EquipInst*> Pieces() const { return Chief() ? Chief()->EquipInstList() : std::vector<EquipInst*>(); }

  bool CanImprove(const AvatarInst&) const override {
    return std::ranges::any_of(Pieces(), [this](EquipInst* each) { return IsTarget(each->ProtoID) && IsReady(*each); });
  }

  void PointInPane(SceneObject& content) override {
    const UIHeroEquipBase* pane = content.Get<UIHeroEquipBase>();
    if (!pane || !pane->CurEquipInfo) return;
    const UIHeroEquipItem* item = pane->MyItemList().Find([this](const UIHeroEquipItem& each) {
      return TargetID() == 0 ? IsReady(*each.MyInst) : each.MyInst->ProtoID == TargetID();
    });
    if (item) PointAtPiece(*item, *pane->CurEquipInfo);
  }
};

// Goal: upgrade a piece of equipment until its grade reaches the mission's TotalCount. A daily mission counts the
// upgrades instead.
class MissionEquipStrength : public MissionEquipBase {
  void Created() override {
    MissionEquipBase::Created();
    Listen(EquipInfo::OnEquipInstUpgrade, [this](EquipInst& piece) {
      if (!IsTarget(piece.ProtoID)) return;
      if (MyType() == MissionType::Daily) DoMissionAction(1);
      CheckMissionCanAction();
    });
    Listen(AvatarInfo::OnAvatarInstUpgrade, [this](AvatarInst& avatar) {
      if (&avatar == Chief()) CheckUnlessCanAction();
    });
    Listen(TribeInfo::OnTribeMoneyChange, [this](int tribe_inst_id, int nums, bool is_add) {
      if (tribe_inst_id == MyTribe->ID && nums > 0 && is_add != CanAction) CheckMissionCanAction();
    });
  }

  void Create(MissionInst& inst) override {
    // If the mission accepts any piece of equipment, it shows the icon of the equipment with this ID.
    constexpr int UsualIcon = 94001;
    MissionEquipBase::Create(inst);
    UpdateIconByEquip(TargetID() > 0 ? TargetID() : UsualIcon);
  }

  int Reached() const override {
    int highest = 0;
    if (MyType() == MissionType::Daily) return highest;
    for (const EquipInst* piece : Pieces()) {
      if (IsTarget(piece->ProtoID)) highest = std::max(highest, piece->Grade);
    }
    return highest;
  }

  std::string_view TabWord() const override { return "EquipUpgrade"; }
  bool IsReady(const EquipInst& piece) const override { return piece.CanUpgrade(PayWith::Goods); }
  void PointAtPiece(const UIHeroEquipItem& item, const UIHeroEquipItem& details) override {
    PointAtItem(item.IsSelected, item.UIBtnIcon ? item.UIBtnIcon : item.UIBtnBG, details.UIBtnUpgrade);
  }
};

// Goal: evolve equipment. How the progress is counted depends on the type of the mission:
//   Main    the sum of the EvoGrades of all pieces
//   Daily   each evolution adds 1
//   others  each evolution adds the new EvoGrade of the piece
class MissionEquipMake : public MissionEquipBase {
  void Created() override {
    MissionEquipBase::Created();
    Listen(EquipInfo::OnEquipInstEvolution, &MissionEquipMake::OnEquipInstEvolution);
    Listen(EquipInfo::OnEquipInstUpgrade, [this](EquipInst& piece) {
      if (IsTarget(piece.ProtoID)) CheckUnlessCanAction();
    });
    Listen(TribeInfo::OnTribeProductsAdd, [this](TribeInst& tribe, int product_id, int nums) {
      const ProductData* product = DataBank().GetProductData(product_id);
      if (&tribe == MyTribe && nums > 0 && product && product->Type == ProductType::DNA) CheckUnlessCanAction();
    });
  }

  void Create(MissionInst& inst) override {
    // If the mission accepts any piece of equipment, it shows the icon of the equipment with this ID.
    constexpr int UsualIcon = 94012;
    MissionEquipBase::Create(inst);
    UpdateIconByEquip(TargetID() > 0 ? TargetID() : UsualIcon);
  }

  int Reached() const override {
    int sum = 0;
    for (const EquipInst* piece : Pieces()) {
      const int evo_grade = EvoGradeOf(*piece);
      const bool has_reached_goal = piece->ProtoID == TargetID() && evo_grade >= MyInst->TotalCount();
      if (MyType() == MissionType::Main || has_reached_goal) sum += evo_grade;
    }
    return sum;
  }

  std::string_view TabWord() const override { return "EquipEvo"; }
  bool WaitsForScreen() const override { return false; }
  bool IsReady(const EquipInst& piece) const override { return piece.CanEvolution(PayWith::Goods); }
  void PointAtPiece(const UIHeroEquipItem& item, const UIHeroEquipItem& details) override {
    constexpr Vec3 Aside{-50, 0, 0};
    PointAtItem(item.IsSelected, item.UIBtnBG, details.UIBtnEvolution, Aside, Aside);
  }

  static int EvoGradeOf(const EquipInst& piece) { return piece.MyData() ? std::max(piece.MyData()->EvoGrade, 0) : 0; }

  void OnEquipInstEvolution(EquipInst& piece) {
    if (piece.TribeInstID != MyInst->TribeInstID) return;
    if (MyType() != MissionType::Main && IsTarget(piece.ProtoID)) {
      DoMissionAction(MyType() == MissionType::Daily ? 1 : EvoGradeOf(piece));
    }
    CheckMissionCanAction();
  }
};

COMPONENT(MissionEquipStrength)
COMPONENT(MissionEquipMake)
