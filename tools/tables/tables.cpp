/*
 * Reads the tables into a map by name in the constructor and gathers the names of the picture
 * files, so that later questions about rows, texts and pictures need no disk. HasFile and
 * HasControl do go to the assets at each call. Uses and complaints start empty and grow through
 * Use and Complain, so UsesOf knows only what was reported before it is asked.
 */
#include "tools/tables/tables.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>

#include "engine/platform/files.h"

using engine::Files;

namespace {

// The highest {n} of a format, plus one.
int PlaceholdersOf(std::string_view text) {
  int count = 0;
  for (size_t at = text.find('{'); at != text.npos; at = text.find('{', at + 1)) {
    if (at + 1 < text.size() && text[at + 1] >= '0' && text[at + 1] <= '9') {
      // "{0} of {2}" gives 3: the highest index decides, since the arguments must reach it even
      // where {1} is left out.
      count = std::max(count, text[at + 1] - '0' + 1);
    }
  }
  return count;
}

}  // namespace

Tables::Tables(const std::string& folder, const std::string& assets) : assets_(assets) {
  const auto read = [&folder](const std::string& name) {
    const std::string path = folder + name + ".json";
    try {
      const auto table = JsonParser::ParseAs<JsonObject>(Files::ReadText(path));
      if (table) return table;
    } catch (const std::exception& error) {
      // Puts the path before the reason, as the error alone need not tell which table failed.
      throw std::runtime_error(path + ": " + error.what());
    }
    throw std::runtime_error(path + ": not a table");
  };
  const Ref<JsonObject> index = read("__index");
  // Tables inside the index go in first, so one that is also listed under "names" is replaced by
  // its own file.
  if (const JsonObject* inlined = index->Child("nodes")) {
    for (const auto& [name, table] : *inlined) {
      tables_[std::string(name.View())] = table.As<JsonObject>();
    }
  }
  if (const JsonArray* names = index->Array("names")) {
    for (const Value& name : names->items) {
      tables_[std::string(name.AsText())] = read(std::string(name.AsText()));
    }
  }

  for (const char* folder : {"icons", "Texture"}) {
    if (!Files::FolderExists(assets_ + folder)) continue;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(assets_ + folder)) {
      // Only the stem is kept: icons/a/b.png is known as "b", whatever its folder and extension.
      pictures_.insert(entry.path().stem());
    }
  }
}

const JsonObject* Tables::Find(std::string_view table) const {
  const auto found = tables_.find(std::string(table));
  return found == tables_.end() ? nullptr : found->second.get();
}

const JsonObject* Tables::Row(std::string_view table, std::string_view id) const {
  const JsonObject* rows = Find(table);
  return rows ? rows->Child(id) : nullptr;
}

int Tables::Placeholders(std::string_view id) const {
  const JsonObject* row = Row("lang", id);
  // "{0}" in one language and "{0} {1}" in the other give 2. An unknown id gives 0, like a text
  // without placeholders.
  return row ? std::max(PlaceholdersOf(row->Text("10")), PlaceholdersOf(row->Text("40"))) : 0;
}

bool Tables::HasFile(const std::string& path) const { return Files::Exists(assets_ + path); }
bool Tables::HasPicture(const std::string& name) const { return pictures_.contains(name); }

bool Tables::HasControl(const std::string& name) const {
  for (const std::string& file : Files::List(assets_ + "ui")) {
    const std::string text = Files::ReadText(assets_ + "ui/" + file);
    // The leading space and the closing quote keep "Ok" from matching filename="Ok" or
    // name="OkButton".
    if (text.find(" name=\"" + name + "\"") != text.npos) return true;
  }
  return false;
}

const std::set<std::string>& Tables::UsesOf(const std::string& table,
                                            const std::string& row) const {
  // The result is a reference, so the empty answer must outlive the call.
  static const std::set<std::string> kNone;
  const auto rows = uses_.find(table);
  if (rows == uses_.end()) return kNone;
  const auto found = rows->second.find(row);
  return found == rows->second.end() ? kNone : found->second;
}
