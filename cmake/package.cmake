# Defines what players get. `cmake --install build/release` installs it, `./package` builds a Debian package.
install(TARGETS rovanta DESTINATION lib/rovanta)  # finds its content next to itself
install(DIRECTORY ${CMAKE_BINARY_DIR}/content DESTINATION lib/rovanta
  PATTERN ".*" EXCLUDE PATTERN "courses.*" EXCLUDE)  # only for developers
install(PROGRAMS $<TARGET_FILE:tool_sounds> DESTINATION lib/rovanta)  # for debian/postinst
file(CREATE_LINK ../lib/rovanta/rovanta ${CMAKE_BINARY_DIR}/command SYMBOLIC)
install(FILES ${CMAKE_BINARY_DIR}/command DESTINATION bin RENAME rovanta)
# The licences of the libraries that are part of the program. The fonts have theirs next to them.
install(CODE "execute_process(WORKING_DIRECTORY /usr/share/doc OUTPUT_FILE \"${CMAKE_BINARY_DIR}/copyright\"
  COMMAND cat libglm-dev/copyright libsqlitecpp-dev/copyright libstb-dev/copyright libtsl-ordered-map-dev/copyright
    nlohmann-json3-dev/copyright COMMAND_ERROR_IS_FATAL ANY)")
install(FILES ${CMAKE_BINARY_DIR}/copyright DESTINATION share/doc/rovanta)
install(FILES cmake/rovanta.desktop DESTINATION share/applications)
install(FILES ${CMAKE_BINARY_DIR}/content/pictures/icon.png DESTINATION share/icons/hicolor/256x256/apps
  RENAME rovanta.png)

set(CPACK_GENERATOR DEB)
set(CPACK_STRIP_FILES ON)
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_INSTALL_DEFAULT_DIRECTORY_PERMISSIONS OWNER_READ OWNER_WRITE OWNER_EXECUTE GROUP_READ GROUP_EXECUTE
  WORLD_READ WORLD_EXECUTE)  # otherwise they depend on the umask
file(STRINGS engine/platform/Device.h version REGEX "string version = ")
string(REGEX MATCH "[0-9.]+" CPACK_PACKAGE_VERSION "${version}")
if(NOT CPACK_PACKAGE_VERSION)
  message(FATAL_ERROR "engine/platform/Device.h does not contain the version")
endif()
# Otherwise apt would think that a fixed package is already installed.
string(TIMESTAMP CPACK_DEBIAN_PACKAGE_RELEASE "%Y%m%d%H%M" UTC)
set(CPACK_PACKAGE_CONTACT "Rovanta <support@rovanta.test>")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "race through a sunny city and collect cars")
set(CPACK_PACKAGE_DESCRIPTION "Missions, live races and a garage to fill; and Feast Lane, a card game.")
set(CPACK_PRE_BUILD_SCRIPTS ${CMAKE_SOURCE_DIR}/cmake/depends.cmake ${CMAKE_SOURCE_DIR}/cmake/smaller.cmake)
set(CPACK_DEBIAN_PACKAGE_CONTROL_EXTRA ${CMAKE_SOURCE_DIR}/cmake/debian/postinst ${CMAKE_SOURCE_DIR}/cmake/debian/prerm)
set(CPACK_DEBIAN_FILE_NAME rovanta_${CPACK_PACKAGE_VERSION}_amd64.deb)
set(CPACK_DEBIAN_PACKAGE_SECTION games)
set(CPACK_DEBIAN_PACKAGE_RECOMMENDS xdg-utils)
set(CPACK_DEBIAN_COMPRESSION_TYPE zstd)
include(CPack)
