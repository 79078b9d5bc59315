# One language level, one set of warnings and one output layout for the whole tree.
set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_POSITION_INDEPENDENT_CODE ON)
# Programs are compiled like libraries, so that both can use the same precompiled headers.
set(CMAKE_CXX_COMPILE_OPTIONS_PIE -fPIC)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY ${CMAKE_BINARY_DIR}/bin)
# For work on the code: unoptimised, and one compiler cache serves all folders of this machine.
option(QUICK "Build for development" OFF)
if(QUICK)
  set(CMAKE_BUILD_TYPE Debug)
elseif(NOT CMAKE_BUILD_TYPE)
  set(CMAKE_BUILD_TYPE Release)
endif()
set(CMAKE_CXX_FLAGS_RELEASE "-O2")
set(CMAKE_CXX_FLAGS_DEBUG "-O0")

# Modules of one process may hold classes of the same name: no symbol may be made unique
# across them, and a class that a module got at unloading must not keep it in memory.
# A warning of a newer compiler stops those who work on the suite, not those who start it.
add_compile_options(-Wall -Wextra -Wpedantic -Wshadow -Wnon-virtual-dtor -Wimplicit-fallthrough
  $<$<BOOL:${TESTS}>:-Werror> $<$<COMPILE_LANGUAGE:CXX>:-fno-gnu-unique>)
include_directories(${CMAKE_SOURCE_DIR})

# SANITIZER is "address" (with undefined behaviour), "thread" or empty.
set(SANITIZER "" CACHE STRING "Run-time checks: address, thread or none")
if(SANITIZER STREQUAL "address")
  add_compile_options(-fsanitize=address,undefined -fno-omit-frame-pointer -g1 -O1)
  add_link_options(-fsanitize=address,undefined)
elseif(SANITIZER STREQUAL "thread")
  add_compile_options(-fsanitize=thread -g1 -O1)
  add_link_options(-fsanitize=thread)
endif()
if(SANITIZER)
  # The checkers' tables are full of addresses, which are read faster when packed.
  add_link_options(-Wl,-z,pack-relative-relocs)
  add_library(sanitizer-settings OBJECT ${CMAKE_SOURCE_DIR}/tools/build/sanitizers.cpp)
  link_libraries(sanitizer-settings)
else()
  add_link_options($<$<CONFIG:Release>:-s>)  # subscribers get no names for a debugger
endif()

# The optimiser of this compiler sees overruns in strings and arrays where there are none.
if(SANITIZER OR NOT QUICK)
  add_compile_options(-Wno-array-bounds -Wno-stringop-overflow -Wno-stringop-overread -Wno-restrict)
endif()
# With checks between its steps it also takes sound values for ones that were never set.
if(SANITIZER)
  add_compile_options(-Wno-maybe-uninitialized)
endif()

find_package(Threads REQUIRED)

find_program(CCACHE ccache)
if(CCACHE)
  if(SANITIZER)
    set(ignore_folder CCACHE_NOHASHDIR=1)
  endif()
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env ${ignore_folder}
    CCACHE_PCH_EXTSUM=1 CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  add_compile_options($<$<COMPILE_LANGUAGE:CXX>:-fpch-preprocess>)
endif()
