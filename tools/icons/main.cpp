// Takes the pictures that assets/icons/icons.txt lists out of the icon package, as white SVG files:
// named ones into icons/, numbered ones into the atlas folder of their kind.
//   icons PACKAGE/icons.json assets/icons/icons.txt ASSETS
#include <rapidjson/document.h>
#include <rapidjson/istreamwrapper.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <set>
#include <sstream>
#include <string>

namespace {

// The package draws in the colour of the text around it; ours are white, to be tinted.
std::string WhitePicture(std::string body, int size) {
  const std::string textColor = "currentColor";
  // The search goes on at the place just replaced; "#fff" doesn't contain the word sought, so the
  // loop comes to an end.
  for (size_t at = 0; (at = body.find(textColor, at)) != std::string::npos;) {
    body.replace(at, textColor.size(), "#fff");
  }
  const std::string side = std::to_string(size);
  return "<svg xmlns=\"http://www.w3.org/2000/svg\" width=\"" + side + "\" height=\"" + side +
         "\" viewBox=\"0 0 " + side + " " + side + "\">" + body + "</svg>\n";
}

// FolderOf relies on this order: names first, then the numbers by their thousands.
constexpr const char* kFolders[] = {"icons", "Texture/Icon/role", "Texture/Icon/skill",
                                    "Texture/Icon/equip", "Texture/Icon/item"};

std::string FolderOf(const std::string& name) {
  // A single character that is no digit makes it a name, so stoul below gets digits only.
  if (name.find_first_not_of("0123456789") != std::string::npos) return kFolders[0];
  // 2017 / 1000 is 2, which gives kFolders[3], the equip folder. From 3000 on everything goes to
  // the last one.
  return kFolders[1 + std::min(std::stoul(name) / 1000, 3ul)];
}

bool Write(const std::filesystem::path& path, const std::string& text) {
  std::ofstream file(path, std::ios::binary);
  file << text;
  // Closed by hand, since an error in writing out the rest would go unseen in the destructor.
  file.close();
  return !file.fail();
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 4) {
    std::cerr << "usage: icons PACKAGE.json LIST ASSETS\n";
    return 2;
  }
  const std::string packageFile = arguments[1], listFile = arguments[2];
  const std::filesystem::path assets = arguments[3];

  std::ifstream packageText(packageFile);
  rapidjson::IStreamWrapper stream(packageText);
  rapidjson::Document package;
  package.ParseStream(stream);
  // A package file that can't be read ends up here too, as an empty text is a parse error.
  // HasMember may only be asked of an object, hence the order.
  if (package.HasParseError() || !package.IsObject() || !package.HasMember("icons")) {
    std::cerr << packageFile << ": not an icon package\n";
    return 1;
  }
  const auto& icons = package["icons"];
  const int size = package.HasMember("height") ? package["height"].GetInt() : 16;

  std::ifstream list(listFile);
  if (!list) {
    std::cerr << listFile << ": can't be read\n";
    return 1;
  }
  // Emptied only after the package and the list have been opened, so that a wrong path on the
  // command line leaves the old pictures in place.
  for (const char* folder : kFolders) {
    std::filesystem::remove_all(assets / folder);  // what is no longer listed shall not be found
    std::filesystem::create_directories(assets / folder);
  }

  // Holds names, not icons: one icon may serve under several names.
  std::set<std::string> taken;
  int faults = 0;
  std::string line;
  for (int number = 1; std::getline(list, line); number++) {
    std::istringstream words(line);
    std::string name, icon;
    if (!(words >> name) || name[0] == '#') continue;
    // A line "1005 sword" puts the icon sword into Texture/Icon/skill/1005.svg; a line of one word
    // uses it for both.
    if (!(words >> icon)) icon = name;

    // Faults are counted and the loop goes on, so one run tells of all such lines.
    const auto fault = [&](const std::string& text) {
      std::cerr << listFile << ":" << number << ": " << text << "\n";
      faults++;
    };
    const std::filesystem::path target = assets / FolderOf(name) / (name + ".svg");
    // A drawing of our own lies beside the list and is copied as it is, without being made white.
    if (icon.ends_with(".svg")) {
      std::filesystem::copy_file(std::filesystem::path(listFile).parent_path() / icon, target);
      continue;
    }
    const auto found = icons.FindMember(icon.c_str());
    if (found == icons.MemberEnd()) {
      fault("the package has no icon \"" + icon + "\"");
    } else if (!taken.insert(name).second) {
      fault("\"" + name + "\" stands here a second time");
    } else if (!Write(target, WhitePicture(found->value["body"].GetString(), size))) {
      fault("can't write the picture into " + assets.string());
    }
  }
  return faults ? 1 : 0;
}
