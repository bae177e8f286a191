# Runs during "cmake --install": only then is it known where the program will be.
get_filename_component(prefix "${CMAKE_INSTALL_PREFIX}" ABSOLUTE)
set(program "${prefix}/bin/kova")
set(share "$ENV{DESTDIR}${prefix}/share")

foreach(place applications/kova.desktop systemd/user/kova-refresh.service systemd/user/kova-kiosk.service)
  get_filename_component(name ${place} NAME)
  message(STATUS "Installing: ${share}/${place}")
  configure_file("${CMAKE_CURRENT_LIST_DIR}/${name}.in" "${share}/${place}" @ONLY)
  list(APPEND CMAKE_INSTALL_MANIFEST_FILES "${prefix}/share/${place}")
endforeach()

if("$ENV{DESTDIR}" STREQUAL "")  # else a package manager does this
  execute_process(COMMAND update-mime-database "${share}/mime")
  execute_process(COMMAND update-desktop-database "${share}/applications")
endif()
