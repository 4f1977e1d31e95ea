// The layers that windows lie in. Any other number is a layer too.
#pragma once

enum class UILayer {
  Back1 = -5,
  Back2 = -4,
  Back3 = -3,
  Back4 = -2,
  Back5 = -1,
  Default = 0,
  Front1 = 1,
  Front2 = 2,
  Front3 = 3,
  Front4 = 4,
  Front5 = 5,
  Framework = 6,
  Debug = 7,
  TopMost = 1000
};
