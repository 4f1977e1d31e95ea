// Makes what strangers wrote fit to be shown: a name or letter can't colour, swallow or push away
// what stands around it.
#pragma once

#include <cstdint>
#include <string>

class JsonObject;

namespace OthersText {

std::string Name(const std::string& name);  // one short line
std::string Line(const std::string& text);  // a longer one, as the subject of a letter
std::string Letter(const std::string& text);
void CleanRecord(JsonObject& record);       // every text in it becomes such a line
std::string Face(const std::string& icon);  // the id of a face, whatever was sent

}  // namespace OthersText
