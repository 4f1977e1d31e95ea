# A server to play with: for tools/game-server, and for walk-throughs.
file(GLOB server_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/server/*.cpp)
add_executable(game_server ${server_sources})
target_link_libraries(game_server PRIVATE ${LINK_LIBS})
set_source_files_properties(${CMAKE_SOURCE_DIR}/tools/server/main.cpp
                            PROPERTIES COMPILE_DEFINITIONS REPOSITORY="${CMAKE_SOURCE_DIR}")
