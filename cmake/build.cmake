set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_EXTENSIONS OFF)
add_compile_options(-Wall -Wextra -Werror -Wno-deprecated-declarations -Wno-missing-field-initializers
  -ffp-contract=off)  # the same race on every machine, to the last digit
add_link_options(-fuse-ld=lld-19)
# Joined files build three times as fast for players and checks. After an edit single ones do, so `dev` has them.
# A folder is joined whole: if it were cut, a new file would move the cuts, and names of other files would collide.
if(NOT CMAKE_BINARY_DIR MATCHES "/dev$")
  set(CMAKE_UNITY_BUILD ON)
  set(CMAKE_UNITY_BUILD_BATCH_SIZE 0)  # no limit
endif()
set(RV_BUILT_QUICKLY -O1 -mllvm -inline-threshold=25)  # for code that needs a quarter less to build than to be fast
if(RV_SANITIZE)
  add_compile_options(-fsanitize=${RV_SANITIZE} -fno-sanitize=null,alignment,vptr,object-size
    -fno-sanitize-recover=all -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${RV_SANITIZE})
endif()

# One compiler cache for all work trees: nothing hashed or stored may hold a tree's path.
set(CMAKE_CXX_COMPILER_LAUNCHER /usr/bin/env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1
  CCACHE_DEPEND=1 CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_MAXSIZE=20G ccache)
add_compile_options(-ffile-compilation-dir=. -ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)

# What every module may include and link.
add_library(rv_base INTERFACE)
target_include_directories(rv_base INTERFACE ${CMAKE_SOURCE_DIR})
target_include_directories(rv_base SYSTEM INTERFACE
  /usr/include/SDL2 /usr/include/bullet /usr/include/recastnavigation /usr/include/freetype2 /usr/include/harfbuzz
  /usr/include/stb /usr/include/AL)
target_compile_definitions(rv_base INTERFACE GLM_FORCE_LEFT_HANDED GLM_FORCE_RADIANS GLM_ENABLE_EXPERIMENTAL)
target_link_libraries(rv_base INTERFACE fmt SDL2 epoxy freetype harfbuzz openal FLAC webp enet curl crypto z zstd pugixml
  re2 SQLiteCpp sqlite3 BulletDynamics BulletCollision LinearMath Detour Recast)
set(CMAKE_ENABLE_EXPORTS ON)  # call stacks in the log have names

function(rv_precompile name)  # library headers only, never our own
  add_library(${name} OBJECT cmake/pch.cpp)  # a file with one comment
  target_link_libraries(${name} PRIVATE rv_base)
  target_precompile_headers(${name} PRIVATE ${ARGN})
  set_target_properties(${name} PROPERTIES CXX_COMPILER_LAUNCHER "")  # holds full paths: not from the cache
  # ccache hashes this sum of the headers' text instead of the precompiled file
  list(TRANSFORM ARGN REPLACE "(.+)" "#include \\1\n")
  string(CONCAT text ${ARGN})
  file(CONFIGURE OUTPUT ${name}.hpp CONTENT "${text}")
  execute_process(COMMAND ${CMAKE_CXX_COMPILER} -std=c++20 -E -P -x c++ -DGLM_FORCE_LEFT_HANDED -DGLM_FORCE_RADIANS
    ${CMAKE_BINARY_DIR}/${name}.hpp OUTPUT_VARIABLE text COMMAND_ERROR_IS_FATAL ANY)
  string(SHA256 sum "${text}")
  file(CONFIGURE OUTPUT CMakeFiles/${name}.dir/cmake_pch.hxx.pch.sum CONTENT ${sum})
endfunction()
set(common <algorithm> <array> <chrono> <cmath> <coroutine> <cstdint> <cstring> <deque> <filesystem> <functional> <map>
  <memory> <mutex> <optional> <set> <span> <sstream> <string> <string_view> <thread> <typeindex> <unordered_map> <variant>
  <vector> <fmt/format.h> <glm/glm.hpp> <glm/gtc/matrix_transform.hpp> <glm/gtc/quaternion.hpp> <nlohmann/json.hpp>)
rv_precompile(rv_pch ${common})
rv_precompile(rv_pch_tests ${common} <gtest/gtest.h>)
