set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_EXTENSIONS OFF)
add_compile_options(-Wall -Wextra -Werror -Wno-deprecated-declarations -Wno-missing-field-initializers
  -ffp-contract=off)  # races have identical results on every machine
add_link_options(-fuse-ld=lld-19 -Wl,--as-needed)

# Replaces a list of sources with a single one that includes them all. Such builds are three times as fast for players
# and checks, but slower after an edit, so `dev` does without. CMake's own unity builds contain absolute paths, so work
# trees couldn't share them in the compiler cache.
function(rv_join list unit)
  if(NOT RV_JOIN_SOURCES)
    return()
  endif()
  foreach(source IN LISTS ${list})
    cmake_path(RELATIVE_PATH source)
    string(APPEND text "#include \"${source}\"\n")
  endforeach()
  file(CONFIGURE OUTPUT joined/${unit}.cpp CONTENT "${text}")  # only writes changes
  set(${list} ${CMAKE_BINARY_DIR}/joined/${unit}.cpp PARENT_SCOPE)
endfunction()

# Flags for code that doesn't have to be fast: they save a quarter of its build time. With -O2, a step of a race would
# take 0.16 instead of 0.17 ms, and the game would start no faster.
set(RV_BUILT_QUICKLY -O1 -mllvm -inline-threshold=25)
if(RV_SANITIZE)
  add_compile_options(-fsanitize=${RV_SANITIZE} -fno-sanitize=null,alignment,vptr,object-size
    -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${RV_SANITIZE})
endif()

# All work trees share one compiler cache, so nothing that is hashed or stored may contain a tree's path.
set(CMAKE_CXX_COMPILER_LAUNCHER /usr/bin/env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
  CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_MAXSIZE=20G ccache)
add_compile_options(-ffile-compilation-dir=. -ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)

# The include folders and libraries of every module.
add_library(rv_base INTERFACE)
target_include_directories(rv_base INTERFACE ${CMAKE_SOURCE_DIR})
target_compile_definitions(rv_base INTERFACE GLM_FORCE_LEFT_HANDED GLM_FORCE_RADIANS GLM_ENABLE_EXPERIMENTAL)
find_package(PkgConfig REQUIRED)
pkg_check_modules(libraries REQUIRED IMPORTED_TARGET fmt glm nlohmann_json sdl2 epoxy freetype2 harfbuzz openal flac
  libwebp libenet libcurl libcrypto zlib libzstd pugixml re2 bullet stb)
find_package(SQLiteCpp REQUIRED)
find_path(recast_headers Recast.h PATH_SUFFIXES recastnavigation REQUIRED)
target_include_directories(rv_base SYSTEM INTERFACE ${recast_headers})
target_link_libraries(rv_base INTERFACE PkgConfig::libraries SQLiteCpp Detour Recast)
set(CMAKE_ENABLE_EXPORTS ON)  # for function names in logged call stacks

function(rv_precompile name)  # only library headers, never our own
  add_library(${name} OBJECT cmake/pch.cpp)  # contains only a comment
  target_link_libraries(${name} PRIVATE rv_base)
  target_precompile_headers(${name} PRIVATE ${ARGN})
  set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "")  # contains absolute paths, so it can't be cached
  # ccache hashes this checksum of the headers' text and macros instead of the precompiled file.
  list(TRANSFORM ARGN REPLACE "(.+)" "#include \\1\n")
  string(CONCAT text ${ARGN})
  file(CONFIGURE OUTPUT ${name}.hpp CONTENT "${text}")
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 -E -P -dD -x c++ -DGLM_FORCE_LEFT_HANDED -DGLM_FORCE_RADIANS
    ${libraries_CFLAGS} ${CMAKE_BINARY_DIR}/${name}.hpp OUTPUT_VARIABLE text COMMAND_ERROR_IS_FATAL ANY)
  string(SHA256 sum "${text}")
  set(file ${CMAKE_BINARY_DIR}/CMakeFiles/${name}.dir/cmake_pch.hxx.pch)
  file(CONFIGURE OUTPUT ${file}.sum CONTENT ${sum})
  set_source_files_properties(${CMAKE_BINARY_DIR}/CMakeFiles/${name}.dir/cmake_pch.hxx.cxx
    PROPERTIES OBJECT_DEPENDS ${file}.sum)
  # Ninja would keep the file after an update of Debian, because new headers and compilers may be dated earlier.
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -cc1 -x c++ -std=c++20 -verify-pch ${file}
    RESULT_VARIABLE outdated ERROR_QUIET)
  if(outdated)
    file(REMOVE ${file})
  endif()
endfunction()
set(common <algorithm> <array> <chrono> <cmath> <coroutine> <cstdint> <cstring> <deque> <filesystem> <functional> <map>
  <memory> <mutex> <optional> <set> <span> <sstream> <string> <string_view> <thread> <typeindex> <unordered_map> <variant>
  <vector> <fmt/format.h> <glm/glm.hpp> <glm/gtc/matrix_transform.hpp> <glm/gtc/quaternion.hpp> <nlohmann/json.hpp>)
rv_precompile(rv_pch ${common})
rv_precompile(rv_pch_tests ${common} <gtest/gtest.h>)
