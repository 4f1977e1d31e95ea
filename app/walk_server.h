// The game's server for walk-throughs: a program of its own beside this one, which can die at any
// moment.
#pragma once

class WalkServer {
 public:
  ~WalkServer() { Kill(); }

  int Start();                // its port; throws when it doesn't come up
  int StartDeaf();            // the port of one that never picks up
  void Sleep(bool on) const;  // it hears everything, and answers when it has woken up
  void Kill();

 private:
  int process_ = 0;
  int deaf_ = -1, guest_ = -1;
  int input_ = -1;  // open as long as this program lives, and so does the server
};
