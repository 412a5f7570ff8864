# For clients that are built in a folder of their own: the libraries of this tree, vx_client, and the flags that its headers need.
include(${CMAKE_CURRENT_LIST_DIR}/quarnetTargets.cmake)
include(${CMAKE_CURRENT_LIST_DIR}/library.cmake)
set(CMAKE_CXX_STANDARD 17)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
if(CMAKE_CXX_COMPILER_ID STREQUAL GNU)
  add_compile_options(-flifetime-dse=1)
endif()
add_link_options(-Wl,-z,lazy)
