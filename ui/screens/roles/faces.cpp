/*
 * Turns a role, a role's row, or a bare name with a face number into the Person that Portrait::Of
 * draws. Each overload of Of starts with LookOf for sex, temper and element, then passes through
 * Draw, which adds letter, id and age. A role made in the game corrects part of that look by its
 * own traits. The letter comes from a table of families that is built once out of the
 * configuration.
 */
#include "ui/screens/roles/faces.h"

#include <algorithm>

#include "engine/core/numbers.h"
#include "engine/core/text.h"
#include "engine/core/text_map.h"
#include "framework/core/app.h"
#include "framework/data/config_system.h"
#include "framework/data/config_text.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/roles/random_roles.h"
#include "game/roles/role.h"
#include "game/roles/role_growth.h"
#include "game/roles/role_traits.h"

namespace {

constexpr const char* kEnglish = "10";
constexpr const char* kChinese = "40";
constexpr int kTempersOfElement = 10, kTemperSpan = 15, kFirstWoman = 100;

// The characters of the families that have an English name.
const engine::TextMap<char32_t>& Families() {
  // Built on the first call and kept, so the configuration has to be loaded by then, and later
  // changes to it don't show here.
  static const engine::TextMap<char32_t> families = [] {
    engine::TextMap<char32_t> found;
    for (const auto& [id, row] : *App::Config()->GetJson("role")) {
      const JsonObject* role = row.As<JsonObject>();
      if (!role) continue;
      const std::string family = role->Text("first_name");
      // The family's text is sought under first_name, or under the whole name if the row has none.
      // Rows without such a text add nothing to the table.
      const JsonObject* text =
          App::Config()->GetJson("lang", family.empty() ? role->Text("name") : family);
      if (!text) continue;
      size_t start = 0;
      const std::string chinese = text->Text(kChinese);
      found.Set(RandomRoles::FamilyOf(text->Text(kEnglish)), engine::text::Next(chinese, start));
    }
    return found;
  }();
  return families;
}

Ref<engine::Sprite> Draw(Portrait::Person person, std::string_view name, int64_t id, int age,
                         Portrait::Crop crop) {
  person.letter = Faces::LetterOf(name);
  person.id = id;
  person.age = age;
  return Portrait::Of(person, crop);
}

// Of all players: an account has the face that its life has.
int64_t PlayerId() {
  // Parsed once; value() throws if kPlayerId isn't a number.
  static const int64_t id = engine::ParseLong(kPlayerId).value();
  return id;
}

// Somebody's double looks like him.
int64_t IdOf(const JsonObject& row) { return row.Long(row.ContainsKey("face") ? "face" : "id"); }

}  // namespace

// An empty name gives 0, for which Portrait draws no letter. A known English family gives the
// first character of its Chinese text, and any other name its own first character.
char32_t Faces::LetterOf(std::string_view name) {
  if (name.empty()) return 0;
  if (const char32_t* letter = Families().Find(RandomRoles::FamilyOf(std::string(name)))) {
    return *letter;
  }
  size_t start = 0;
  return engine::text::Next(name, start);
}

Portrait::Person Faces::LookOf(std::string_view icon) {
  // Number 123 is a woman with look 22: temper 2 * 15 = 30, element 22 / 10 = 2. An icon that
  // isn't a number counts as 1.
  const int number = static_cast<int>(engine::ParseLong(icon).value_or(1));
  // Without the max, 0 or a negative number would lead to a negative look and so to a negative
  // index among the elements.
  const int look = std::max(number - 1, 0) % kFirstWoman;
  // Looks from 50 to 99 would give elements 5 to 9, which don't exist; the min holds them at 4.
  return {.female = number > kFirstWoman,
          .temper = look % kTempersOfElement * kTemperSpan,
          .element = static_cast<FiveElement>(std::min(look / kTempersOfElement, 4))};
}

Ref<engine::Sprite> Faces::Of(std::string_view name, std::string_view icon, int age,
                              Portrait::Crop crop) {
  return Draw(LookOf(icon), name, PlayerId(), age, crop);
}

Ref<engine::Sprite> Faces::Of(const JsonObject& row, Portrait::Crop crop) {
  return Draw(LookOf(row.Text("icon")), ConfigText::Name(&row), IdOf(row), row.Int("age"), crop);
}

Ref<engine::Sprite> Faces::Of(const Role& role, Portrait::Crop crop) {
  Portrait::Person person = LookOf(role.IconName());
  // The role's own sex goes before the one that its face number tells.
  person.female = role.traits->Sex() == RoleSex::Female;
  // A player's looks are his own choice, whatever his temper.
  const int64_t id = IdOf(*role.Row());
  // The id compared is the one for looks, so a row whose "face" holds the player's id keeps the
  // temper of its icon too.
  if (id != PlayerId()) person.temper = role.traits->Same();
  return Draw(person, role.ConfigName(), id, role.growth->Age(), crop);
}
