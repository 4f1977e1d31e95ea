// What the player sees when the program can't start: the reason, on a plain screen that needs
// nothing that may be missing.
#pragma once

#include <string>

void ShowStartFault(const std::string& reason);

// Remembers the first error in the log, which is the reason for those after it. One that begins
// while another listens also knows what that one has heard.
class FirstError {
 public:
  FirstError();
  ~FirstError();
  FirstError(const FirstError&) = delete;

  std::string Text() const;

 private:
  int hook_;
};
