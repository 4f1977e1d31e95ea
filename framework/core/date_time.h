// A calendar date with its time of day.
#pragma once

#include <cstdint>

struct DateTime {
  int year = 1970, month = 1, day = 1;
  int hour = 0, minute = 0, second = 0;
  int dayOfYear = 1;  // 1 to 366

  static DateTime Utc(int64_t seconds);  // since 1970
  static DateTime Local(int64_t seconds);

  friend bool operator==(const DateTime&, const DateTime&) = default;
};
