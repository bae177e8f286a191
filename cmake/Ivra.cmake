# The kinds of target: ivra_library, ivra_program, ivra_test and ivra_benchmarks.
# Folders and link lines keep their dotted names. Real target names have "_" instead: Qt's QML tools cut at a dot.

function(_ivra_compile target headers)
  set_target_properties(${target} PROPERTIES AUTOMOC ON AUTOMOC_EXECUTABLE ${CMAKE_SOURCE_DIR}/cmake/moc)
  # moc runs again only when a file that it knows has changed. New files arrive by configuring, so start afresh then.
  file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
  target_precompile_headers(${target} REUSE_FROM Ivra_${headers}Headers)
endfunction()

# The targets of our own libraries among ARGN, with all that they link in turn.
function(_ivra_reachable result)
  set(found "")
  foreach(name IN LISTS ARGN)
    string(REPLACE "." "_" target ${name})
    if(name MATCHES "^Ivra\\.")
      get_target_property(below ${target} IVRA_REACHABLE)
      list(APPEND found ${below})
    endif()
  endforeach()
  list(REMOVE_DUPLICATES found)
  set(${result} ${found} PARENT_SCOPE)
endfunction()

function(_ivra_qml_module target name dir code assets imports links)
  file(GLOB_RECURSE qml CONFIGURE_DEPENDS ${dir}/*.qml ${dir}/*.js)
  foreach(file IN LISTS qml assets)
    file(RELATIVE_PATH alias ${dir} ${file})
    set_source_files_properties(${file} PROPERTIES QT_RESOURCE_ALIAS ${alias})
  endforeach()
  foreach(file IN LISTS qml)
    file(STRINGS ${file} singleton REGEX "^pragma Singleton")
    if(singleton)
      set_source_files_properties(${file} PROPERTIES QT_QML_SINGLETON_TYPE ON)
    endif()
  endforeach()
  _ivra_reachable(libraries ${links})
  foreach(library IN LISTS libraries)  # else the QML linter knows none of their C++ types
    if(TARGET ${library}plugin)
      string(REPLACE "_" "." module ${library})
      list(APPEND modules ${module})
    endif()
  endforeach()
  # Views only bind and forward: byte code is quick enough, and builds far sooner than generated C++.
  set_target_properties(${target} PROPERTIES QT_QMLCACHEGEN_ARGUMENTS --only-bytecode)
  qt_add_qml_module(${target} URI ${name} VERSION 1.0 RESOURCE_PREFIX / SOURCES ${code}
    QML_FILES ${qml} RESOURCES ${assets} IMPORTS ${imports} DEPENDENCIES QtQuick ${modules})
  add_dependencies(all_qmltyperegistrations ${target}_tooling)  # else the linter may look before the files are there
  _ivra_compile(${target}plugin Quick)
  foreach(file IN LISTS code)  # the generated type registration includes headers by their bare names
    cmake_path(GET file PARENT_PATH folder)
    list(APPEND folders ${folder})
  endforeach()
  list(REMOVE_DUPLICATES folders)
  string(TOLOWER ${target} prefix)  # for that file alone, so that a new folder does not rebuild the library
  set_source_files_properties(${CMAKE_CURRENT_BINARY_DIR}/${prefix}_qmltyperegistrations.cpp
    PROPERTIES INCLUDE_DIRECTORIES "${folders}")
endfunction()

# A static library of all C++ files in the folder (or in DIR, without the folders of EXCLUDE). Its pictures, sounds,
# pages, tables and JSON files become resources under its name: ":/Ivra/Core/Rules.json". With QML it is that module too.
# The texts in its Strings/ lie together with those of all libraries, where `Res` finds them.
# FOLDERS lists the library's folders of code from the ground up: each may include only itself and those before it.
function(ivra_library name)
  cmake_parse_arguments(A "QML" "DIR" "LINK;IMPORTS;EXCLUDE;FOLDERS" ${ARGN})
  string(REPLACE "." "_" target ${name})
  set(dir ${CMAKE_CURRENT_SOURCE_DIR})
  if(A_DIR)
    string(APPEND dir /${A_DIR})
  endif()
  file(GLOB_RECURSE code CONFIGURE_DEPENDS ${dir}/*.cpp ${dir}/*.h)
  file(GLOB_RECURSE assets CONFIGURE_DEPENDS ${dir}/*.svg ${dir}/*.png ${dir}/*.jpg ${dir}/*.json ${dir}/*.tsv
    ${dir}/*.wav ${dir}/*.html)
  file(GLOB texts CONFIGURE_DEPENDS ${dir}/Strings/*.json)
  list(REMOVE_ITEM assets ${texts})
  foreach(folder IN LISTS A_EXCLUDE)
    list(FILTER code EXCLUDE REGEX "^${dir}/${folder}/")
    list(FILTER assets EXCLUDE REGEX "^${dir}/${folder}/")
  endforeach()

  qt_add_library(${target} STATIC)
  add_library(${name} ALIAS ${target})
  target_include_directories(${target} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${target} PUBLIC ${A_LINK})
  if(A_QML)
    _ivra_compile(${target} Quick)
    _ivra_qml_module(${target} ${name} ${dir} "${code}" "${assets}" "${A_IMPORTS}" "${A_LINK}")
  else()
    _ivra_compile(${target} Plain)
    target_sources(${target} PRIVATE ${code})
    qt_extract_metatypes(${target})  # tells the QML modules above of base classes here
    if(assets)
      string(REPLACE "." "/" prefix /${name})
      qt_add_resources(${target} ${target}_assets PREFIX ${prefix} BASE ${dir} FILES ${assets})
    endif()
  endif()

  if(texts)
    qt_add_resources(${target} ${target}_texts PREFIX /Ivra/Strings/${name} BASE ${dir}/Strings FILES ${texts})
  endif()

  _ivra_reachable(below ${A_LINK})
  file(RELATIVE_PATH folder ${CMAKE_SOURCE_DIR}/src ${dir})
  set_target_properties(${target} PROPERTIES IVRA_REACHABLE "${target};${below}" IVRA_FOLDER ${folder})
  list(TRANSFORM below REPLACE ".+" "$<TARGET_PROPERTY:\\0,IVRA_FOLDER>")
  list(JOIN below " " known)
  set_property(GLOBAL APPEND_STRING PROPERTY IVRA_LAYERS "${folder} ${known}\n")
  if(A_FOLDERS)
    list(JOIN A_FOLDERS " " order)
    set_property(GLOBAL APPEND_STRING PROPERTY IVRA_LAYERS "${folder}/ ${order}\n")
  endif()
endfunction()

# A module of SOURCES that `library` loads at first use (Engines.h). Programs find it by their run path.
function(ivra_engine library name)
  cmake_parse_arguments(A "" "" "SOURCES;LINK" ${ARGN})
  string(REPLACE "." "_" target ${library})
  add_library(Ivra${name} MODULE ${A_SOURCES})
  set_target_properties(Ivra${name} PROPERTIES LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/engines INSTALL_RPATH "")
  target_include_directories(Ivra${name} PRIVATE ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(Ivra${name} PRIVATE Ivra_EngineVersion Qt6::Gui ${A_LINK})
  add_dependencies(${target} Ivra${name})
  install(TARGETS Ivra${name} DESTINATION lib/kova)
endfunction()

# Makes the link lines of the libraries declared so far binding for their includes.
function(ivra_check_includes)
  get_property(layers GLOBAL PROPERTY IVRA_LAYERS)
  file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/layers.txt CONTENT "${layers}")
  add_custom_target(check_includes ALL ${CMAKE_SOURCE_DIR}/cmake/check-includes ${CMAKE_BINARY_DIR}/layers.txt)
endfunction()

# A program of SOURCES. It gets the QML modules of all libraries that it links, also through others.
function(ivra_program name)
  cmake_parse_arguments(A "" "HEADERS" "SOURCES;LINK" ${ARGN})
  add_executable(${name} ${A_SOURCES})
  _ivra_compile(${name} ${A_HEADERS})
  # What is installed needs BUILD_WITH_INSTALL_RPATH too. Else CMake ends the path with a colon, to change it later, and
  # that lets the program load libraries from whatever folder it is started in.
  set_target_properties(${name} PROPERTIES
    BUILD_RPATH ${CMAKE_BINARY_DIR}/engines
    INSTALL_RPATH "$ORIGIN/../lib/kova;$ORIGIN/engines"
  )
  target_link_libraries(${name} PRIVATE ${A_LINK})
  _ivra_reachable(libraries ${A_LINK})
  foreach(library IN LISTS libraries)
    if(TARGET ${library}plugin)
      target_link_libraries(${name} PRIVATE ${library}plugin)
    endif()
  endforeach()
endfunction()

# A test program of the folder's files. With GUI it gets a display of its own; SHARDS runs it in parts side by side.
function(ivra_test name)
  cmake_parse_arguments(A "GUI" "SHARDS" "LINK" ${ARGN})
  file(GLOB_RECURSE code CONFIGURE_DEPENDS *.cpp *.h)
  ivra_program(${name} HEADERS Test SOURCES ${code} ${CMAKE_SOURCE_DIR}/tests/Support/Main/Main.cpp
    LINK Ivra.TestSupport ${A_LINK})
  set_target_properties(${name} PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/tests/bin)
  set(command $<TARGET_FILE:${name}>)
  if(A_GUI)
    target_compile_definitions(${name} PRIVATE IVRA_TEST_GUI)
    list(PREPEND command ${CMAKE_SOURCE_DIR}/tools/display)
  endif()
  if(NOT A_SHARDS)
    add_test(NAME ${name} COMMAND ${command})
    return()
  endif()
  foreach(number RANGE 1 ${A_SHARDS})
    math(EXPR index "${number} - 1")
    add_test(NAME ${name}.${number} COMMAND ${command})
    set_tests_properties(${name}.${number} PROPERTIES
      ENVIRONMENT "GTEST_TOTAL_SHARDS=${A_SHARDS};GTEST_SHARD_INDEX=${index}")
  endforeach()
endfunction()

# One program <Name>Benchmark for each <Name>.cpp in the folder.
function(ivra_benchmarks)
  cmake_parse_arguments(A "" "" "LINK" ${ARGN})
  file(GLOB files CONFIGURE_DEPENDS *.cpp)
  foreach(file IN LISTS files)
    cmake_path(GET file STEM name)
    ivra_program(${name}Benchmark HEADERS Plain SOURCES ${file} LINK Ivra.BenchmarkSupport ${A_LINK})
    set_target_properties(${name}Benchmark PROPERTIES RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/benchmarks)
    add_dependencies(benchmarks ${name}Benchmark)
  endforeach()
endfunction()

# Adds every folder here whose name begins with "Ivra.": a new test or benchmark folder needs no line in a list.
macro(ivra_add_subdirectories)
  file(GLOB lists CONFIGURE_DEPENDS Ivra.*/CMakeLists.txt)
  foreach(list IN LISTS lists)
    cmake_path(GET list PARENT_PATH folder)
    add_subdirectory(${folder})
  endforeach()
endmacro()

# Compiles shaders for OpenGL and Vulkan, into the resources ":/Ivra/Shaders/<file name>.qsb" of a library.
# Files that these shaders include are listed too, and end in ".glsl".
function(ivra_shaders name)
  string(REPLACE "." "_" target ${name})
  find_program(IVRA_QSB qsb HINTS ${QT6_INSTALL_PREFIX}/${QT6_INSTALL_BINS} REQUIRED)
  set(shaders ${ARGN})
  list(FILTER shaders EXCLUDE REGEX "\\.glsl$")
  foreach(source IN LISTS shaders)
    cmake_path(GET source FILENAME file)
    set(baked ${CMAKE_CURRENT_BINARY_DIR}/${file}.qsb)
    add_custom_command(OUTPUT ${baked} DEPENDS ${ARGN} VERBATIM
      COMMAND ${IVRA_QSB} --batchable --glsl "300 es,120,150" -o ${baked} ${CMAKE_CURRENT_SOURCE_DIR}/${source})
    list(APPEND files ${baked})
  endforeach()
  qt_add_resources(${target} ${target}_shaders PREFIX /Ivra/Shaders BASE ${CMAKE_CURRENT_BINARY_DIR} FILES ${files})
endfunction()
