# Tests that play the real game. `ctest` lists and runs them like all others.
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/played)  # for logs and screenshots
function(add_played_test name processors)
  set(memory glibc.malloc.hugetlb=1:glibc.malloc.perturb=165)  # as in ./play, but also overwrites freed memory
  add_test(NAME ${name} COMMAND env GLIBC_TUNABLES=${memory} ${ARGN} WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
  set_tests_properties(${name} PROPERTIES FIXTURES_REQUIRED game PROCESSORS ${processors} TIMEOUT 1200)
endfunction()
add_test(NAME build_game COMMAND env tools/build.sh release rovanta WORKING_DIRECTORY ${CMAKE_SOURCE_DIR})
set_tests_properties(build_game PROPERTIES FIXTURES_SETUP game)  # `ctest` runs it before all tests that play

cmake_path(GET CMAKE_BINARY_DIR FILENAME preset)
file(GLOB_RECURSE scripts RELATIVE ${CMAKE_SOURCE_DIR} CONFIGURE_DEPENDS tests/play/[^.]*.play)
# Leaves out scripts that other tests start, and three in together/ that are only played by hand.
list(FILTER scripts EXCLUDE REGEX
  "[.][2-9][a-z]?[.]play$|_guest[.]|play/(killed|installed)/|together/(crowd|friends|city)[.]")
foreach(script IN LISTS scripts)
  string(REGEX REPLACE "tests/(.+)[.]play" "\\1" name ${script})
  if(script MATCHES /together/)  # two games, which mostly wait
    add_played_test(${name} 1 tests/play.sh release ${script} --pace real)
  elseif(NOT script MATCHES /tester/)
    add_played_test(${name} 2 tests/play.sh release ${script})
  elseif(RV_TESTER)
    add_played_test(${name} 2 tests/play.sh ${preset} ${script})
  endif()
endforeach()
add_played_test(package 2 tests/package.sh)
add_played_test(killed 4 TIMES=4 tests/killed.sh free_basket crowd_chest deal event_entry)  # instead of fifty times
add_played_test(killed_first_hour 2 tests/killed_first_hour.sh 7)
foreach(seed 7 8 9)
  add_played_test(stories/${seed} 1 TMPDIR=${CMAKE_SOURCE_DIR}/build/release/played tests/stories.py 1 ${seed})
endforeach()
