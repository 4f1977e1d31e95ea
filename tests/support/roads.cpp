/*
 * Turns a text of roads into the rows of two tables, numbered from 0 in the order given: "1-2:5"
 * becomes src 1 and dest0 2 in one, and a 1, b 2 and d 5 in the other.
 */
#include "tests/support/roads.h"

#include <sstream>

TestApp::Tables Roads(const std::string& roads) {
  std::istringstream text(roads);
  std::string paths, lines, points, a, b, distance;
  // Skipping white space first lets roads be parted by blanks or line breaks, and ends the loop
  // cleanly at the end of the text.
  for (int i = 0;
       std::getline(text >> std::ws, a, '-') && std::getline(text, b, ':') && text >> distance;
       ++i) {
    const std::string key = "\"" + std::to_string(i) + "\":", comma = i ? "," : "";
    paths += comma + key + "{\"src\":" + a + ",\"dest0\":" + b + "}";
    lines += comma + key + "{\"a\":" + a + ",\"b\":" + b + ",\"d\":" + distance + "}";
  }
  return {{"place_path", "{" + paths + "}"},
          {"en_worlddist", "{\"l\":{" + lines + "},\"p\":{" + points + "}}"}};
}
