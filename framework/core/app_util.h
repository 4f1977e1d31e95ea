// The everyday services of the program under one name: events, texts and their markup, random
// draws, time, the device, and short ways to the engine.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/bytes.h"
#include "engine/core/geometry.h"
#include "engine/core/random.h"
#include "engine/core/text.h"
#include "framework/core/date_time.h"
#include "framework/core/language.h"
#include "framework/core/types.h"

namespace engine {
class Camera;
class Rect;
class SceneObject;
class Stopwatch;
}  // namespace engine
class JsonObject;
class TemplatePool;

// The ways to go on a map.
enum class Direction { Down, Right, Up, Left };

// Receives one entry of a list text, split into its fields.
using EntryFieldsCallback = std::function<void(const std::vector<std::string>& fields)>;

class AppUtil {
 public:
  // The first step of the start: the folders, the hand-over from other threads, the language.
  static void Setup();

  // ---- events of the global bus ----

  static void OnEvent(std::string_view name, const EventCallback& cb);
  static void OffEvent(std::string_view name, const EventCallback& cb);
  static void EmitEvent(std::string_view name, const Args& args = {});
  static bool IsOnEvent(std::string_view name);
  static void IgnoreEvent(const Args&) {}  // where a callback must be and nothing is to happen

  // ---- texts ----

  static LanguageCode Language() { return language_; }
  static void SetLanguage(LanguageCode language) { language_ = language; }
  // The saved choice, else the system's language when texts exist in it, else the first supported.
  static void ChooseLanguage(const std::vector<LanguageCode>& supported);

  // A text of the table "lang" by its key or number, "Missing String" and the key without one.
  static std::string Text(std::string_view key);
  static std::string Text(int id);
  static std::string Text(std::string_view key, LanguageCode language);
  static std::string TextZh(std::string_view key);  // whatever the language is

  // Fills {0}, {1:0.00} and so on. A placeholder without an argument is an error in the log, and
  // stays visible.
  static std::string Format(std::string_view format, const Args& args);
  static std::string Format(int id, const Args& args);

  // ---- markup: a tag runs from "<" to the next ">"; positions count UTF-16 units ----

  // Breaks lines after `width` characters; colour tags don't count.
  static std::string WrapText(std::string_view text, int width);
  // Shows a run of equal lines once, with its number. Cuts the result when `maxChars` is above 0.
  static std::string CollapseRepeatedLines(std::string_view text, int maxChars = 0);
  // Keeps the end of a long text, from the start of a line, with its colours closed.
  static std::string TrimToTail(std::string_view text, int maxChars);
  static int VisibleLength(std::string_view text);  // without tags
  static int CountTags(std::string_view text, std::string_view tag, int start = 0);
  static int IndexOfTag(std::string_view text, std::string_view tag, int start, int n);  // or -1
  // Takes colours out, except a span that opens at the very start.
  static std::string StripColorTags(std::string_view text);

  // ---- conversions ----

  static int32_t ColorToInt(engine::Color color);      // 0xRRGGBBAA
  static std::string ColorToHex(engine::Color color);  // "RRGGBB"
  static std::string HexRgb(int32_t value);            // the low 24 bits in six digits
  static engine::Bytes Utf8Bytes(std::string_view text);
  static std::string Utf8String(engine::BytesView bytes);
  static std::string ToHex(engine::BytesView bytes);                      // lower case
  static std::string FormatSize(int64_t bytes, std::string_view format);  // 1536, "0.0": "1.5k"

  // Orders names as they are spoken: below, at or above 0.
  static int CompareSortKeys(std::string_view a, std::string_view b);

  // Calls back for each entry of "1-5;2-3".
  static void SplitEntries(std::string_view text, const EntryFieldsCallback& cb,
                           char separator = '-');

  // ---- random draws, from the generator that a saved game keeps ----

  static int RandomFrom(int range, int start = 0);         // [start, start + range)
  static float RandomFromF(float range, float start = 0);  // both ends possible
  static bool ChanceInt(int a, int b);                     // a chances in b; sure ones draw nothing
  static bool Chance(float a, float b);

  // An index with a probability by its weight. -1: the sum of the weights, and their number.
  static int WeightedIndex(const std::vector<int>& weights, int total = -1, int count = -1);
  // `pick` indices below `count`, none twice before all were drawn. -1 picks all.
  static std::vector<int> DrawIndices(int count, int pick = -1,
                                      const std::vector<int>& weights = {});
  // The same without starting over; takes the drawn weights out of `weights`.
  static std::vector<int> DrawIndicesWeighted(int count, int pick, std::vector<int>& weights);
  static std::vector<int> DrawIndicesWeighted(int count, int pick = -1);
  // Picks from "a;b;c", or "a-10;b-5" with weights. A text without ";" gives all parts of "a,b".
  static std::vector<std::string> PickFromText(std::string_view text, bool weighted, int pick);

  // A copy in random order, from another generator.
  template <class T>
  static std::vector<T> Shuffle(const std::vector<T>& list) {
    std::vector<T> result;
    result.reserve(list.size());
    for (const T& item : list) {
      const int at = engine::Random::Shuffles().Range(0, static_cast<int>(result.size()) + 1);
      result.insert(result.begin() + at, item);
    }
    return result;
  }

  // ---- time ----

  static double SinceEpoch();   // seconds since 1970
  static int64_t NowSeconds();  // the same, to the nearest second
  static DateTime ToDateTime(int64_t seconds);
  static DateTime ToDateTime(std::string_view seconds);  // throws when it is no number

  // Stopwatches by name, in milliseconds. A started one goes on from where it was stopped.
  static engine::Stopwatch& Watch(std::string_view name);
  static void StartWatch(std::string_view name);
  static double StopWatch(std::string_view name, bool reset);
  static double ReadWatch(std::string_view name);
  // A line for each of the names, or of all watches.
  static std::string DumpWatches(const std::vector<std::string>* names, bool stop, bool log);

  // ---- the program and the device ----

  // Stands for "{p}" in paths, and in lower case for the device in requests to the server.
  static constexpr std::string_view Platform = "Android";

  static std::string AppId();
  static std::string AppVersion();
  static int AppCode();               // the build, from the device's plug-in; 0 when unknown
  static std::string VersionLabel();  // "v1.2.0.test.15"
  static std::string DeviceUid();     // the plug-in's id of the device; empty when unknown
  static std::string DeviceUniqueId();
  static std::string PlatformName();
  static std::string DistributionChannel();
  static int64_t AllocatedMemory();
  static Ref<JsonObject> DeviceInfo();

  // ---- compressed bytes; broken ones throw ----

  static engine::Bytes Compress(engine::BytesView bytes);
  static engine::Bytes Decompress(engine::BytesView bytes);

  // ---- short ways to the engine ----

  // Writes the next frame into the persistent folder, then calls back.
  static void CaptureScreenshot(std::string file, VoidCallback cb = {});

  // The one pool that everybody shares: instances by path, given back for the next taker.
  static TemplatePool& Pool();
  static void PoolRegisterTemplate(std::string_view path, engine::SceneObject* original);
  static engine::SceneObject* PoolSpawn(std::string_view path);
  static void PoolDespawn(engine::SceneObject* object);

  static engine::Camera* MainCamera();
  static void RebuildLayout(engine::Rect& rect);
  static float InputAxisX();  // -1 to 1
  static float InputAxisY();
  static bool ButtonDown(std::string_view name);  // went down in this frame
  static void SetupDebug(bool on);

  struct Step {
    int x, y;
  };
  static constexpr std::array<Step, 4> Directions{{{0, -1}, {1, 0}, {0, 1}, {-1, 0}}};
  static constexpr engine::Vec2 Center{0.5f, 0.5f};

 private:
  static inline LanguageCode language_ = LanguageCode::English;
};
