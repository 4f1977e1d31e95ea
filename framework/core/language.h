// The languages that texts exist in, by the numbers that key the text table.
#pragma once

enum class LanguageCode {
  None = -1,
  Chinese = 6,  // what a system may report; texts have the simplified form
  English = 10,
  ChineseSimplified = 40
};
