// Variables by name as texts: what event scripts read and write on records, on the running game and
// on the event system.
#pragma once

#include <string>
#include <string_view>

class IVarAccess {
 public:
  virtual ~IVarAccess() = default;
  virtual std::string GetVar(std::string_view key) const = 0;
  virtual void SetVar(std::string_view key, const std::string& value) = 0;
};
