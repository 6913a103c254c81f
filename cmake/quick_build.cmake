# Two thirds of a source's compile time go into its headers. So the libraries' headers are compiled
# once for the whole program, and ours once for each directory.

option(TAVLO_UNITS "Compile each directory as one unit; off gives editors a command per file" ON)

# moc reads every header that it can find, and needs neither the standard library nor nlohmann's.
list(FILTER CMAKE_CXX_IMPLICIT_INCLUDE_DIRECTORIES EXCLUDE REGEX "/c\\+\\+/")
set(CMAKE_AUTOMOC_MOC_OPTIONS -DINCLUDE_NLOHMANN_JSON_HPP_)

# Compiles the headers of cmake/precompiled into <name>.pch, for tavlo_use_precompiled. They come
# through standard input, so that the result names no folder and is the same in every clone: CMake's
# own precompiled headers would keep one clone from finding in ccache what another has compiled.
function(tavlo_precompile name)
  list(TRANSFORM ARGN PREPEND ${PROJECT_SOURCE_DIR}/cmake/precompiled/ OUTPUT_VARIABLE headers)
  set(result ${PROJECT_BINARY_DIR}/${name}.pch)
  add_library(${name}_settings INTERFACE)
  target_link_libraries(${name}_settings INTERFACE Qt6::Quick QCoro6::Core)
  set(includes $<TARGET_PROPERTY:${name}_settings,INTERFACE_INCLUDE_DIRECTORIES>)
  set(includes $<FILTER:${includes},EXCLUDE,^/usr/include$>)
  set(definitions $<TARGET_PROPERTY:${name}_settings,INTERFACE_COMPILE_DEFINITIONS>)
  string(TOUPPER "${CMAKE_BUILD_TYPE}" type)
  separate_arguments(flags NATIVE_COMMAND "${CMAKE_CXX_FLAGS} ${CMAKE_CXX_FLAGS_${type}}")
  get_directory_property(options COMPILE_OPTIONS)
  add_custom_command(OUTPUT ${result}
    COMMAND ${CMAKE_COMMAND} -E cat ${headers}
          | ${CMAKE_CXX_COMPILER} -std=c++${CMAKE_CXX_STANDARD} ${flags} ${options}
            "-isystem$<JOIN:${includes},;-isystem>" "-D$<JOIN:${definitions},;-D>"
            -fpch-instantiate-templates -Xclang -fno-pch-timestamp
            -MD -MF ${result}.d -x c++-header - -o ${result}
    DEPENDS ${headers} ${CMAKE_CXX_COMPILER} DEPFILE ${result}.d WORKING_DIRECTORY /
    COMMENT "Precompiling the headers for the ${name}" COMMAND_EXPAND_LISTS VERBATIM)
  add_custom_target(precompiled_${name} DEPENDS ${result})
endfunction()

function(tavlo_use_precompiled target name)
  add_dependencies(${target} precompiled_${name})
  target_compile_options(${target} PRIVATE "SHELL:-include-pch \"${PROJECT_BINARY_DIR}/${name}.pch\""
                         "SHELL:-Xclang -module-file-deps")
  cmake_language(EVAL CODE "cmake_language(DEFER CALL tavlo_order_resources ${target} ${name})")
endfunction()

# Qt compiles a target's resources in targets of their own, with the same options.
function(tavlo_order_resources target name)
  get_directory_property(resources BUILDSYSTEM_TARGETS)
  list(FILTER resources INCLUDE REGEX "^${target}_(resources_|qmlcache$)")
  foreach(resource ${resources})
    add_dependencies(${resource} precompiled_${name})
    set_target_properties(${resource} PROPERTIES AUTOMOC OFF)
  endforeach()
endfunction()

# Compiles these sources of the target as one unit, which includes them by their path below `root`.
function(tavlo_unit target name root)
  set(lines "")
  foreach(source ${ARGN})
    file(RELATIVE_PATH path ${root} ${source})
    string(APPEND lines "#include \"${path}\"\n")
  endforeach()
  set(unit ${CMAKE_CURRENT_BINARY_DIR}/${name}_unit.cpp)
  file(CONFIGURE OUTPUT ${unit} CONTENT "${lines}" @ONLY)
  set_source_files_properties(${ARGN} PROPERTIES HEADER_FILE_ONLY TRUE)
  set_source_files_properties(${unit} PROPERTIES SKIP_AUTOGEN TRUE)
  target_sources(${target} PRIVATE ${unit})
endfunction()

# One unit for each directory of the target, and one for the byte code of its QML. The names in the
# unnamed namespaces of one directory must therefore differ.
function(tavlo_use_units target root)
  if(NOT TAVLO_UNITS)
    return()
  endif()
  get_target_property(sources ${target} SOURCES)
  set(byte_code ${sources})
  list(FILTER byte_code INCLUDE REGEX "_qml\\.cpp$")
  if(byte_code)
    tavlo_unit(${target} byte_code ${CMAKE_CURRENT_BINARY_DIR} ${byte_code})
  endif()

  list(FILTER ARGN INCLUDE REGEX "\\.cpp$")
  set(directories)
  foreach(source ${ARGN})
    cmake_path(ABSOLUTE_PATH source)
    cmake_path(GET source PARENT_PATH directory)
    file(RELATIVE_PATH directory ${root} ${directory})
    string(MAKE_C_IDENTIFIER ${directory} directory)
    list(APPEND directories ${directory})
    list(APPEND sources_in_${directory} ${source})
  endforeach()
  list(REMOVE_DUPLICATES directories)
  foreach(directory ${directories})
    tavlo_unit(${target} ${directory} ${root} ${sources_in_${directory}})
  endforeach()
endfunction()
