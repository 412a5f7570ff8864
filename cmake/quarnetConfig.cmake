# For clients that are built in a folder of their own: the libraries of this tree, and vx_client.
include(${CMAKE_CURRENT_LIST_DIR}/quarnetTargets.cmake)
include(${CMAKE_CURRENT_LIST_DIR}/library.cmake)
# The flags that the headers need. Every target that uses a library gets them, because all libraries link pal.
target_compile_features(pal INTERFACE cxx_std_17)
target_compile_options(pal INTERFACE $<$<CXX_COMPILER_ID:GNU>:-flifetime-dse=1>)
target_link_options(pal INTERFACE -Wl,-z,lazy)
