/*
 * Gives tests of avatars a warrior with a table row of his own, and helpers that fill the tables
 * he depends on. The constructor prepares the row and the tribe's limit before it adds the avatar,
 * and derived fixtures then adjust both through `row` and `avatar`.
 */
#pragma once

#include "data/rows/AvatarRows.h"
#include "data/rows/TribeRows.h"
#include "model/avatars/AvatarInst.h"
#include "tests/model/ModelTest.h"

// Tests with one warrior. The fighting values in his table row are 0 until a test sets them.
class AvatarTest : public ModelTest {
 protected:
  static constexpr int Kind = 301;

  AvatarTest() {
    row = AddRow(DataBank().AvatarDB, Kind);
    row->Type = AvatarType::Warrior;
    // The helpers below write under key 1, so these ids connect their rows with the warrior.
    row->GradeExpID = row->GradeGrowthID = row->EvolutionID = 1;
    SetMaxGrade(10);
    avatar = Add<AvatarInst>(1, Kind);
    avatar->Type = AvatarType::Warrior;
  }

  // The limit is stored for the tribe's present grade, so it has to be set again if that grade
  // changes.
  void SetMaxGrade(int grade) { DataBank().TribeGradeExpDB.FindOrAdd(tribe->Grade).MaxWarriorGrade = grade; }

  // Sets how much experience the grades need, from grade 2 on.
  void SetNeedExp(const std::vector<int>& need_exp) {
    auto& steps = DataBank().RoleGradeExpDB.FindOrAdd(1);
    steps.clear();
    for (const int need : need_exp) {
      RoleGradeExpData& step = steps.emplace_back();
      // The first entry leads to grade 2, the second to grade 3.
      step.NextGrade = static_cast<int>(steps.size()) + 1;
      step.NeedExp = need;
    }
  }

  RoleEvolutionData& AddEvolution(int level) {
    RoleEvolutionData& evolution = DataBank().RoleEvolutionDB.FindOrAdd(1).emplace_back();
    evolution.ID = 1;
    evolution.Level = level;
    return evolution;
  }

  EquipInst* Wear(int id, int proto_id, int grade) {
    EquipInst* piece = Make<EquipInst>(id, proto_id);
    // The wearer must be set before UpdateInst, which enters the piece in his list.
    piece->RoleInstID = avatar->ID;
    piece->Grade = grade;
    EquipInfo::UpdateInst(*piece);
    return piece;
  }

  AvatarData* row;
  AvatarInst* avatar;
};
