# How everything of ours is compiled: language, warnings, sanitizers, cache.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)

# Rooms are shared libraries while we develop: a call to a higher room then fails at its own room.
option(BUILD_SHARED_LIBS "Build rooms as shared libraries" ON)
option(VYR_SCREENS "Build the screens and the program; the core builds without Qt" ON)
option(VYR_UNITE "Compile each folder as one unit: quicker from nothing, slower after a small edit" OFF)
set(VYR_SANITIZE "" CACHE STRING "Sanitizers: address (with undefined behaviour), thread, or empty")
option(VYR_FUZZER "Build the fuzz targets with clang's fuzzer" OFF)

if(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE RelWithDebInfo CACHE STRING "Build type" FORCE)
endif()
# Line numbers are enough, and many work trees share one disk.
set(CMAKE_CXX_FLAGS_RELWITHDEBINFO "-O2 -g1 -DNDEBUG")
set(CMAKE_CXX_FLAGS_DEBUG "-O1 -g1")

if(VYR_SANITIZE STREQUAL "address")
  add_compile_options(-fsanitize=address,undefined,float-cast-overflow -fno-sanitize-recover=all
                      -fno-omit-frame-pointer)
  add_link_options(-fsanitize=address,undefined)
elseif(VYR_SANITIZE STREQUAL "thread")
  # With it g++ 12 sees overruns in std::string that aren't there.
  add_compile_options(-fsanitize=thread -fno-omit-frame-pointer -Wno-array-bounds -Wno-stringop-overflow)
  add_link_options(-fsanitize=thread)
elseif(NOT VYR_SANITIZE STREQUAL "")
  message(FATAL_ERROR "VYR_SANITIZE is address, thread or empty, not '${VYR_SANITIZE}'")
endif()

add_compile_options(-Wall -Wextra -Wnon-virtual-dtor -Woverloaded-virtual -Wvla -fno-fast-math -Winvalid-pch)
if(VYR_FUZZER)
  add_compile_options(-fsanitize=fuzzer-no-link)
else()
  add_compile_options(-Werror)  # g++ is the compiler whose warnings we keep clean
endif()
if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU")
  add_compile_options(-Wno-subobject-linkage)   # it takes a source that a unit includes for a header
  add_compile_options(-Wno-maybe-uninitialized)  # g++ 12 sees them in the standard library
endif()
if(BUILD_SHARED_LIBS)
  add_link_options($<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,SHARED_LIBRARY>:-Wl,--no-undefined>)
endif()

find_program(CCACHE ccache)
if(CCACHE)
  set(launcher ${CMAKE_SOURCE_DIR}/tools/compile ${CMAKE_SOURCE_DIR})
  set(CMAKE_CXX_COMPILER_LAUNCHER ${launcher})
  set(CMAKE_C_COMPILER_LAUNCHER ${launcher})
  add_compile_options($<$<COMPILE_LANG_AND_ID:CXX,GNU>:-fpch-preprocess>)
endif()
