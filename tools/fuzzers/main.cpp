// One program for each packing; PACKING is its name.
#include "net/net_message.h"
#include "tests/net/fuzz_packing.h"

void NetMessage::Send() {}  // there is nobody to send to

extern "C" int LLVMFuzzerInitialize(int*, char***) {
  Log::SetConsoleLevel(static_cast<engine::LogLevel>(1000));  // above all there are
  return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
  FuzzPacking(PACKING, {data, size});
  return 0;
}
