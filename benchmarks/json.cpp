// Our JSON nodes against RapidJSON's document, on the same text in the same run: 1 is equally fast.
// Both give their memory back after each run.
#include "framework/data/json.h"

#include <rapidjson/document.h>
#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <stdexcept>

#include "benchmarks/figures.h"
#include "benchmarks/save_record.h"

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
