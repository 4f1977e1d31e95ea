# Each walk-through of tests/play is one entry: play/start. It begins with nothing saved, and leaves
# its pictures in the build folder.
file(GLOB walks CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/play/*.txt)
foreach(walk ${walks})
  get_filename_component(name ${walk} NAME_WE)
  add_test(NAME play/${name}
           COMMAND sh -c "rm -rf saves/$1 && exec ./quillmere --offscreen --lang en --seed 1 --data saves/$1 --walk \"$2\""
                   walk ${name} ${walk}
           WORKING_DIRECTORY ${CMAKE_BINARY_DIR})
  set_tests_properties(play/${name} PROPERTIES TIMEOUT 300)
endforeach()
