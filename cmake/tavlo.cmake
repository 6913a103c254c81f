# The settings that all targets share, and the functions that a folder's CMakeLists.txt calls.

include(GoogleTest)
include(${CMAKE_CURRENT_LIST_DIR}/quick_build.cmake)

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_AUTOMOC ON)
set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF)
set(CMAKE_OPTIMIZE_DEPENDENCIES ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/bin)
set(QT_QML_OUTPUT_DIRECTORY ${PROJECT_BINARY_DIR}/qml)

add_compile_options(-fPIC -pthread -Wall -Wextra -Werror -Wno-missing-field-initializers)
# The standard library of GCC 12 warns about itself in every stable_sort.
add_compile_options(-Wno-deprecated-declarations)
add_link_options(-fuse-ld=lld)
if(TAVLO_SANITIZE)
  set(sanitizers -fsanitize=address,undefined -fno-sanitize=vptr,function
                 -fno-sanitize-recover=undefined)
  add_compile_options(${sanitizers} -g1 -fno-omit-frame-pointer)
  add_link_options(${sanitizers})
endif()

tavlo_precompile(program program.h)
tavlo_precompile(tests program.h tests.h)

add_custom_target(benchmarks)

# The files of the current folder that match the patterns, without its tests and benchmarks.
function(tavlo_glob result)
  file(GLOB_RECURSE found CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} ${ARGN})
  list(FILTER found EXCLUDE REGEX "^(tests|testing|bench)/|(^|/)main\\.cpp$")
  set(${result} ${found} PARENT_SCOPE)
endfunction()

# AUTOMOC doesn't see a header that is new in an old build folder, until its timestamp is gone.
function(tavlo_renew_moc target sources)
  set(known ${CMAKE_CURRENT_BINARY_DIR}/${target}_sources.txt)
  set(before "")
  if(EXISTS ${known})
    file(READ ${known} before)
  endif()
  if(NOT before STREQUAL sources)
    file(WRITE ${known} "${sources}")
    file(REMOVE ${CMAKE_CURRENT_BINARY_DIR}/${target}_autogen/timestamp)
  endif()
endfunction()

# tavlo_folder(<name> [QML <uri>] [USES <folder>...] [LIBRARIES <target>...]
#              [TESTS_USE <target>...])
#
# Makes the library tavlo_<name> of all C++ (and QML) files below the current folder, the program
# <name>_tests of tests/*.cpp, and a program of each bench/*.cpp. Tests and benchmarks also link
# TESTS_USE, for example tavlo_peers. Whoever links the library can import its QML module.
function(tavlo_folder name)
  cmake_parse_arguments(arg "" "QML" "USES;LIBRARIES;TESTS_USE" ${ARGN})
  set(target tavlo_${name})
  tavlo_glob(sources *.h *.cpp)
  add_library(${target} STATIC ${sources})
  tavlo_renew_moc(${target} "${sources}")
  cmake_path(GET CMAKE_CURRENT_SOURCE_DIR PARENT_PATH root)
  target_include_directories(${target} PUBLIC ${root})
  list(TRANSFORM arg_USES PREPEND tavlo_)
  target_link_libraries(${target} PUBLIC ${arg_USES} ${arg_LIBRARIES})
  if(arg_QML)
    tavlo_qml_module(${target} ${arg_QML} ${sources})
  endif()
  tavlo_use_precompiled(${target} program)
  if(root STREQUAL "${PROJECT_SOURCE_DIR}/src")
    tavlo_use_units(${target} ${root} ${sources})
  endif()

  file(GLOB tests CONFIGURE_DEPENDS tests/*.cpp tests/*.h)
  if(tests)
    tavlo_tests(${name} SOURCES ${tests} USES ${target} ${arg_TESTS_USE})
  endif()
  tavlo_benchmarks(${target} ${arg_TESTS_USE})
endfunction()

# Qt 6.4 describes Qt.callLater as a property, so qmllint objects to every call of it. The linter
# looks among our modules first, and finds a mended description there.
function(tavlo_describe_call_later)
  set(stock ${QT6_INSTALL_PREFIX}/${QT6_INSTALL_QML}/QtQml)
  file(READ ${stock}/plugins.qmltypes types)
  string(REGEX REPLACE "Property { name: \"callLater\"[^}]*}" "Method { name: \"callLater\" }"
         types "${types}")
  file(CONFIGURE OUTPUT ${QT_QML_OUTPUT_DIRECTORY}/QtQml/plugins.qmltypes CONTENT "${types}" @ONLY)
  file(COPY ${stock}/qmldir DESTINATION ${QT_QML_OUTPUT_DIRECTORY}/QtQml)
endfunction()
tavlo_describe_call_later()

# The QML modules of the folders that a target uses: qmllint must know where a C++ type comes from.
function(tavlo_modules_used_by target result)
  get_target_property(libraries ${target} LINK_LIBRARIES)
  list(FILTER libraries INCLUDE REGEX "^tavlo_")
  set(modules)
  foreach(library ${libraries})
    get_target_property(uri ${library} QT_QML_MODULE_URI)
    if(uri)
      list(APPEND modules ${uri})
    endif()
  endforeach()
  set(${result} ${modules} PARENT_SCOPE)
endfunction()

# QML files are known by their name alone, in whichever sub-folder they lie:
# qrc:/qt/qml/Tavlo/Ui/TButton.qml. A file with "pragma Singleton" is one.
function(tavlo_qml_module target uri)
  tavlo_glob(views *.qml)
  foreach(view ${views})
    cmake_path(GET view FILENAME alias)
    file(STRINGS ${view} singleton REGEX "^pragma Singleton")
    set_source_files_properties(${view} PROPERTIES QT_RESOURCE_ALIAS ${alias})
    if(singleton)
      set_source_files_properties(${view} PROPERTIES QT_QML_SINGLETON_TYPE TRUE)
    endif()
  endforeach()

  # The generated registration includes headers by their bare names.
  foreach(source ${ARGN})
    cmake_path(GET source PARENT_PATH folder)
    target_include_directories(${target} PRIVATE ${CMAKE_CURRENT_SOURCE_DIR}/${folder})
  endforeach()

  # The release carries its QML as byte code; the test build compiles it when it is loaded.
  set_target_properties(${target} PROPERTIES QT_QMLCACHEGEN_ARGUMENTS --only-bytecode)
  if(TAVLO_SANITIZE)
    set(compiled_when_loaded NO_CACHEGEN)
  endif()
  target_link_libraries(${target} PUBLIC Qt6::Quick)
  tavlo_modules_used_by(${target} used)
  qt_add_qml_module(${target} URI ${uri} VERSION 1.0 NO_PLUGIN ${compiled_when_loaded}
                    DEPENDENCIES QtQuick ${used} RESOURCE_PREFIX /qt/qml QML_FILES ${views})

  # Nothing refers to the registration, so the linker would leave it out of a program.
  string(REPLACE "." "_" symbol qml_register_types_${uri})
  file(CONFIGURE OUTPUT keep_types.cpp CONTENT "void ${symbol}();\nauto keep_${symbol} = ${symbol};\n")
  add_library(${target}_keep OBJECT ${CMAKE_CURRENT_BINARY_DIR}/keep_types.cpp)
  set_target_properties(${target}_keep PROPERTIES AUTOMOC OFF)
  target_link_libraries(${target} INTERFACE ${target}_keep $<TARGET_OBJECTS:${target}_keep>)
endfunction()

# tavlo_tests(<name> [PROGRAM <program>] SOURCES <file>... USES <target>... [ON_DISPLAY])
#
# The program <name>_tests. CTest runs each of its tests in a process of its own: offscreen, or
# with ON_DISPLAY in a virtual display with OpenGL, which keeps two cores busy.
function(tavlo_tests name)
  cmake_parse_arguments(arg "ON_DISPLAY" "PROGRAM" "SOURCES;USES" ${ARGN})
  set(program ${name}_tests)
  if(arg_PROGRAM)
    set(program ${arg_PROGRAM})
  endif()
  add_executable(${program} EXCLUDE_FROM_ALL ${arg_SOURCES})
  target_link_libraries(${program} PRIVATE ${arg_USES} tavlo_test_main)
  tavlo_use_precompiled(${program} tests)
  add_dependencies(tests ${program})
  set(cores 1)
  if(arg_ON_DISPLAY)
    set(cores 2)
    set_target_properties(${program} PROPERTIES
                          CROSSCOMPILING_EMULATOR ${PROJECT_SOURCE_DIR}/tools/on-display)
  endif()
  gtest_discover_tests(${program} TEST_PREFIX ${name}. DISCOVERY_MODE PRE_TEST
                       DISCOVERY_TIMEOUT 60 NO_PRETTY_VALUES
                       PROPERTIES TIMEOUT 900 PROCESSORS ${cores})
endfunction()
add_custom_target(tests)

# A program of each bench/*.cpp, linked with the given targets.
function(tavlo_benchmarks)
  file(GLOB benchmarks CONFIGURE_DEPENDS bench/*.cpp)
  foreach(source ${benchmarks})
    cmake_path(GET source STEM program)
    add_executable(${program} EXCLUDE_FROM_ALL ${source})
    target_link_libraries(${program} PRIVATE ${ARGN} tavlo_support)
    tavlo_use_precompiled(${program} program)
    add_dependencies(benchmarks ${program})
  endforeach()
endfunction()
