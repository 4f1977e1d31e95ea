# What the program finds in the folder assets/ beside it: our own files as they are, and what build
# steps make of them, of the icon package and of the font package.
set(ASSETS ${CMAKE_BINARY_DIR}/assets)
set(asset_stamps "")

# Programs that run during the build: plain and quick, whatever the preset.
function(build_tool name)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/tools/${name}/*.cpp)
  add_executable(${name}_tool ${sources})
  set_target_properties(${name}_tool PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tools)
  target_compile_options(${name}_tool PRIVATE -O2 -fno-sanitize=all)
  target_link_options(${name}_tool PRIVATE -fno-sanitize=all)
endfunction()

# What is taken as it is, each folder or file of assets/ by itself. Folders are copied whole, so that
# deleted files disappear.
file(GLOB parts RELATIVE ${CMAKE_SOURCE_DIR}/assets CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/*)
list(REMOVE_ITEM parts icons bundles Config)
foreach(part ${parts})
  set(source ${CMAKE_SOURCE_DIR}/assets/${part})
  set(files ${source})
  set(copy copy)
  if(IS_DIRECTORY ${source})
    file(GLOB_RECURSE files CONFIGURE_DEPENDS ${source}/*)
    set(copy copy_directory)
  endif()
  set(stamp ${CMAKE_BINARY_DIR}/stamps/${part})
  string(SHA1 names "${files}")  # a file less must count as a change too
  file(CONFIGURE OUTPUT ${stamp}.names CONTENT "${names}\n")
  add_custom_command(
    OUTPUT ${stamp}
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${ASSETS}/${part}
    COMMAND ${CMAKE_COMMAND} -E ${copy} ${source} ${ASSETS}/${part}
    COMMAND ${CMAKE_COMMAND} -E touch ${stamp}
    DEPENDS ${files} ${stamp}.names
    COMMENT "Copying assets/${part}"
    VERBATIM)
  list(APPEND asset_stamps ${stamp})
endforeach()

# Tables: those of the game's own making are enciphered. With -DENCODE_TABLES=ON all are compressed
# and enciphered, for a build whose tables nobody is to read (set `encoded` of the ConfigSystem too).
option(ENCODE_TABLES "Compress and encipher all configuration tables" OFF)
build_tool(tables)
file(GLOB table_tool_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/engine/core/*.cpp)
foreach(source engine/platform/files engine/platform/crypto engine/platform/compression
               framework/data/json framework/data/json_reader framework/data/json_writer
               framework/data/json_mapper framework/data/digit_substitution
               framework/data/table_codec framework/storage/cipher
               framework/storage/dh_key_exchange)
  list(APPEND table_tool_sources ${CMAKE_SOURCE_DIR}/${source}.cpp)
endforeach()
target_sources(tables_tool PRIVATE ${table_tool_sources})
target_link_libraries(tables_tool PRIVATE PkgConfig::ENGINE_LIBS Threads::Threads)
file(GLOB tables CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/Config/*)
set(settings ${CMAKE_SOURCE_DIR}/assets/settings.json)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/stamps/Config
  COMMAND tables_tool pack ${CMAKE_SOURCE_DIR}/assets/Config ${ASSETS}/Config ${settings}
          $<$<BOOL:${ENCODE_TABLES}>:encode>
  # The list of shipped bundles has the form of a table.
  COMMAND tables_tool pack ${CMAKE_SOURCE_DIR}/assets/Cache/__data.txt ${ASSETS}/Cache/__data.txt
          ${settings} $<$<BOOL:${ENCODE_TABLES}>:encode>
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/stamps/Config
  DEPENDS tables_tool ${tables} ${settings} ${CMAKE_BINARY_DIR}/stamps/Cache
  COMMENT "Packing the configuration tables"
  COMMAND_EXPAND_LISTS VERBATIM)
list(APPEND asset_stamps ${CMAKE_BINARY_DIR}/stamps/Config)

# Icons
execute_process(COMMAND ${CMAKE_SOURCE_DIR}/tools/icon-package OUTPUT_VARIABLE ICON_PACKAGE
                OUTPUT_STRIP_TRAILING_WHITESPACE RESULT_VARIABLE failed)
if(failed)
  message(FATAL_ERROR "The icon package is missing (see above).")
endif()
build_tool(icons)
file(GLOB icon_sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/icons/*)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/stamps/icons
  COMMAND icons_tool ${ICON_PACKAGE}/icons.json ${CMAKE_SOURCE_DIR}/assets/icons/icons.txt ${ASSETS}
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/stamps/icons
  DEPENDS icons_tool ${icon_sources}
  COMMENT "Taking the icons out of their package"
  VERBATIM)
list(APPEND asset_stamps ${CMAKE_BINARY_DIR}/stamps/icons)

# Bundles: a folder each
build_tool(bundles)
target_sources(bundles_tool PRIVATE ${CMAKE_SOURCE_DIR}/engine/scene/bundle_pack.cpp)
file(GLOB_RECURSE bundle_files CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/assets/bundles/*)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/stamps/bundles
  COMMAND ${CMAKE_COMMAND} -E rm -rf ${ASSETS}/AB
  COMMAND bundles_tool ${CMAKE_SOURCE_DIR}/assets/bundles ${ASSETS}/AB
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/stamps/bundles
  DEPENDS bundles_tool ${bundle_files}
  COMMENT "Packing the bundles"
  VERBATIM)
list(APPEND asset_stamps ${CMAKE_BINARY_DIR}/stamps/bundles)

# Sounds: notation and instruments are in the program that makes them.
build_tool(sounds)
add_custom_command(
  OUTPUT ${CMAKE_BINARY_DIR}/stamps/sounds
  COMMAND ${CMAKE_COMMAND} -E rm -rf ${ASSETS}/sound
  COMMAND sounds_tool ${ASSETS}/sound
  COMMAND ${CMAKE_COMMAND} -E touch ${CMAKE_BINARY_DIR}/stamps/sounds
  DEPENDS sounds_tool
  COMMENT "Playing the music and all other sounds into files"
  VERBATIM)
list(APPEND asset_stamps ${CMAKE_BINARY_DIR}/stamps/sounds)

# Fonts: too large to copy, so the folder holds links.
find_path(FONT_FOLDER LXGWWenKai-Regular.ttf
          HINTS /usr/share/fonts/truetype/lxgw-wenkai /usr/share/fonts/lxgw-wenkai
          DOC "Folder of the LXGW WenKai fonts")
if(NOT FONT_FOLDER)
  message(FATAL_ERROR "The font LXGW WenKai is missing. Install the package fonts-lxgw-wenkai "
                      "(tools/setup does) or name its folder with -DFONT_FOLDER=...")
endif()
file(MAKE_DIRECTORY ${ASSETS}/fonts)
file(CREATE_LINK ${FONT_FOLDER}/LXGWWenKai-Regular.ttf ${ASSETS}/fonts/regular.ttf SYMBOLIC)
find_file(BOLD_FONT NAMES LXGWWenKai-Bold.ttf LXGWWenKai-Medium.ttf  # newer versions have no Bold
          HINTS ${FONT_FOLDER} REQUIRED)
file(CREATE_LINK ${BOLD_FONT} ${ASSETS}/fonts/bold.ttf SYMBOLIC)

# Pinyin: the characters by their reading, compiled into the program
find_path(UNIHAN_FOLDER Unihan_Readings.txt.bz2 HINTS /usr/share/unicode
          DOC "Folder of the Unicode Han database")
if(NOT UNIHAN_FOLDER)
  message(FATAL_ERROR "The Unicode Han database is missing. Install the package unicode-data "
                      "(tools/setup does) or name its folder with -DUNIHAN_FOLDER=...")
endif()
build_tool(pinyin)
set(pinyin_table ${CMAKE_BINARY_DIR}/generated/pinyin_char_table.inc)
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/generated)
add_custom_command(
  OUTPUT ${pinyin_table}
  COMMAND sh -c "bzcat Unihan_OtherMappings.txt.bz2 Unihan_Readings.txt.bz2 | \"$0\" >\"$1\""
          $<TARGET_FILE:pinyin_tool> ${pinyin_table}
  WORKING_DIRECTORY ${UNIHAN_FOLDER}
  DEPENDS pinyin_tool
  COMMENT "Listing the characters by their pinyin"
  VERBATIM)
target_sources(framework PRIVATE ${pinyin_table})
target_include_directories(framework PRIVATE ${CMAKE_BINARY_DIR}/generated)

add_custom_target(assets ALL DEPENDS ${asset_stamps})

# Lists every id that a row, a template or the code refers to and no table has.
add_custom_target(check_tables
  COMMAND tables_tool check ${CMAKE_SOURCE_DIR} ${ASSETS}
  DEPENDS assets
  USES_TERMINAL VERBATIM)
add_dependencies(quillmere assets)
