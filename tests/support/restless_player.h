// Somebody who tries whatever the rules allow, in any order: what nobody would think of.
#pragma once

class RestlessPlayer {
 public:
  static void Act();  // one thing, with somebody or somewhere nearby
};
