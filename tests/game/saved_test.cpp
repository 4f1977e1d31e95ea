// Whatever a record holds outlives the program, or says that it need not.
#include "game/core/saved.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>
#include <sstream>

#include "game/battle/battle_record.h"
#include "game/core/game_system.h"
#include "game/relations/relation_record.h"
#include "game/roles/role_appoints.h"
#include "game/roles/role_passes.h"
#include "game/world/mover.h"
#include "game/world/place_cmd.h"
#include "tests/support/test_game.h"

namespace {

using Words = std::set<std::string>;

// As the game saves and loads it: records with their id and attributes, others as they are.
template <class T>
Ref<JsonObject> Write(const T& record) {
  const Ref<JsonObject> saved = Make<JsonObject>();
  // Decided when the template is compiled: a type with a Write of its own goes through that,
  // another through Saved::Write.
  if constexpr (requires { record.Write(*saved); })
    record.Write(*saved);
  else
    Saved::Write(record, *saved);
  return saved;
}
// Has to choose in the same way as Write above, or a record would be read in another form than it
// was written.
template <class T>
void Read(T& record, const JsonObject& saved) {
  if constexpr (requires { record.Read(saved); })
    record.Read(saved);
  else
    Saved::Read(record, saved);
}

// Fills the record, writes it, reads that into the second object and writes this one again; both
// texts must agree. Then the keys are compared with the given words, so a renamed, added or
// dropped key fails even if its value would come back.
template <class T>
void ExpectAllBack(T& record, T& loaded, const char* keys) {
  Saved::Fill(record);
  const Ref<JsonObject> saved = Write(record);
  Read(loaded, *saved);
  EXPECT_EQ(Write(loaded)->ToText(), saved->ToText());

  // Sets make the order of the keys unimportant, and a difference in either direction shows.
  Words found, known;
  for (const auto& [key, value] : *saved) found.emplace(key.View());
  std::istringstream words(keys);
  // Words are split at blanks. A list that runs over several literals therefore needs a blank at
  // each seam, or two keys melt into one.
  for (std::string word; words >> word;) known.insert(word);
  EXPECT_EQ(found, known);
}
template <class T>
void ExpectAllBack(const char* keys) {
  // The two temporary Refs live until the call is over, so the references taken from them hold for
  // that long.
  ExpectAllBack(*Make<T>(), *Make<T>(), keys);
}

// By the keys that saved games have.
TEST(Saved, EveryFieldOfEveryRecordComesBack) {
  const TestGame game;
  ExpectAllBack<Role>(
      "tid id type stype count eq canEq param1 param2 name icon quality level star age life sex "
      "good classId pos prison things pass initPower prop_d hp sp fp fp_pos fp_neg fp_add morale "
      "appoints roundAppointValue team roundTeamMind form seat cmded fighted");
  ExpectAllBack<Place>(
      "tid roleId posMax names ref mem skill prison roles cmd editTeam state stateP name goodType "
      "contri");
  ExpectAllBack<Force>("tid leader name places ws pos adv teams cmds hp founded war");
  ExpectAllBack<RolePass>("tid level prog");
  ExpectAllBack<AppointRecord>("tid round appointRound fighted");
  ExpectAllBack<RelationRecord>("rel feel talk stay");
  ExpectAllBack<PlaceCmd>("type param1 param2 pid giver roles");
  ExpectAllBack<Mover>("role place next d");
  ExpectAllBack<BattleRecord>("roleIds winGroup playerHp win lose title type reset state round");
}

TEST(Saved, EveryFieldOfEverySystemComesBack) {
  const TestGame game;
  const std::map<std::string, const char*> keys{
      {"role", "rolesRandom monsterMaxPower randomRoleId remove rm late kill"},  // and who is known
      {"relation",
       "createRelation team class play attack makeLove inviteClassMark promoteClassMark talk feel "
       "relations pc"},
      {"place", "new newId places rm ids"},
      {"force", "forces rm ids"},
      {"world", "movers"},
      {"battle", "curBattle"},
      {"drop", "dropCount"},
      {"fight",
       "curFight curMarry marryRole marryChallRole marryWinRole marryRemainRound marryFighted "
       "hasFighted hasFightedRole level pfr win"},
      {"shop", "finiteThings got items"},
      {"thing", "uses fails"},
      {"task", "tasks"},
      {"achieve", "count reset"},
      {"map", "loop map"},
      {"event", "choiceEvent var limit"},
      {"inherit", "import loginBonus"},
      {"log", "time power teamPower"}};
  for (const auto& system : game->Systems()) {
    const auto known = keys.find(system->Name());
    // A system without an entry in the table is passed over, so a new one that saves something
    // needs its line above.
    if (known == keys.end()) continue;
    // The checks sit in a shared helper, so the name is needed to tell which system failed.
    SCOPED_TRACE(system->Name());
    // The same object stands on both sides: what it wrote is read back into itself.
    ExpectAllBack(*system, *system, known->second);
  }
}

// The members in a line: the words that end in "_".
void AddMembers(const std::string& line, Words& members) {
  // Without a remark, find gives npos and the whole line is taken. The blank put at the end closes
  // the last word. From "Ref<Thing> thing_, next_;  // old_" come thing_ and next_, but not old_.
  std::string word;
  for (const char c : line.substr(0, line.find("//")) + " ") {
    if (std::isalnum(c) || c == '_') {
      word += c;
    } else {
      if (word.ends_with('_')) members.insert(word);
      word.clear();
    }
  }
}

// A member stands in Fields(), or in its header below the line "// not saved".
TEST(Saved, NoFieldIsForgotten) {
  // The path is relative, so the test has to run in the directory that holds game/.
  for (const auto& entry : std::filesystem::recursive_directory_iterator("game/")) {
    const std::string header = entry.path();
    if (!header.ends_with(".h") || header.starts_with("game/core/")) continue;
    Words members, excused;
    bool hasFields = false, isExcused = false;
    std::ifstream text(header);
    for (std::string line; std::getline(text, line);) {
      // Once set, this holds for the whole header, even if just one of its classes has saved
      // fields.
      hasFields |=
          line.find("(Saved& saved)") != line.npos || line.find(" : public Part") != line.npos;
      const bool isRemark = line.find("not saved") != line.npos;
      // A remark that begins its line excuses the lines after it, while one behind a member
      // excuses that line alone.
      if (isRemark && line.find("// not saved") == line.find_first_not_of(' ')) isExcused = true;
      // On a blank line both searches give npos and so are equal, which means that a blank line
      // ends the excused stretch as "};" does.
      if (line.find("};") == line.find_first_not_of(' ')) isExcused = false;
      AddMembers(line, isExcused || isRemark ? excused : members);
    }
    // Trades the last letter "h" for "cpp". If there is no such file, the loop below doesn't run
    // and adds nothing.
    std::ifstream body(header.substr(0, header.size() - 1) + "cpp");
    bool isInFields = false;
    for (std::string line; std::getline(body, line);) {
      // Starts at the line that opens Fields() and stops at a "}" that fills its line. Inner
      // braces are indented and so don't end it.
      isInFields = (isInFields || line.find("(Saved& saved) {") != line.npos) && line != "}";
      if (isInFields) AddMembers(line, excused);
    }
    // Checked after both files are read, since the excuse may come later than the member.
    for (const std::string& member : members) {
      EXPECT_TRUE(!hasFields || excused.contains(member)) << member << " of " << header;
    }
  }
}

}  // namespace
