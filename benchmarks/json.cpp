// Our JSON nodes against RapidJSON's document, on the same text in the same run: 1 is equally fast.
#include "framework/data/json.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <algorithm>
#include <chrono>
#include <functional>
#include <stdexcept>

#include "benchmarks/figures.h"
#include "benchmarks/save_record.h"

namespace {

double SecondsOf(const std::function<void()>& work) {
  const auto start = std::chrono::steady_clock::now();
  work();
  return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

// The best of many runs by turns, so that both meet the same machine.
double Ratio(const std::function<void()>& ours, const std::function<void()>& theirs) {
  double best = 1e9, other = 1e9;
  for (int i = 0; i < 30; ++i) {
    best = std::min(best, SecondsOf(ours));
    other = std::min(other, SecondsOf(theirs));
  }
  return best / other;
}

}  // namespace

// Reading and letting go of the tree again.
FIGURE(json_read, "x") {
  const std::string& text = SaveRecord();
  return Ratio([&] { JsonParser::Parse(text); },
               [&] {
                 rapidjson::Document document;
                 document.Parse(text.data(), text.size());
                 if (document.HasParseError()) throw std::runtime_error("RapidJSON refuses");
               });
}

FIGURE(json_write, "x") {
  const Value tree = JsonParser::Parse(SaveRecord());
  rapidjson::Document document;
  document.Parse(SaveRecord().data(), SaveRecord().size());
  return Ratio([&] { JsonParser::ToJson(tree); },
               [&] {
                 rapidjson::StringBuffer buffer;
                 rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
                 document.Accept(writer);
               });
}
