# platform_library(NAME [APART folder …] [LINKS …]): the sources of the folder and of those below it,
# without the ones that are named, as libplatform-NAME.so.
# Programs find these libraries by the place where they were built or installed.
function(platform_library name)
  cmake_parse_arguments(ARG "" "" "APART;LINKS" ${ARGN})
  folder_sources(sources APART ${ARG_APART})
  if(NOT sources)
    return()
  endif()
  add_library(platform-${name} SHARED ${sources})
  target_link_libraries(platform-${name} PUBLIC Threads::Threads ${ARG_LINKS})
  # Programs keep its functions by address, and its threads run, also when the module goes that
  # brought it along.
  target_link_options(platform-${name} PRIVATE LINKER:-z,nodelete)
  use_precompiled(platform-${name})
endfunction()
