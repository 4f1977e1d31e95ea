# Programs that throw random bytes at the decoders of the network. They need clang (tools/fuzz).
option(FUZZ "Offer the fuzzers" OFF)
if(FUZZ)
  file(GLOB fuzz_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/engine/core/*.cpp
                                           ${CMAKE_SOURCE_DIR}/framework/data/json*.cpp
                                           ${CMAKE_SOURCE_DIR}/net/net_packing*.cpp)
  list(REMOVE_ITEM fuzz_sources ${CMAKE_SOURCE_DIR}/engine/core/stopwatch.cpp)  # not for clang 14
  foreach(source engine/platform/crypto framework/core/reflection framework/data/value_convert
                 framework/data/digit_substitution framework/storage/cipher
                 framework/storage/dh_key_exchange net/byte_queue net/net_message net/sproto
                 tests/net/fuzz_packing)
    list(APPEND fuzz_sources ${CMAKE_SOURCE_DIR}/${source}.cpp)
  endforeach()
  add_library(fuzzed OBJECT EXCLUDE_FROM_ALL ${fuzz_sources})
  target_link_libraries(fuzzed PUBLIC PkgConfig::ENGINE_LIBS Threads::Threads)
  target_compile_options(fuzzed PUBLIC -O1 -g -w -fsanitize=fuzzer-no-link,address,undefined
                                       -fno-sanitize-recover=undefined)
  foreach(packing json text sproto)
    add_executable(fuzz_${packing} EXCLUDE_FROM_ALL tools/fuzzers/main.cpp)
    target_compile_definitions(fuzz_${packing} PRIVATE PACKING="${packing}")
    target_link_libraries(fuzz_${packing} PRIVATE fuzzed)
    target_link_options(fuzz_${packing} PRIVATE -fsanitize=fuzzer,address,undefined)
  endforeach()
endif()
