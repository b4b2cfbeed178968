# Content is stored as text, and programs convert it into what the game loads. Each folder tools/NAME is such a program.
# Whenever the program or a file in content/NAME has changed, the build runs
#   tool_NAME <source>/content <build>/content
# It also copies all files of content/ there, unchanged. Presets without RV_BUILD_CONTENT link to the folder of
# `release` instead. To run tool_NAME with sanitizers, build and start it by hand.
# Files whose names begin with a dot are neither converted nor packaged, and changing them builds nothing: editors keep
# such files beside those that are being edited.
function(add_content_tools)
  set(out ${CMAKE_BINARY_DIR}/content)
  file(GLOB folders LIST_DIRECTORIES true CONFIGURE_DEPENDS tools/*)
  foreach(folder IN LISTS folders)
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/[^.]*.cpp)
    if(IS_DIRECTORY ${folder} AND sources)
      cmake_path(GET folder FILENAME name)
      rv_join(sources tool_${name})
      add_executable(tool_${name} EXCLUDE_FROM_ALL tools/main.cpp ${sources})
      target_link_libraries(tool_${name} PRIVATE rv_base rv_engine_base rv_engine_assets)
      target_precompile_headers(tool_${name} REUSE_FROM rv_pch)
      if(NOT name STREQUAL "cards")  # ray tracing takes minutes
        target_compile_options(tool_${name} PRIVATE ${RV_BUILT_QUICKLY})
      endif()
      file(GLOB_RECURSE inputs CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/${name}/[^.]*)
      if(EXISTS ${folder}/inputs)  # other content folders that it reads
        file(STRINGS ${folder}/inputs others)
        foreach(other IN LISTS others)
          file(GLOB_RECURSE more CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/${other}/[^.]*)
          list(APPEND inputs ${more})
        endforeach()
      endif()
      if(EXISTS ${folder}/after)  # other programs whose results it reads, or "texts" for all of content/
        file(STRINGS ${folder}/after others)
        foreach(other IN LISTS others)
          list(APPEND inputs ${out}/.${other})
        endforeach()
      endif()
      # Ninja only compares dates. Without this list, it would miss files that were renamed or deleted.
      file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/${name}_inputs.txt CONTENT "${inputs}" @ONLY)
      add_custom_command(OUTPUT ${out}/.${name}
        COMMAND tool_${name} ${CMAKE_SOURCE_DIR}/content ${out}
        COMMAND ${CMAKE_COMMAND} -E touch ${out}/.${name}
        DEPENDS tool_${name} ${inputs} ${CMAKE_BINARY_DIR}/${name}_inputs.txt COMMENT "content: ${name}" VERBATIM)
      list(APPEND stamps ${out}/.${name})
    endif()
  endforeach()
  file(GLOB_RECURSE texts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/content/[^.]*)
  add_custom_command(OUTPUT ${out}/.texts
    COMMAND cp -rT ${CMAKE_SOURCE_DIR}/content ${out}
    COMMAND ${CMAKE_COMMAND} -E touch ${out}/.texts
    DEPENDS ${texts} ${CMAKE_BINARY_DIR}/texts.txt COMMENT "content: texts" VERBATIM)
  if(RV_BUILD_CONTENT)
    # Files that have been deleted since the last time are removed from the build, too, and so are the pictures that
    # tool_art has drawn from them. Otherwise tests and packages would still use them.
    file(GLOB_RECURSE names RELATIVE ${CMAKE_SOURCE_DIR}/content ${CMAKE_SOURCE_DIR}/content/[^.]*)
    if(EXISTS ${CMAKE_BINARY_DIR}/texts.txt)
      file(STRINGS ${CMAKE_BINARY_DIR}/texts.txt deleted ENCODING UTF-8)
      list(REMOVE_ITEM deleted ${names})
      foreach(name IN LISTS deleted)
        string(REGEX REPLACE "^art/(.+)[.]json$" "pictures/\\1.webp" picture ${name})
        file(REMOVE ${out}/${name} ${out}/${picture})
      endforeach()
    endif()
    list(JOIN names "\n" names)
    file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/texts.txt CONTENT "${names}" @ONLY)  # only writes changes
    add_custom_target(content ALL DEPENDS ${out}/.texts ${stamps})
    return()
  endif()
  if(NOT IS_SYMLINK ${out})
    file(REMOVE_RECURSE ${out})
    file(CREATE_LINK ../release/content ${out} SYMBOLIC)
  endif()
  add_custom_target(content ALL COMMAND tools/build.sh release content WORKING_DIRECTORY ${CMAKE_SOURCE_DIR}
    USES_TERMINAL)
endfunction()
