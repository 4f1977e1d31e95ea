# The program behind ./bench. Only a plain build measures anything, so there is none with sanitizers.
if(NOT SANITIZE)
  find_package(benchmark REQUIRED)
  file(GLOB bench_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/benchmarks/*.cpp)
  add_executable(bench EXCLUDE_FROM_ALL ${bench_sources}
                                        ${CMAKE_SOURCE_DIR}/tests/support/careful_player.cpp
                                        ${CMAKE_SOURCE_DIR}/tests/support/shipped_game.cpp)
  target_link_libraries(bench PRIVATE ${LINK_LIBS} benchmark::benchmark)
  target_compile_definitions(bench PRIVATE SOURCE_DIR="${CMAKE_SOURCE_DIR}")
  add_dependencies(bench assets quillmere)
endif()
