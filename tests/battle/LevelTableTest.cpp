#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <bit>
#include <cstdlib>
#include <iostream>
#include <sstream>

#include "data/LocalDataManager.h"
#include "data/rows/AvatarRows.h"
#include "data/rows/TaskRows.h"
#include "data/rows/TribeRows.h"
#include "model/base/CommonManager.h"
#include "model/tribe/PositionInst.h"
#include "sandbox/WorldFile.h"
#include "sandbox/world/Neighbours.h"
#include "sandbox/world/Tribes.h"
#include "tests/support/EndRun.h"
#include "tests/support/Play.h"
#include "tests/ui/battle/InBattle.h"
#include "tests/ui/battle/PlayWithThought.h"

// Measures how hard the levels are. Each fight runs to its end without a server.

namespace {

// How much care a player takes: whether the warriors are trained, and whether the player chooses cards and skills
// instead of using automatic play.
ENUM(Care, None, Trains, TrainsAndThinks)

class LevelTable : public Play {
 protected:
  ~LevelTable() override { EndRun(); }

  struct Outcome {
    int Stars = 0;  // number of stars; 0 is a defeat
    int Seconds = 0;
    int Losses = 0;
  };
  // Plays a level with a tribe of this grade and returns the result. `shuffle` decides the order of the cards, among
  // other things. This changes the result much, so a test needs several fights. A level_grade above 0 replaces the
  // grade of the level, for the higher floors of the endless tower.
  Outcome Fight(int level, int tribe_grade, Care care, int shuffle, int level_grade = 0) {
    EndRun();
    Common::LoadTablesIfNeeded();
    Clock::Set(DateTime(2026, 3, 9).AddSeconds(0.001 * shuffle));
    CommonManager::SetCurDateTimeOA(Clock::LocalNow().ToOA());
    Avatar::LaneRandom = Random(shuffle);
    TaskData& task = *DataBank().TaskDB.Find(level);
    if (level_grade > 0) task.Grade = level_grade;
    if (const char* village = std::getenv("VILLAGE")) {
      BringTribe(village);
    } else {
      FoundTribe(tribe_grade, care == Care::None ? GradeWithoutTraining(tribe_grade) : MostGrade(tribe_grade),
                 task.Grade);
    }
    WriteTicket(task);
    Engine::LoadScene(BattleInfo::Instance().IsForTheChief() ? "battle_hero" : "battle");
    return PlayToTheEnd(care == Care::TrainsAndThinks);
  }

  struct Range {
    double Least, Most;
  };
  // Plays four levels, each with a tribe that is `grades_above` grades lower than the level. `expected` has a range for
  // the average number of stars, for each value of Care: how carefully the player trains the warriors and fights.
  void ExpectStars(int grades_above, const std::array<Range, 3>& expected) {
    Common::LoadTablesIfNeeded();
    constexpr int Levels[] = {110201, 110205, 110301, 110305}, Shuffles[] = {1, 2};
    for (const Care care : {Care::None, Care::Trains, Care::TrainsAndThinks}) {
      double stars = 0;
      for (const int level : Levels) {
        const int grade = DataBank().TaskDB.Find(level)->Grade - grades_above;
        for (const int shuffle : Shuffles) stars += Fight(level, grade, care, shuffle).Stars;
      }
      stars /= std::size(Levels) * std::size(Shuffles);
      EXPECT_GE(stars, expected[care].Least) << care.Name();
      EXPECT_LE(stars, expected[care].Most) << care.Name();
    }
  }

  // How often each warrior has got the goods that he has wished for. Each time, he has become stronger.
  int m_wishes = 0;
  bool m_stays_at_home = false;  // in automatic play, only the warriors fight, without the chief

 private:
  static int MostGrade(int tribe_grade) { return DataBank().TribeGradeExpDB.Find(tribe_grade)->MaxWarriorGrade; }
  // Returns the grade of warriors that grow only by fighting, for a tribe of this grade. The numbers were measured with
  // tests/sandbox/DailyPlayer.h.
  static int GradeWithoutTraining(int tribe_grade) {
    constexpr int Grades[] = {2, 3, 4, 5, 6, 7, 9, 10, 11, 11, 12, 13, 14, 14, 15};
    return Grades[tribe_grade - 1];
  }

  // Creates a tribe with a spearman, an archer and all warriors that are rewards of levels below `level_grade`.
  void FoundTribe(int grade, int warrior_grade, int level_grade) const {
    TribeInst& tribe = *TribeInfo::GenerateTribeInst(1, CommonManager::PlayerTribeProtoID, grade, "We", 0, 0, true);
    AccountInfo::TribeInstID = tribe.ID;
    // The chief comes after the buildings, because the grade of the great house decides which skills he has.
    tribe.MasterInstID =
        AvatarInfo::GenerateAvatarInst(CommonManager::ChiefProtoID, tribe.ID, grade, "", true, false)->ID;
    std::vector<int> kinds{100500, 100501};  // spearman and archer
    for (const auto& [id, row] : DataBank().TaskDB) {
      if (!row.IsChapterChild() || row.Grade >= level_grade) continue;
      for (const ProductStack& drop : row.ProductResources()) {
        const AvatarData* kind = DataBank().AvatarDB.Find(drop.ProtoID);
        if (kind && kind->MyType() == AvatarType::Warrior) kinds.push_back(kind->ID);
      }
    }
    int place = 0;
    for (const int kind : kinds) {
      AvatarInst& warrior = *AvatarInfo::GenerateAvatarInst(kind, tribe.ID, 1, "", true, false);
      warrior.RaiseTo(warrior_grade);
      const OrderData& wish = DataBank().OrderDB.Find(kind)->back();
      for (const AttribType gain : {AttribType::HP, AttribType::AttPhysx, AttribType::AttMagic, AttribType::DefPhysx})
        warrior.AddAttribInstValueByOrder(gain, static_cast<float>(m_wishes) * wish.GetAttribValueByType(gain));
      warrior.Convert1stTo2ndAttribs();
      PositionInfo::GeneratePositionInst(tribe.ID, 0, warrior.ID, place++);
    }
  }

  // Loads the tribe of a real player, from the file in which the sandbox has saved its world.
  static void BringTribe(const std::string& path) {
    if (!WorldFile(path).Load()) throw std::runtime_error("no world " + path);
    for (const TribeInst* tribe : TribeInfo::All()) {
      if (tribe->Permanent && !IsComputerTribe(*tribe) && tribe->AccountID > 0) AccountInfo::TribeInstID = tribe->ID;
    }
    // Removes the bosses. Otherwise the lesson about bosses could stop the countdown to the battle until the player has
    // chosen a boss.
    for (AvatarInst* each : AccountInfo::MyTribe()->AvatarInstList()) {
      if (each->Type == AvatarType::Boss) AvatarInfo::RemoveInst(*each, false);
    }
  }

  // Prepares BattleInfo for this level, as BattleInfo::BeginTask does in the game, but without a server.
  static void WriteTicket(const TaskData& task) {
    TribeInst* enemy = TribeInfo::GenerateTribeInst(0, task.TribeID, task.Grade, "", 0,
                                                    DataBank().GetTribeData(task.TribeID)->MasterID, false);
    enemy->UpgradeAllAvatarInsts(task.Grade);
    BattleInfo& ticket = BattleInfo::Instance();
    ticket.Initial();
    ticket.CurCombatType = CombatType::Task;
    ticket.TargetID = task.ID;
    ticket.TribeInstID = AccountInfo::TribeInstID;
    ticket.TargetTribeInstID = enemy->ID;
    ticket.CurCombatInst = Create<CombatInst>();
    ticket.CurCombatInst->ID = 1;
    ticket.CurCombatInst->IsFinished = false;
    CombatInfo::UpdateInst(*ticket.CurCombatInst);
  }

  // Plays the battle to its end. If `thinks` is set, PlayWithThought chooses the cards, otherwise automatic play does.
  Outcome PlayToTheEnd(bool thinks) const {
    const auto is_fighting = [] { return BattleManager::Instance && BattleManager::Instance->IsFighting(); };
    for (int frame = 0; frame < 3000 && !is_fighting(); ++frame) {
      Hand::Click("UIBattlePrepare/UIBtnStart");
      Frame(0.05f);
    }
    if (!is_fighting()) throw std::runtime_error("the fight does not begin");
    BattleScreen& battle = dynamic_cast<BattleScreen&>(*BattleManager::Instance);
    battle.SetAutoBattleHero(thinks ? battle.ShowHero : !m_stays_at_home);
    battle.SetAutoBattleWarrior(!thinks);
    while (battle.IsRunning()) {
      if (battle.CurBattleStage() == BattleStage::Pause) {  // a lesson waits for the player
        Hand::Touch("UIGodDialog/UILabelWords");
        Hand::Touch("Fingertip");
      }
      if (thinks) PlayWithThought(battle);
      Frame(1.0f / 45);
    }
    Outcome outcome{std::popcount(static_cast<unsigned>(battle.FinishStars())),
                    static_cast<int>(battle.CurBattleTime())};
    for (const auto& [id, result] : battle.AvatarResultDB) outcome.Losses += result.DeathCount;
    return outcome;
  }
};

TEST_F(LevelTable, TheFirstLevelsAreWonByUntrainedWarriorsAndAutomaticPlay) {
  Common::LoadTablesIfNeeded();
  for (const int level : {110101, 110102, 110103, 110104, 110105}) {
    const int grade = DataBank().TaskDB.Find(level)->Grade;
    for (const int shuffle : {1, 2}) EXPECT_GT(Fight(level, grade, Care::None, shuffle).Stars, 0) << level;
  }
}

TEST_F(LevelTable, LevelsOfTheTribesOwnGradeNeedTrainedWarriors) {
  ExpectStars(0, {{{0.3, 1.6}, {1.4, 2.7}, {2.3, 3}}});
}
TEST_F(LevelTable, LevelsTwoGradesHigherAlsoNeedThought) { ExpectStars(2, {{{0, 0.7}, {0.4, 1.8}, {1.3, 2.7}}}); }
TEST_F(LevelTable, LevelsFourGradesHigherAreTooHard) { ExpectStars(4, {{{0, 0.4}, {0, 0.8}, {0.1, 1.4}}}); }

// Automatic play must lose all of these levels: the last level in each of the valley's parts 2 to 5, and the last of
// the three towers. Neither many fulfilled wishes nor a chief who stays at home may change that.
TEST_F(LevelTable, TheBoneKingIsNeverBeatenByAutomaticPlay) {
  constexpr std::pair<int, int> TribeGrades[] = {{150209, 8}, {150309, 10}, {150409, 12}, {150509, 14}, {20003, 12}};
  for (const int wishes : {10, 180}) {
    m_wishes = wishes;
    for (const auto& [level, tribe_grade] : TribeGrades) {
      SCOPED_TRACE(std::to_string(level) + " after " + std::to_string(wishes) + " wishes");
      for (const bool stays_at_home : {false, true}) {
        m_stays_at_home = stays_at_home;
        EXPECT_EQ(Fight(level, tribe_grade, Care::Trains, 1).Stars, 0) << stays_at_home;
      }
      EXPECT_GT(Fight(level, tribe_grade, Care::TrainsAndThinks, 1).Stars, 0);
    }
  }
}

// Not a test, but a tool that prints the results of battles. It is controlled by environment variables:
//
//   LEVELS="110203 1701:25"   the levels to play, here the second one at grade 25. Without this variable, no level is
//                             played
//   GRADES="8 12"             the grades of the tribes that play each level. Without this variable, there are three
//                             tribes: one of the level's grade, one two grades lower and one four grades lower. Grades
//                             above 15 count as 15, and grades below 1 as 1
//   VILLAGE=FILE              plays with the player's tribe from this file, in which the sandbox has saved its world
TEST_F(LevelTable, ShowsLevels) {
  if (!std::getenv("LEVELS")) GTEST_SKIP();
  Common::LoadTablesIfNeeded();
  std::istringstream levels(std::getenv("LEVELS"));
  for (std::string entry; levels >> entry;) {
    const std::size_t colon = entry.find(':');
    const int level = std::stoi(entry);
    const int level_grade =
        colon != entry.npos ? std::stoi(entry.substr(colon + 1)) : DataBank().TaskDB.Find(level)->Grade;
    std::vector<int> grades{level_grade, level_grade - 2, level_grade - 4};
    if (const char* asked = std::getenv("GRADES")) {
      std::istringstream list(asked);
      grades.assign(std::istream_iterator<int>(list), {});
    }
    const bool is_village = std::getenv("VILLAGE");
    if (is_village) grades.resize(1);  // The tribe from the file keeps its own grade, so there is only one to try.
    for (const int wanted : grades) {
      const int grade = std::clamp(wanted, 1, 15);
      std::cout << level << " of grade " << level_grade << ", "
                << (is_village ? "the village" : "tribe of " + std::to_string(grade)) << ", stars/seconds/losses:";
      for (const Care care : {Care::None, Care::Trains, Care::TrainsAndThinks}) {
        std::cout << " " << care.Name() << ":";
        for (int shuffle = 1; shuffle <= 3; ++shuffle) {
          const Outcome outcome = Fight(level, grade, care, shuffle, level_grade);
          std::cout << " " << outcome.Stars << "/" << outcome.Seconds << "/" << outcome.Losses;
        }
      }
      std::cout << std::endl;
    }
  }
}

}  // namespace
