# The few kinds of target this tree has.
#
# A library's public headers lie in its folder, its sources and private headers in src/. Linking a library is
# what makes its headers visible: an include that the house plan forbids does not compile.

# vx_library(NAME [USES library…]): a platform library as a shared object of its own.
function(vx_library name)
  cmake_parse_arguments(ARG "" "" "USES;PRIVATE" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${name}/src/*.cpp)
  add_library(${name} SHARED ${sources})
  target_include_directories(${name} PUBLIC ${name} PRIVATE ${name}/src)
  target_link_libraries(${name} PUBLIC ${ARG_USES} PRIVATE ${ARG_PRIVATE})
  set_target_properties(${name} PROPERTIES OUTPUT_NAME vx${name})
endfunction()

# vx_own_engine(TARGET): what it links of the geometry engine is renamed, for another version may be in the same process
# (tools/privateNames.cpp). Whatever hands the engine's objects to each other must be treated alike.
function(vx_own_engine target)
  add_custom_command(TARGET ${target} POST_BUILD VERBATIM
    COMMAND private_names $<TARGET_FILE_DIR:TKernel> $<TARGET_FILE_DIR:${target}> $<TARGET_FILE:${target}>)
  set_property(TARGET ${target} APPEND PROPERTY LINK_DEPENDS $<TARGET_FILE:private_names>)
  # The libraries of the engine find each other by the path of whoever opens them.
  target_link_options(${target} PRIVATE -Wl,--disable-new-dtags)
endfunction()

# vx_test(NAME SOURCES folder USES library… [SHARDS n]): one test program that needs neither module nor kernel.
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

# vx_client(NAME SOURCES folder-or-file USES library…): code that calls the module and the kernel as other parts of the
# host do. It is a shared object because only there may functions stay undefined until the host program has
# loaded the module; the host program opens it and calls its clientMain.
function(vx_client name)
  cmake_parse_arguments(ARG "" "SOURCES" "USES" ${ARGN})
  if(ARG_SOURCES MATCHES "\\.cpp$")
    set(sources ${ARG_SOURCES})
  else()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/${ARG_SOURCES}/*.cpp)
  endif()
  add_library(${name} MODULE ${sources})
  set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX ".so")
  target_link_libraries(${name} PRIVATE ${ARG_USES})
  if(TARGET host)   # else the client is built against a tree that stands already
    add_dependencies(${name} host quarnet brepk26)
  endif()
endfunction()

# vx_client_test(NAME SOURCES folder USES library… [SHARDS n]): tests that run inside the host program.
function(vx_client_test name)
  cmake_parse_arguments(ARG "" "SOURCES;SHARDS" "USES" ${ARGN})
  vx_client(${name} SOURCES ${ARG_SOURCES} USES ${ARG_USES} GTest::gtest)
  target_sources(${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests/support/clientMain.cpp)
  vx_add_shards(${name} "${ARG_SHARDS}" host ${name}.so)
endfunction()

# Registers a test command, in SHARDS pieces that run side by side. Only a test that hangs reaches the limit, however busy
# the machine is.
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
