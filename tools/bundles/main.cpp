// Packs each folder of files into a bundle of its name:
//   bundles assets/bundles ASSETS/AB
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <iterator>
#include <map>

#include "engine/scene/bundle.h"

namespace fs = std::filesystem;

namespace {

// Binary mode keeps the bytes as they are on every platform. A file that can't be opened gives no
// bytes.
engine::Bytes ReadFile(const fs::path& path) {
  std::ifstream file(path, std::ios::binary);
  return {std::istreambuf_iterator<char>(file), {}};
}

}  // namespace

int main(int count, char** arguments) {
  if (count != 3) {
    std::cerr << "usage: bundles FOLDER TARGET\n";
    return 2;
  }
  const fs::path folder = arguments[1], target = arguments[2];
  std::map<fs::path, std::vector<std::pair<std::string, engine::Bytes>>> bundles;
  for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder)) {
    if (!entry.is_regular_file()) continue;
    // Each folder that holds files makes a bundle of its own, and only the bare file name goes
    // into it: FOLDER/a/b/c.png becomes c.png in TARGET/a/b.ab, not a part of a.ab.
    const fs::path bundle =
        target / (fs::relative(entry.path().parent_path(), folder).string() + ".ab");
    bundles[bundle].emplace_back(entry.path().filename(), ReadFile(entry.path()));
  }
  for (auto& [path, files] : bundles) {
    std::sort(files.begin(), files.end());  // the same files give the same bundle
    const engine::Bytes packed = engine::Bundle::Pack(files);
    fs::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(packed.data()),
               static_cast<std::streamsize>(packed.size()));
    // The last bytes may be written only on closing, so fail() is asked after it. It also tells of
    // a file that couldn't be opened.
    if (file.close(); file.fail()) {
      std::cerr << path.string() << ": can't be written\n";
      return 1;
    }
  }
  return 0;
}
