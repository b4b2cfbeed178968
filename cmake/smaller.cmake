# Removes the files that debian/postinst generates on the player's machine.
set(content ${CPACK_TEMPORARY_DIRECTORY}/usr/lib/rovanta/content)
file(REMOVE_RECURSE ${content}/sounds ${content}/templates/engines)
