// A saved game of the size that a long one reaches: a thousand characters with their possessions,
// places and the text of the log.
#pragma once

#include <string>

const std::string& SaveRecord();  // about 5 MB of JSON, the same at each run
