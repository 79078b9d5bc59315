# Included at the end of the configuration. Each line of the list says how a file is installed
# (flags and folder of the install script), where it lies on the medium, and where it is now.
set(bin ${CMAKE_RUNTIME_OUTPUT_DIRECTORY})
set(installed)
set(modules)
foreach(list IN LISTS lists)
  get_filename_component(folder ${list} DIRECTORY)
  if(folder MATCHES "^suite/" AND NOT folder MATCHES "^suite/setup/(_setup|medium)$")
    get_property(targets DIRECTORY ${folder} PROPERTY BUILDSYSTEM_TARGETS)
    foreach(target IN LISTS targets)
      get_target_property(type ${target} TYPE)
      if(type MATCHES "^(SHARED_LIBRARY|EXECUTABLE)$")
        list(APPEND modules ${target})
      endif()
    endforeach()
  endif()
endforeach()
list(APPEND modules mrbupd mrbupdm)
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
foreach(file SK001.dll SK002.dll qvntsupl.tlx CONVERT.CFG SrvcUrls.txt AccountSummary.txt)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}||${bin}/${file}")
endforeach()
list(APPEND installed "DNR|{INSTALL_DIR}||${bin}/FTPSites.dat")
foreach(clip about.swf connect.swf copy.swf welcome.swf setup.wav)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}\\media|media|${bin}/media/${clip}")
endforeach()
foreach(file suite.reg browser2.reg LICENSE.TXT)
  list(APPEND installed "ALL IDX|{INSTALL_DIR}||${CMAKE_SOURCE_DIR}/suite/setup/medium/${file}")
endforeach()
list(JOIN installed "\n" installed)
file(GENERATE OUTPUT ${CMAKE_BINARY_DIR}/medium.txt CONTENT "${installed}\n")
add_custom_target(medium
  COMMAND ${CMAKE_COMMAND} -D MEDIUM=${CMAKE_BINARY_DIR}/medium -D FILES=${CMAKE_BINARY_DIR}/medium.txt
    -D SETUP=$<TARGET_FILE:Setup> -D INNER_SETUP=$<TARGET_FILE:_Setup>
    -P ${CMAKE_SOURCE_DIR}/suite/setup/medium/make_medium.cmake
  VERBATIM COMMENT "Making the installation medium")
add_dependencies(medium ${modules} Setup _Setup SK001 SK002 clips)
