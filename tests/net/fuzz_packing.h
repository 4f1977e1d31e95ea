// Feeds a packing with what a hostile server might send: for tools/fuzz, and for the tests, which
// keep the inputs that once did harm.
#pragma once

#include <string_view>

#include "engine/core/bytes.h"

// The first byte says how the others are cut: all at once for 0, else that many at a time.
void FuzzPacking(std::string_view packing, engine::BytesView input);
