# converter_module(NAME CLASS class CLSID {…} KIND Bookmarks|AddressBooks|Mail SOURCES … LINKS …
#   DESCRIPTION …)
# builds a library that serves one converter and registers it where the suite looks for converters.
function(converter_module name)
  cmake_parse_arguments(ARG "" "CLASS;CLSID;KIND;DESCRIPTION" "SOURCES;LINKS" ${ARGN})
  set(templates ${CMAKE_SOURCE_DIR}/suite/import/shared)
  set(resources ${CMAKE_CURRENT_BINARY_DIR}/${name})
  configure_file(${templates}/converter.rgs.in ${resources}.rgs @ONLY)
  configure_file(${templates}/converter.rc.in ${resources}.rc @ONLY)
  suite_module(${name} KIND comserver SOURCES ${ARG_SOURCES} LINKS ${ARG_LINKS} platform-com
    RESOURCES ${resources}.rc DESCRIPTION "${ARG_DESCRIPTION}")
endfunction()
