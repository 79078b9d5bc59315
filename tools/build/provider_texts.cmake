# The provider's names in files that aren't compiled: each text below has places such as @domain@ for
# the constants of suite/provider/provider.h, and comes filled in to BUILD/texts. Tests try another
# provider:
#   cmake -D PROVIDER=provider.h -D TEXTS=FOLDER -P provider_texts.cmake
get_filename_component(sources ${CMAKE_CURRENT_LIST_DIR}/../.. ABSOLUTE)
if(NOT CMAKE_SCRIPT_MODE_FILE)
  set(PROVIDER ${sources}/suite/provider/provider.h)
  set(TEXTS ${CMAKE_BINARY_DIR}/texts)
endif()

# The text of a constant, or of a macro, in a header.
function(constant_of header name result)
  if(NOT CMAKE_SCRIPT_MODE_FILE)
    set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
  endif()
  file(READ ${header} text)
  if(NOT text MATCHES "#define ${name} ([^\n]*)")
    if(NOT text MATCHES " ${name}\\[\\] =([^;]*);")
      message(FATAL_ERROR "${header} has no text \"${name}\"")
    endif()
  endif()
  set(value "${CMAKE_MATCH_1}")
  while(value MATCHES "PROVIDER_[A-Z_]+")
    set(macro ${CMAKE_MATCH_0})
    constant_of(${header} ${macro} inner)
    string(REPLACE ${macro} "\"${inner}\"" value "${value}")
  endwhile()
  string(REGEX REPLACE "\"[ \n]*\"" "" value "${value}")
  string(REGEX REPLACE "^[ \n]*\"|\"[ \n]*$" "" value "${value}")
  set(${result} "${value}" PARENT_SCOPE)
endfunction()

foreach(name PROVIDER_COMPANY domain supportAddress supportSite startPage searchPage sidePanelPage
    mailHost newsHost webSpaceHost homePagePrefix registrationNumber)
  constant_of(${PROVIDER} ${name} ${name})
endforeach()
foreach(text suite/enrollwiz/files/SETUP.CFG suite/enrollwiz/files/SrvcUrls.txt
    suite/setup/medium/LICENSE.TXT tools/package/copyright)
  get_filename_component(file ${text} NAME)
  configure_file(${sources}/${text} ${TEXTS}/${file} @ONLY)
endforeach()
