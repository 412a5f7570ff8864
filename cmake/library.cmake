# Functions that define the kinds of targets in this tree.
#
# The public headers of a library are in its folder, its sources and private headers in src/. A target sees only the headers of
# libraries that it links, so an include that ARCHITECTURE.md forbids does not compile.

# vx_library(NAME [USES library…]): a platform library as a shared object of its own.
function(vx_library name)
  cmake_parse_arguments(ARG "" "" "USES;PRIVATE" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${name}/src/*.cpp)
  add_library(${name} SHARED ${sources})
  target_include_directories(${name} PUBLIC ${name} PRIVATE ${name}/src)
  target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_PRIVATE})
  set_target_properties(${name} PROPERTIES OUTPUT_NAME vx${name})
endfunction()

# vx_include_order(TARGET FOLDER): checks the includes between the subfolders of FOLDER before TARGET is compiled.
function(vx_include_order target folder)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${folder}/*.h ${folder}/*.cpp)
  set(script ${PROJECT_SOURCE_DIR}/tools/checkIncludeOrder)
  add_custom_command(OUTPUT includeOrder.checked
    COMMAND ${script} ${CMAKE_CURRENT_SOURCE_DIR}/${folder}
    COMMAND ${CMAKE_COMMAND} -E touch includeOrder.checked
    DEPENDS ${sources} ${script} ${CMAKE_CURRENT_SOURCE_DIR}/${folder}/includeOrder.txt VERBATIM)
  add_custom_target(${target}_include_order ALL DEPENDS includeOrder.checked)
  add_dependencies(${target} ${target}_include_order)
endfunction()

# vx_own_engine(TARGET): links a renamed copy of the geometry engine, because the process may contain another version
# (tools/privateNames.cpp). Targets that pass objects of the engine to each other must all use it.
function(vx_own_engine target)
  add_custom_command(TARGET ${target} POST_BUILD VERBATIM
    COMMAND private_names $<TARGET_FILE_DIR:TKernel> $<TARGET_FILE_DIR:${target}> $<TARGET_FILE:${target}>)
  set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS $<TARGET_FILE:private_names>)
  # The libraries of the engine find each other by the run path of the target that loads them.
  target_link_options(${target} PRIVATE -Wl,--disable-new-dtags)
endfunction()

# vx_test(NAME SOURCES folder USES library… [SHARDS n]): a test program that runs on its own, outside the host program.
function(vx_test name)
  cmake_parse_arguments(ARG "" "SOURCES;SHARDS" "USES" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${ARG_SOURCES}/*.cpp)
  if(NOT sources)
    return()
  endif()
  add_executable(${name} ${sources})
  target_link_libraries(${name} PRIVATE ${ARG_USES} GTest::gtest_main)
  target_link_options(${name} PRIVATE -Wl,--allow-shlib-undefined)
  if(TKernel IN_LIST ARG_USES)
    vx_own_engine(${name})
  endif()
  vx_add_shards(${name} "${ARG_SHARDS}" ${name})
endfunction()

# vx_client(NAME SOURCES file-or-folder… USES library…): code that calls the module and the kernel, as other parts of the host do. A
# client is a shared object, because only there may functions stay undefined until the host program has loaded the module. The host
# program then loads the client and calls its clientMain.
function(vx_client name)
  cmake_parse_arguments(ARG "" "" "SOURCES;USES" ${ARGN})
  add_library(${name} MODULE)
  foreach(source ${ARG_SOURCES})
    cmake_path(ABSOLUTE_PATH source)
    if(IS_DIRECTORY ${source})
      file(GLOB_RECURSE source CONFIGURE_DEPENDS ${source}/*.cpp)
    endif()
    target_sources(${name} PRIVATE ${source})
  endforeach()
  set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX ".so")
  target_link_libraries(${name} PRIVATE ${ARG_USES})
  if(TARGET host)   # otherwise the client is built in a folder of its own (quarnetConfig.cmake)
    add_dependencies(${name} host quarnet brepk26)
  endif()
  # Links the client with the module and the kernel into a program that nobody needs: this fails if a function is defined nowhere.
  add_custom_command(TARGET ${name} POST_BUILD VERBATIM COMMAND_EXPAND_LISTS
    COMMAND ${CMAKE_CXX_COMPILER} $<TARGET_PROPERTY:${name},LINK_OPTIONS> -nostartfiles
      -Wl,--no-as-needed,-e0,-rpath-link,$<TARGET_FILE_DIR:brepk26> $<TARGET_FILE:${name}> $<TARGET_FILE:quarnet>
      $<TARGET_FILE:brepk26> -o /dev/null)
endfunction()

# vx_client_test(NAME SOURCES folder USES library… [SHARDS n]): tests that run inside the host program.
function(vx_client_test name)
  cmake_parse_arguments(ARG "" "SOURCES;SHARDS" "USES" ${ARGN})
  vx_client(${name} SOURCES ${ARG_SOURCES} USES ${ARG_USES} GTest::gtest)
  target_sources(${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests/support/clientMain.cpp)
  vx_add_shards(${name} "${ARG_SHARDS}" host ${name}.so)
endfunction()

# Registers a test command, divided into SHARDS that run in parallel. The time limit is long enough for a busy machine: only a test
# that hangs reaches it.
function(vx_add_shards name shards)
  if(NOT shards)
    set(shards 1)
  endif()
  math(EXPR last "${shards} - 1")
  foreach(shard RANGE ${last})
    add_test(NAME ${name}.${shard} COMMAND ${ARGN})
    set_tests_properties(${name}.${shard} PROPERTIES TIMEOUT 7200
      ENVIRONMENT "GTEST_TOTAL_SHARDS=${shards};GTEST_SHARD_INDEX=${shard}")
  endforeach()
endfunction()
