# Included at the end of the configuration. Each line of the list says how a file is installed
# (flags and folder of the install script), where it lies on the medium, and where it is now.
set(bin ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})
set(installed)
set(modules)
# The layer is the system that the suite runs on, and stays when the suite goes.
set(layer quorvanta-desktop quorvanta-line nextstart regedit)
foreach(list IN LISTS lists)
  get_filename_component(folder ${list} DIRECTORY)
  get_property(targets DIRECTORY ${folder} PROPERTY BUILDSYSTEM_TARGETS)
  foreach(target IN LISTS targets)
    get_target_property(type ${target} TYPE)
    if(folder MATCHES "^suite/" AND NOT folder MATCHES "^suite/setup/(_setup|medium)$")
      if(type MATCHES "^(SHARED_LIBRARY|EXECUTABLE)$")
        list(APPEND modules ${target})
      endif()
    elseif(target MATCHES "^platform-" AND type STREQUAL "SHARED_LIBRARY")
      list(APPEND layer ${target})
    endif()
  endforeach()
endforeach()
list(APPEND modules mrbupd mrbupdm)
# Setup calls what makes them known: components by their own program, COM libraries themselves.
# Settings windows show the components in this order.
set(registered webprefs postprefs siteprefs ${modules})
list(REMOVE_DUPLICATES registered)
set(components)
set(servers)
foreach(module IN LISTS registered)
  get_target_property(registration ${module} REGISTRATION)
  if(registration STREQUAL "component")
    string(APPEND components "compreg.exe={INSTALL_DIR},/S /R${module}.dll,2,0,,,3,\n")
  elseif(registration STREQUAL "server")
    string(APPEND servers "${module}.dll={INSTALL_DIR},,2,0,,DllRegisterServer,3,\n")
  endif()
endforeach()
string(STRIP "${servers}${components}" REGISTRATIONS)
configure_file(${CMAKE_SOURCE_DIR}/suite/setup/medium/install.cfg ${CMAKE_BINARY_DIR}/install.cfg @ONLY)
# What came last goes first: a removal that is broken off finds its own tools again.
set(removal_tools remover stagerun basekit skinframe installdata pathkit mfcplus profilestore
  mediaplay cipherkit)
foreach(tool IN LISTS removal_tools)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}||$<TARGET_FILE:${tool}>")
endforeach()
foreach(theme SK001 SK002)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}||${bin}/${theme}.dll")
endforeach()
list(REMOVE_ITEM modules ${removal_tools})
foreach(module IN LISTS modules)
  set(place "ALL IDX|{INSTALL_DIR}||")
  if(module STREQUAL "bootfix")  # outlives the suite
    set(place "ALL IDX COR|{WIN_DIR}||")
  endif()
  list(APPEND installed "${place}$<TARGET_FILE:${module}>")
endforeach()
file(GLOB texts CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/suite/*/*.hlp
  ${CMAKE_SOURCE_DIR}/suite/*/*.HLP ${CMAKE_SOURCE_DIR}/suite/*/*/*.hlp
  ${CMAKE_SOURCE_DIR}/suite/*/*/*.HLP ${CMAKE_SOURCE_DIR}/suite/*/*.tip)
foreach(file IN LISTS texts)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}||${file}")
endforeach()
foreach(file qvntsupl.tlx CONVERT.CFG SrvcUrls.txt AccountSummary.txt)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}||${bin}/${file}")
endforeach()
list(APPEND installed "DNR|{INSTALL_DIR}||${bin}/FTPSites.dat")
foreach(clip about.swf connect.swf copy.swf welcome.swf setup.wav)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}\\media|media|${bin}/media/${clip}")
endforeach()
list(APPEND installed
  "ALL IDX|{INSTALL_DIR}\\media|media|${CMAKE_BINARY_DIR}/theme/SK001/screen.bmp")
foreach(file ${CMAKE_SOURCE_DIR}/suite/setup/medium/browser2.reg ${TEXTS}/LICENSE.TXT)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}||${file}")
endforeach()
foreach(part IN LISTS layer)
  list(APPEND installed "ALL IDX COR|{WIN_DIR}\\System32|system|$<TARGET_FILE:${part}>")
endforeach()
list(APPEND installed "ALL IDX COR|{WIN_DIR}\\System32|system|${bin}/shell32.dll")
# The suite's own update channel lies below the provider's address for releases.
file(STRINGS ${CMAKE_SOURCE_DIR}/suite/provider/provider.h tier REGEX "\"Release\"")
string(REGEX MATCH "https:[^ \"]*" SUITE_CHANNEL "${tier}")
string(APPEND SUITE_CHANNEL suite/)
constant_of(${CMAKE_SOURCE_DIR}/suite/basekit/suite_version.h suiteVersion SUITE_VERSION)
include(${CMAKE_CURRENT_LIST_DIR}/class_keys.cmake)
class_keys(CLASS_KEYS)
configure_file(${CMAKE_SOURCE_DIR}/suite/setup/medium/suite.reg ${CMAKE_BINARY_DIR}/suite.reg @ONLY)
list(APPEND installed "ALL IDX|{INSTALL_DIR}||${CMAKE_BINARY_DIR}/suite.reg")
list(JOIN installed "\n" lines)
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/medium.txt CONTENT "${lines}\n")
set(files ${installed})
list(TRANSFORM files REPLACE "^.*\\|" "")
set(folder ${CMAKE_SOURCE_DIR}/suite/setup/medium)
# Its install script is as old as the medium.
set(script ${CMAKE_BINARY_DIR}/medium/ACCESS/SETUP.CFG)
add_custom_command(OUTPUT ${script}
  COMMAND ${CMAKE_COMMAND} -D MEDIUM=${CMAKE_BINARY_DIR}/medium -D FILES=${CMAKE_BINARY_DIR}/medium.txt
    -D SCRIPT=${TEXTS}/SETUP.CFG -D STEPS=${CMAKE_BINARY_DIR}/install.cfg -D SETUP=$<TARGET_FILE:Setup> -D INNER_SETUP=$<TARGET_FILE:_Setup>
    -P ${CMAKE_SOURCE_DIR}/suite/setup/medium/make_medium.cmake
  DEPENDS ${files} $<TARGET_FILE:Setup> $<TARGET_FILE:_Setup> ${CMAKE_BINARY_DIR}/medium.txt
    ${folder}/make_medium.cmake ${CMAKE_BINARY_DIR}/install.cfg ${folder}/values.cfg
    ${folder}/IAPPS.CFG ${TEXTS}/SETUP.CFG
  VERBATIM COMMENT "Making the installation medium")
add_custom_target(medium DEPENDS ${script})
add_dependencies(medium ${removal_tools} ${modules} ${layer} Setup _Setup SK001 SK002 shell32 clips)
