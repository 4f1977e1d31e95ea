// Lists the simplified Chinese characters by their reading, for sorting names: one C++ text a
// syllable, "zuo   :昨左佐", characters in the order of GB 2312. Takes the tables of the Unicode
// Han database:
//   bzcat Unihan_OtherMappings.txt.bz2 Unihan_Readings.txt.bz2 | pinyin > FILE
#include <cstdint>
#include <iostream>
#include <map>
#include <string>
#include <vector>

namespace {

struct Character {
  uint32_t code;
  std::string usual;                  // in its most customary reading
  std::vector<std::string> standard;  // in those of the standard character list
};

// Parts of characters that are no words themselves: the three drops of water, the roof.
constexpr std::u32string_view kParts =
    U"丨丿丶匚刂冂亻勹亠冫冖讠卩阝廴凵艹扌犭夂饣忄丬氵宀辶纟巛攴攵灬礻肀钅疒衤虍";

struct Reading {
  char32_t character;
  const char* syllable;
};

// Where the tables give what sounds like a sigh, or a reading that names don't have.
constexpr Reading kCorrections[] = {{U'嗯', "en"},   {U'呒', "wu"}, {U'谁', "shui"}, {U'嗲', "die"},
                                    {U'琢', "zhuo"}, {U'酢', "cu"}, {U'曾', "zeng"}};

// Second readings that are heard often, surnames among them.
constexpr Reading kSecond[] = {
    {U'腌', "a"},     {U'嗄', "a"},    {U'柞', "zuo"},   {U'乐', "yue"},  {U'单', "shan"},
    {U'都', "du"},    {U'恶', "wu"},   {U'还', "huan"},  {U'会', "kuai"}, {U'降', "xiang"},
    {U'角', "jue"},   {U'壳', "qiao"}, {U'率', "shuai"}, {U'便', "pian"}, {U'薄', "bo"},
    {U'弹', "tan"},   {U'调', "tiao"}, {U'塞', "se"},    {U'宿', "xiu"},  {U'畜', "xu"},
    {U'咽', "ye"},    {U'没', "mo"},   {U'模', "mu"},    {U'参', "shen"}, {U'差', "chai"},
    {U'传', "zhuan"}, {U'朝', "zhao"}, {U'解', "xie"},   {U'仇', "qiu"},  {U'尉', "yu"},
    {U'澹', "tan"},   {U'柏', "bo"},   {U'翟', "zhai"}};

// "zuò" to "zuo", "lüè" to "lve": letters without their tones, and v for ü as keyboards have it.
std::string WithoutTone(const std::string& reading) {
  static const std::pair<std::u32string_view, char> letters[] = {
      {U"āáǎà", 'a'}, {U"ēéěèê", 'e'}, {U"īíǐì", 'i'}, {U"ōóǒò", 'o'},
      {U"ūúǔù", 'u'}, {U"üǖǘǚǜ", 'v'}, {U"ńňǹ", 'n'},  {U"ḿ", 'm'}};
  std::string plain;
  for (size_t i = 0; i < reading.size(); ++i) {
    const auto byte = static_cast<unsigned char>(reading[i]);
    if (byte < 0x80) {
      plain += reading[i];
      continue;
    }
    char32_t character = 0;
    if (byte < 0xE0) {
      character = (byte & 0x1F) << 6 | (reading[i + 1] & 0x3F);
      i += 1;
    } else {
      character = (byte & 0x0F) << 12 | (reading[i + 1] & 0x3F) << 6 | (reading[i + 2] & 0x3F);
      i += 2;
    }
    for (const auto& [accented, letter] : letters) {
      if (accented.find(character) != accented.npos) plain += letter;
    }
  }
  return plain;
}

// "496.130:zuō 497.010:zuò,zuó" to its syllables.
std::vector<std::string> Syllables(const std::string& field) {
  std::vector<std::string> syllables;
  std::string reading;
  for (const char c : field + ' ') {
    if (c == ':') {
      reading.clear();  // that was the page
    } else if (c == ' ' || c == ',') {
      if (!reading.empty()) syllables.push_back(WithoutTone(reading));
      reading.clear();
    } else {
      reading += c;
    }
  }
  return syllables;
}

std::string SyllableOf(const Character& character) {
  for (const Reading& correction : kCorrections) {
    if (correction.character == character.code) return correction.syllable;
  }
  for (const std::string& syllable : character.standard) {
    if (syllable == character.usual) return syllable;
  }
  return character.standard.empty() ? character.usual : character.standard.front();
}

std::string ToUtf8(uint32_t code) {
  return {static_cast<char>(0xE0 | code >> 12), static_cast<char>(0x80 | (code >> 6 & 0x3F)),
          static_cast<char>(0x80 | (code & 0x3F))};
}

}  // namespace

int main() {
  std::map<uint32_t, int> places;  // in GB 2312, by character code
  std::map<int, Character> characters;
  for (std::string line; std::getline(std::cin, line);) {
    const size_t field = line.find('\t'), value = line.find('\t', field + 1);
    if (!line.starts_with("U+") || value == line.npos) continue;
    const uint32_t code = std::stoul(line.substr(2, field - 2), nullptr, 16);
    const std::string name = line.substr(field + 1, value - field - 1);
    const std::string text = line.substr(value + 1);
    if (name == "kGB0") {
      const int place = std::stoi(text);
      if (place >= 1600 && kParts.find(code) == kParts.npos) {
        places[code] = place;
        characters[place].code = code;
      }
    } else if (const auto found = places.find(code); found != places.end()) {
      Character& character = characters[found->second];
      if (name == "kMandarin") character.usual = Syllables(text).front();
      if (name == "kTGHZ2013") character.standard = Syllables(text);
    }
  }

  std::map<std::string, std::string> lines;
  for (const auto& [place, character] : characters) {
    lines[SyllableOf(character)] += ToUtf8(character.code);
    for (const Reading& second : kSecond) {
      if (second.character == character.code) lines[second.syllable] += ToUtf8(character.code);
    }
  }
  for (const auto& [syllable, list] : lines) {
    std::cout << '"' << syllable << std::string(6 - syllable.size(), ' ') << ':' << list << "\",\n";
  }
  return lines.empty() || !std::cout.flush();  // a full disk, perhaps
}
