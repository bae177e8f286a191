# How everything is compiled: language, warnings, sanitizers, and what keeps the build quick.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Debug)
endif()
set(CMAKE_CXX_FLAGS_DEBUG -g1)  # lines for backtraces; half the size of -g
set(CMAKE_CXX_FLAGS_RELEASE "-O2 -DNDEBUG")
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(IVRA_SANITIZE "" CACHE STRING "Sanitizers, for example address,undefined")

add_compile_definitions(QT_NO_CAST_FROM_BYTEARRAY QT_NO_FOREACH QT_NO_KEYWORDS QT_DISABLE_DEPRECATED_BEFORE=0x060400)
add_compile_options(-Werror -Wall -Wextra -Wnon-virtual-dtor -Woverloaded-virtual -Wimplicit-fallthrough -Wshadow
  -Wconversion -Wno-sign-conversion -Wold-style-cast -Wextra-semi -Wsuggest-override
  -Wno-missing-designated-field-initializers "SHELL:-Xclang -fno-pch-timestamp")
if(Qt6_VERSION VERSION_GREATER_EQUAL 6.5)  # else it recommends names that our oldest, Qt 6.4, doesn't have
  add_compile_definitions(QT_DEPRECATED_WARNINGS_SINCE=0x060400)
endif()
add_link_options(-fuse-ld=mold)
if(IVRA_SANITIZE)
  # No "vptr": items of the web engine have no type information that it could check.
  add_compile_options(-fsanitize=${IVRA_SANITIZE} -fno-sanitize=vptr -fno-sanitize-recover=undefined
    -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${IVRA_SANITIZE})
endif()

set(QT_NO_SHOW_OLD_POLICY_WARNINGS ON)  # later versions of Qt would ask about each QML module
qt_standard_project_setup()
set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_SOURCE_DIR}/cmake/compile)
set(CMAKE_AUTOMOC OFF)  # on for our own targets only, not for Qt's dozens of helper targets
set(CMAKE_AUTOUIC OFF)
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)  # moc need not wait for the libraries below
set(CMAKE_OPTIMIZE_DEPENDENCIES ON)    # nor does compiling
set(CMAKE_CXX_ARCHIVE_CREATE "<CMAKE_AR> qcT <TARGET> <LINK_FLAGS> <OBJECTS>")  # thin: lists the objects
set(QT_QML_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/qml)  # one import path for qmllint and tools
# Else the definitions hold the build folder's path, and no two clones share the compiler cache.
set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)

# The precompiled headers cmake/headers/<set>.h, shared by all targets of a kind.
function(ivra_header_set set)
  qt_add_library(Ivra_${set}Headers STATIC ${CMAKE_SOURCE_DIR}/cmake/headers/Empty.cpp)
  target_link_libraries(Ivra_${set}Headers PUBLIC ${ARGN})
  target_precompile_headers(Ivra_${set}Headers PRIVATE ${CMAKE_SOURCE_DIR}/cmake/headers/${set}.h)
endfunction()
ivra_header_set(Plain Qt6::Gui)
ivra_header_set(Quick Qt6::Quick)
ivra_header_set(Test Qt6::Gui GTest::gmock)
