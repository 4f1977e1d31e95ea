// Packs and checks the configuration tables.
//   tables pack FROM TO SETTINGS [encode]   copies a table, or a folder of them, as the game reads
//                                           them: those named "en_" enciphered, with `encode` all
//   tables check SOURCES ASSETS             lists what is missing or wrong in the tables, what the
//                                           code and the templates refer to included. ASSETS is
//                                           the folder that the build makes
//   tables measure FOLDER                   writes how long the roads of place_path.json are, by
//                                           where en_worlddist.json says that the places lie
#include <iostream>

#include "engine/platform/files.h"
#include "framework/data/table_codec.h"
#include "tools/tables/columns.h"
#include "tools/tables/tables.h"

using engine::Files;

namespace {

int Pack(const std::string& from, const std::string& to, const std::string& settings, bool encode) {
  const auto phrase =
      JsonParser::ParseAs<JsonObject>(Files::ReadText(settings))->Text("config.encodePwd");
  const TableCodec codec("aes-256-cbc", phrase, encode);
  const auto pack = [&codec](const std::string& from, const std::string& to) {
    const engine::Bytes plain = Files::ReadBytes(from);
    JsonParser::Parse(engine::AsText(plain));  // a broken table must not get into the game
    Files::Write(to, codec.EncodeFile(to, plain));
  };
  if (Files::Exists(from)) {
    pack(from, to);
    return 0;
  }
  Files::DeleteFolder(to, true);
  Files::MakeFolder(to);
  for (const std::string& name : Files::List(from)) pack(from + "/" + name, to + "/" + name);
  return 0;
}

int Check(const std::string& sources, const std::string& assets) {
  Tables tables(sources + "/assets/Config/", assets + "/");
  const Columns columns(sources + "/tools/tables/columns.txt");
  CheckColumns(tables, columns);
  CheckRows(tables, columns);
  CheckTexts(tables, columns);
  CheckEvents(tables);
  CheckWorld(tables, sources + "/assets/Config/en_worlddist.json");
  CheckSources(tables, columns, sources);
  CheckPictures(tables, sources);
  for (const std::string& problem : tables.Problems()) std::cout << problem << '\n';
  std::cout << tables.All().size() << " tables, " << tables.Problems().size() << " problems\n";
  return tables.Problems().empty() ? 0 : 1;
}

int Measure(const std::string& folder) {
  const std::string file = folder + "/en_worlddist.json";
  const auto read = [](const std::string& path) {
    return JsonParser::ParseAs<JsonObject>(Files::ReadText(path));
  };
  const auto world = read(file);
  Files::Write(
      file, engine::AsBytes(MeasureRoads(*read(folder + "/place_path.json"), *world->Child("p"))));
  return 0;
}

}  // namespace

int main(int count, char** words) {
  const std::vector<std::string> arguments(words + 1, words + count);
  const std::string command = arguments.empty() ? "" : arguments[0];
  try {
    if (command == "pack" && count >= 5) {
      return Pack(arguments[1], arguments[2], arguments[3], count > 5);
    }
    if (command == "check" && count == 4) return Check(arguments[1], arguments[2]);
    if (command == "measure" && count == 3) return Measure(arguments[1]);
  } catch (const std::exception& error) {
    std::cerr << "tables: " << error.what() << '\n';
    return 1;
  }
  std::cerr << "usage: tables pack FROM TO SETTINGS [encode] | tables check SOURCES ASSETS\n"
               "     | tables measure FOLDER\n";
  return 2;
}
