# Finds the packages that the programs depend on. CPack could do this, too, but would search all content files.
file(WRITE ${CPACK_TEMPORARY_DIRECTORY}/../debian/control "")  # required by dpkg-shlibdeps
set(programs ${CPACK_TEMPORARY_DIRECTORY}/usr/lib/rovanta)
execute_process(COMMAND dpkg-shlibdeps -O ${programs}/rovanta ${programs}/tool_sounds
  WORKING_DIRECTORY ${CPACK_TEMPORARY_DIRECTORY}/.. OUTPUT_VARIABLE linked COMMAND_ERROR_IS_FATAL ANY)
string(REGEX REPLACE "^shlibs:Depends=|\n" "" linked "${linked}")
set(CPACK_DEBIAN_PACKAGE_DEPENDS "${linked}, libgl1, libegl1")  # the last two are loaded at run time
