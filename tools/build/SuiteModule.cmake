# suite_module(NAME KIND library|plugin|program|console|comserver
#   [LINKS modules and libraries …] [RESOURCES file.rc] [EXPORTS Name=1 Other …]
#   [VERSION 5.0.0.1] [DESCRIPTION text])
# makes NAME.dll or NAME.exe from the folder's sources. Names inside a module are hidden; what
# others may link against is marked EXPORTED, what they look up by name or number is in EXPORTS.
function(suite_module name)
  cmake_parse_arguments(ARG "" "KIND;RESOURCES;VERSION;DESCRIPTION" "LINKS;EXPORTS;SOURCES" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp)
  if(ARG_SOURCES)
    set(sources ${ARG_SOURCES})
  endif()
  if(ARG_KIND MATCHES "^(program|console)$")
    add_executable(${name} ${sources})
    set_target_properties(${name} PROPERTIES SUFFIX .exe)
  else()
    add_library(${name} SHARED ${sources})
    set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX .dll)
  endif()
  set_target_properties(${name} PROPERTIES CXX_VISIBILITY_PRESET hidden
    VISIBILITY_INLINES_HIDDEN ON)
  target_link_libraries(${name} PUBLIC ${ARG_LINKS})
  target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/platform/precompiled.h)
endfunction()
