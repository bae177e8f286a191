# The target "deb" makes a Debian package for other computers. It has what "cmake --install" copies.
set(CPACK_GENERATOR DEB)
set(CPACK_SET_DESTDIR ON)  # Desktop/Install.cmake writes where the program will be.
set(CPACK_INSTALL_PREFIX /usr)
set(CPACK_STRIP_FILES ON)
set(CPACK_PACKAGE_CONTACT Kovalis)
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "Present and work together on a touch display")
set(CPACK_DEBIAN_FILE_NAME DEB-DEFAULT)
set(CPACK_DEBIAN_PACKAGE_SECTION graphics)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)

# What it starts or loads by name.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS packages.txt)
file(READ ${CMAKE_SOURCE_DIR}/packages.txt packages)
string(REGEX MATCHALL "[^#\n]+#\\*" packages "${packages}")
string(REGEX MATCHALL "[a-z][^ ;#]+" packages "${packages}")
list(FILTER packages EXCLUDE REGEX "-dev$")
list(JOIN packages ", " CPACK_DEBIAN_PACKAGE_DEPENDS)

include(CPack)
add_custom_target(deb COMMAND sh -c "cpack -R $(./kova --version)" VERBATIM)
add_dependencies(deb kova)
