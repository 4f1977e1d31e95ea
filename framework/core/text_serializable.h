// What can be written as one text and read back.
#pragma once

#include <string>

class ITextSerializable {
 public:
  virtual ~ITextSerializable() = default;
  virtual std::string Serialize() = 0;
  virtual void Deserialize(const std::string& text) = 0;
};
