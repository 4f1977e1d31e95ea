/*
 * Turns the event log into rich text with faces and links, and the current round into a line with
 * year and season. Page walks the log's text once: tags are copied untouched, and at each other
 * place NameAt looks for the longest known name. What it finds is looked up in Names, which is
 * built anew for each page. The prefix kFace ties the two halves together: Page writes it into the
 * picture's name, and the sprite loader set at start-up takes it off again to find the person.
 */
#include "ui/screens/home/log_view.h"

#include <algorithm>
#include <cctype>

#include "engine/core/text.h"
#include "engine/core/text_map.h"
#include "framework/core/app.h"
#include "framework/data/game_config.h"
#include "framework/data/json.h"
#include "framework/storage/data_system.h"
#include "game/core/game_small.h"
#include "game/core/player.h"
#include "game/log/event_log.h"
#include "game/roles/role.h"
#include "game/roles/role_rows.h"
#include "game/roles/role_system.h"
#include "ui/framework/controls/link_image_text.h"
#include "ui/screens/game_helper.h"

namespace {

constexpr std::string_view kFace = "face:";

// Pictures in texts: "face:106016" is somebody's.
const bool hasFaces = [] {
  // This replaces the loader for every LinkImageText, so names without the prefix must still go to
  // LoadShipped, as must all names while there is no game.
  LinkImageText::funLoadSprite = [](const std::string& name) -> Ref<engine::Sprite> {
    if (!name.starts_with(kFace) || !FindGame()) return LinkImageText::LoadShipped(name);
    const std::string id = name.substr(kFace.size());
    if (const Role* role = Role::FindMade(id)) return GameHelper::Face(*role);
    const JsonObject* row = Role::RowOf(id);
    // Somebody known only from his row gets the face of that row; an id without a row gets no
    // picture.
    return row ? GameHelper::Face(*row) : nullptr;
  };
  return true;
}();

// The ids of all people by their names; of the dead nothing but the name is left.
struct Names {
  // An empty id marks a name that is recognised but gets neither face nor link.
  engine::TextMap<std::string> ids;
  size_t longest = 0;

  Names() {
    // Add keeps the first entry of a name, so the order of these steps decides. The player comes
    // first, and a namesake is not linked by mistake.
    if (const Role* player = Player::Find()) Add(player->ConfigName(), "");  // whoever else has it
    for (const JsonObject* row : AllRoles().rows->Humans()) {
      Add(AllRoles().rows->NameOf(*row), row->Text("id"));
    }
    // Others, as those in dungeons, may have somebody's name in their own.
    for (const Role* role : AllRoles().All()) Add(role->ConfigName(), "");
    for (const std::string& name : AllRoles().LateNames()) Add(name, "");
  }
  void Add(const std::string& name, const std::string& id) {
    constexpr size_t kShortest = 2;  // characters; a single one is a word like any other
    if (engine::text::Length(name) < kShortest || ids.Find(name)) return;
    ids.Set(name, id);
    // Counted in bytes, not characters, since NameAt adds it to a byte offset.
    longest = std::max(longest, name.size());
  }
};

bool IsLetter(std::string_view text, size_t at) {
  return at < text.size() && std::isalpha(static_cast<unsigned char>(text[at]));
}

// The longest name that begins there; 0: none does.
size_t NameAt(const Names& names, std::string_view text, size_t start) {
  // No name starts inside a word: "Lee" is not found in "McLee". Only letters by isalpha count, so
  // scripts written without spaces can match anywhere.
  if (start > 0 && IsLetter(text, start - 1) && IsLetter(text, start)) return 0;
  const size_t last = std::min(text.size(), start + names.longest);
  size_t found = 0;
  for (size_t end = start; end < last;) {
    if (text[end] == '<' || text[end] == '\n') break;
    engine::text::Next(text, end);
    // The same rule at the end: "Lee" is not found in "Leeds". The search goes on after a hit, so
    // "Ann Lee" wins over "Ann".
    const bool isWordsEnd = !IsLetter(text, end - 1) || !IsLetter(text, end);
    if (isWordsEnd && names.ids.Find(text.substr(start, end - start))) found = end - start;
  }
  return found;
}

}  // namespace

std::string LogView::Date() {
  const GameSmall& game = Game();
  const int32_t year = std::max(game.Year(), 0) + 1;
  if (game.YearRound() == 1) return GameConfig::Format(78600, {year});
  const std::vector<std::string> seasons = engine::text::Split(GameConfig::Text(78602), ';');
  // With 4 rounds a year, round 6 gives index 2, the third season. The text must name as many
  // seasons as the year has rounds, as at() throws beyond its end.
  const size_t season = static_cast<size_t>(std::max(game.Round(), 0) % game.YearRound());
  return GameConfig::Format(78601, {year, seasons.at(season)});
}

std::string LogView::Page() {
  const EventLog* log = EventLog::Instance();
  const std::string text = log ? log->Text(!App::Data()->HidesNews()) : "";
  if (text.empty()) return text;
  const Names names;
  std::string result;
  for (size_t at = 0; at < text.size();) {
    const size_t start = at;
    if (text[at] == '<') {  // a tag
      at = engine::text::EndOfTag(text, at);
    } else if (const size_t length = NameAt(names, text, at)) {
      const std::string name = text.substr(at, length), &id = *names.ids.Find(name);
      at += length;
      if (id.empty()) {
        result += name;
        continue;
      }
      // The no-break space keeps the face on the same line as the name.
      result += "<quad name=" + std::string(kFace) + id + " size=26 width=1 />\u00a0<a href=" + id +
                ">" + name + "</a>";
      continue;
    } else {
      // Moves on by a whole character, so that one of several bytes is not cut apart.
      engine::text::Next(text, at);
    }
    result += text.substr(start, at - start);
  }
  return result;
}
