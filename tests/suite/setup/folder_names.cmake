# The suite may be built in a folder of any name: all of it comes to the medium. Takes SOURCES and WORK.
set(build "${WORK}/Jürgens größte Programme")
file(REMOVE_RECURSE "${build}")
foreach(file Setup.exe dialhub.exe SETUP.CFG install.cfg)
  file(WRITE "${build}/${file}" "${file}\n")
endforeach()
file(WRITE "${build}/medium.txt" "ALL IDX|{INSTALL_DIR}||${build}/dialhub.exe\n")
execute_process(COMMAND ${CMAKE_COMMAND} -D "MEDIUM=${build}/medium" -D "FILES=${build}/medium.txt"
  -D "SCRIPT=${build}/SETUP.CFG" -D "STEPS=${build}/install.cfg"
  -D "SETUP=${build}/Setup.exe" -D "INNER_SETUP=${build}/Setup.exe"
  -P ${SOURCES}/suite/setup/medium/make_medium.cmake COMMAND_ERROR_IS_FATAL ANY)
file(READ "${build}/medium/ACCESS/dialhub.exe" program)
if(NOT program STREQUAL "dialhub.exe\n")
  message(FATAL_ERROR "the medium has another program: ${program}")
endif()
