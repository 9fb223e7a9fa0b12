/*
 * Looks up an attribute of a row by its AttribType. The primary attributes go through one
 * template, since the two structs that hold them share no base with these fields. A type that a
 * lookup does not cover gives 0, just like an attribute whose value is 0.
 */
#include "data/rows/ObjectData.h"

namespace {

template <class Row>
float PrimaryAttrib(const Row& row, AttribType atype) {
  switch (atype) {
    case AttribType::Physx:
      return row.Physx;
    case AttribType::Stength:
      return row.Stength;
    case AttribType::Intel:
      return row.Intel;
    case AttribType::Agile:
      return row.Agile;
    default:
      return 0;
  }
}

}  // namespace

float ObjectDataWith1stAttribs::GetAttribValueByType(AttribType atype) const { return PrimaryAttrib(*this, atype); }
// Needs its own name: a member called GetAttribValueByType would hide the one inherited from
// SecondaryAttribs.
float ObjectDataWithAllAttribs::Get1stAttribValueByType(AttribType atype) const { return PrimaryAttrib(*this, atype); }

float SecondaryAttribs::GetAttribValueByType(AttribType atype) const {
  switch (atype) {
    case AttribType::HP:
      return HP;
    case AttribType::HPRecover:
      return HPRecover;
    case AttribType::MP:
      return MP;
    case AttribType::MPRecover:
      return MPRecover;
    case AttribType::Food:
      return Food;
    case AttribType::FoodRecover:
      return FoodRecover;
    case AttribType::AttPhysx:
      return AttPhysx;
    case AttribType::AttMagic:
      return AttMagic;
    case AttribType::DefPhysx:
      return DefPhysx;
    case AttribType::DefMagic:
      return DefMagic;
    case AttribType::AttSpeed:
      return AttSpeed;
    case AttribType::MoveSpeed:
      return MoveSpeed;
    case AttribType::Cost:
      return Cost;
    case AttribType::DeDef:
      return DeDef;
    // Primary attributes such as Physx end here too, so a row with all attributes needs both
    // lookups.
    default:
      return 0;
  }
}
