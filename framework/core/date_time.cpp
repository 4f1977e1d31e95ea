/*
 * Turns seconds since 1970 into calendar fields, in UTC or in the local time zone.
 */
#include "framework/core/date_time.h"

#include <ctime>

namespace {

DateTime From(const std::tm& time) {
  // The C fields count years from 1900 and months and days of the year from 0: 70, 0, 0 becomes
  // 1970, 1, 1.
  return {time.tm_year + 1900, time.tm_mon + 1, time.tm_mday,    time.tm_hour,
          time.tm_min,         time.tm_sec,     time.tm_yday + 1};
}

}  // namespace

DateTime DateTime::Utc(int64_t seconds) {
  const std::time_t time = seconds;
  std::tm parts{};
  gmtime_r(&time, &parts);
  return From(parts);
}

DateTime DateTime::Local(int64_t seconds) {
  const std::time_t time = seconds;
  std::tm parts{};
  localtime_r(&time, &parts);
  return From(parts);
}
