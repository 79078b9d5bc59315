# suite_module(NAME KIND library|extension|plugin|program|console|comserver
#   [LINKS modules and libraries …] [RESOURCES file.rc] [ICONS icons.txt] [EXPORTS Name=1 Other …]
#   [VERSION 5.0.0.1] [DESCRIPTION text] [SOURCES file.cpp …])
# makes NAME.dll or NAME.exe from the sources of the folder and of those below it. Names inside a
# module are hidden; what others may link against is marked EXPORTED, what they look up by name or
# number is in EXPORTS (functions with plain C names). ICONS lists pictures from the icon theme
# (tools/icons/main.cpp); the resource text takes them in with #include "icons.rc". An extension is a
# library that joins its users' chain of resources by itself; it has no DllMain of its own. A program
# with windows has a WinMain or, linked with platform-framework, an object of a class derived from
# CWinApp; a console program has a main. The folder's files of help and tips come to lie beside the
# module.
function(suite_module name)
  cmake_parse_arguments(ARG "" "KIND;RESOURCES;ICONS;VERSION;DESCRIPTION" "LINKS;EXPORTS;SOURCES"
    ${ARGN})
  set(sources ${ARG_SOURCES})
  if(NOT sources)
    folder_sources(sources)
  endif()
  set(startup ${CMAKE_SOURCE_DIR}/platform/kernel/startup)
  set(image)
  if(ARG_KIND STREQUAL "program")
    add_executable(${name} ${sources} ${startup}/program.cpp)
    target_link_libraries(${name} PRIVATE framework-start)
    set(image PROGRAM)
  elseif(ARG_KIND STREQUAL "console")
    add_executable(${name} ${sources} ${startup}/console.cpp)
    target_link_options(${name} PRIVATE -Wl,--wrap=main)
    set(image PROGRAM)
  elseif(ARG_KIND STREQUAL "extension")
    add_library(${name} SHARED ${sources}
      ${CMAKE_SOURCE_DIR}/platform/classlib/startup/extension.cpp)
  elseif(ARG_KIND STREQUAL "comserver")
    add_library(${name} SHARED ${sources} ${CMAKE_SOURCE_DIR}/platform/com/startup/server.cpp)
  elseif(ARG_KIND MATCHES "^(library|plugin)$")
    add_library(${name} SHARED ${sources})
  else()
    message(FATAL_ERROR "suite_module(${name}): unknown KIND \"${ARG_KIND}\"")
  endif()
  if(ARG_KIND STREQUAL "comserver")
    list(APPEND ARG_EXPORTS DllGetClassObject DllCanUnloadNow DllRegisterServer DllUnregisterServer)
  endif()
  # How setup makes the module known on a computer (suite/setup/medium/medium.cmake).
  if("DllRegisterServer" IN_LIST ARG_EXPORTS)
    set_target_properties(${name} PROPERTIES REGISTRATION server)
  elseif(ARG_EXPORTS MATCHES "Register(Doc|Cfg)Component")
    set_target_properties(${name} PROPERTIES REGISTRATION component)
  endif()
  if(image)
    set_target_properties(${name} PROPERTIES SUFFIX .exe)
  else()
    set_target_properties(${name} PROPERTIES PREFIX "" SUFFIX .dll)
  endif()
  # Modules are found beside each other, and so is the layer where it was built. The medium has it in
  # a folder, from which setup brings it to the system folder of drive C:. Who is elsewhere gets the
  # layer of the program that starts it: that one comes last only with the older kind of tags.
  set_target_properties(${name} PROPERTIES CXX_VISIBILITY_PRESET hidden VISIBILITY_INLINES_HIDDEN ON
    BUILD_RPATH "\$ORIGIN;\$ORIGIN/system;\$ORIGIN/../Windows/System32;\$ORIGIN/../../Windows/System32;\$ORIGIN/../../../Windows/System32")
  target_link_options(${name} PRIVATE LINKER:--disable-new-dtags)
  target_link_libraries(${name} PUBLIC ${ARG_LINKS} platform-kernel)
  use_precompiled(${name})
  if(NOT ARG_VERSION)
    set(ARG_VERSION 5.0.0.1)
  endif()
  if(NOT ARG_DESCRIPTION)
    set(ARG_DESCRIPTION "Quorvanta ${name}")
  endif()
  module_image(${name} ${image} RESOURCES ${ARG_RESOURCES} ICONS ${ARG_ICONS} EXPORTS ${ARG_EXPORTS}
    VERSION ${ARG_VERSION} DESCRIPTION ${ARG_DESCRIPTION})
  file(GLOB texts RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS *.hlp *.HLP *.tip)
  foreach(file IN LISTS texts)
    configure_file(${file} ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${file} COPYONLY)
  endforeach()
endfunction()

# module_image(TARGET [PROGRAM] [RESOURCES file.rc] [ICONS icons.txt] [EXPORTS …] [VERSION …]
#   [DESCRIPTION …])
# gives any program or shared library what the layer reads from a module: resources, exports and
# its version record. For suite modules it is done already; a test that needs resources of its own
# calls it for its program.
function(module_image target)
  cmake_parse_arguments(ARG "PROGRAM" "RESOURCES;ICONS;VERSION;DESCRIPTION" "EXPORTS" ${ARGN})
  get_target_property(suffix ${target} SUFFIX)
  if(NOT suffix)
    set(suffix "")
  endif()
  set(MODULE_FILE ${target}${suffix})
  set(RESOURCE_BLOCK ${CMAKE_CURRENT_BINARY_DIR}/${target}.resources)
  set(VERSION_BLOCK ${CMAKE_CURRENT_BINARY_DIR}/${target}.version)
  set(version)
  if(ARG_VERSION)
    set(version --name ${MODULE_FILE} --version ${ARG_VERSION} --description ${ARG_DESCRIPTION})
    if(ARG_PROGRAM)
      list(APPEND version --program)
    endif()
  endif()
  set(icons)
  if(ARG_ICONS)
    set(icons ${CMAKE_CURRENT_BINARY_DIR}/${target}.icons)
    make_icons(${icons} ${ARG_ICONS})
  endif()
  compile_resources(${RESOURCE_BLOCK} "${ARG_RESOURCES}" ALSO ${VERSION_BLOCK} PICTURES ${icons}
    OPTIONS --version-block ${VERSION_BLOCK} ${version})

  set(EXPORT_DECLARATIONS "")
  set(EXPORT_TABLE "")
  foreach(export IN LISTS ARG_EXPORTS)
    string(REGEX MATCH "^([A-Za-z_0-9]+)(=([0-9]+))?$" valid "${export}")
    if(NOT valid)
      message(FATAL_ERROR "${target}: \"${export}\" is no export; write Name or Name=1")
    endif()
    set(function ${CMAKE_MATCH_1})
    set(number 0)
    if(CMAKE_MATCH_3)
      set(number ${CMAKE_MATCH_3})
    endif()
    string(APPEND EXPORT_DECLARATIONS "extern \"C\" void ${function}();\n")
    string(APPEND EXPORT_TABLE "    {\"${function}\", ${number}, ${function}},\n")
  endforeach()
  set(source ${CMAKE_CURRENT_BINARY_DIR}/${target}.module.cpp)
  configure_file(${CMAKE_SOURCE_DIR}/tools/build/module.cpp.in ${source} @ONLY)
  set_source_files_properties(${source} PROPERTIES SKIP_PRECOMPILE_HEADERS ON
    OBJECT_DEPENDS "${RESOURCE_BLOCK};${VERSION_BLOCK}")
  target_sources(${target} PRIVATE ${source})
endfunction()

# module_sound(MODULE text): the sound that the text describes (tools/clips) is made as the file of
# that name with ".wav", for the module's resources.
function(module_sound module text)
  get_filename_component(name ${text} NAME_WE)
  set(folder ${CMAKE_CURRENT_BINARY_DIR}/${module}.icons)
  set(description ${CMAKE_CURRENT_SOURCE_DIR}/${text})
  set(colors ${CMAKE_SOURCE_DIR}/theme/sky.txt)
  add_custom_command(OUTPUT ${folder}/${name}.wav
    COMMAND ${CMAKE_COMMAND} -E make_directory ${folder}
    COMMAND makeclip ${colors} /usr/share/icons/Tango/32x32 ${description} ${folder}/${name}.wav
    DEPENDS makeclip ${colors} ${description} VERBATIM COMMENT "Making the sound ${name}")
  add_custom_command(OUTPUT ${CMAKE_CURRENT_BINARY_DIR}/${module}.resources APPEND
    DEPENDS ${folder}/${name}.wav)
endfunction()

# resource_library(NAME file.rc [ICONS icons.txt] [VERSION …] [DESCRIPTION …]):
# NAME.dll holds resources and no code.
function(resource_library name resources)
  cmake_parse_arguments(ARG "" "ICONS;VERSION;DESCRIPTION" "" ${ARGN})
  if(NOT ARG_VERSION)
    set(ARG_VERSION 5.0.0.1)
  endif()
  if(NOT ARG_DESCRIPTION)
    set(ARG_DESCRIPTION "Quorvanta ${name}")
  endif()
  set(icons)
  if(ARG_ICONS)
    set(icons ${CMAKE_CURRENT_BINARY_DIR}/${name}.icons)
    make_icons(${icons} ${ARG_ICONS})
  endif()
  set(file ${CMAKE_RUNTIME_OUTPUT_DIRECTORY}/${name}.dll)
  compile_resources(${file} ${resources} PICTURES ${icons}
    OPTIONS --name ${name}.dll --version ${ARG_VERSION} --description ${ARG_DESCRIPTION})
  add_custom_target(${name} ALL DEPENDS ${file})
endfunction()

# The icons of the list as files in `folder`, and the resource text that names them.
function(make_icons folder list)
  get_filename_component(list ${list} ABSOLUTE)
  add_custom_command(OUTPUT ${folder}/icons.rc COMMAND makeicons ${list} ${folder}
    DEPENDS makeicons ${list} DEPFILE ${folder}/icons.rc.d VERBATIM
    COMMENT "Making the icons of ${list}")
endfunction()

# Anew whenever the text, what it includes or a picture in it changes. PICTURES is a folder of
# make_icons.
function(compile_resources output resources)
  cmake_parse_arguments(ARG "" "PICTURES" "ALSO;OPTIONS" ${ARGN})
  set(pictures)
  if(ARG_PICTURES)
    list(APPEND ARG_OPTIONS --include ${ARG_PICTURES})
    set(pictures ${ARG_PICTURES}/icons.rc)
  endif()
  # Without a text nothing is read, and a list of nothing would count as out of date.
  set(list_of_files)
  set(needs)
  if(resources)
    get_filename_component(resources ${resources} ABSOLUTE)
    set(list_of_files --depfile ${output}.d)
    set(needs DEPFILE ${output}.d)
  endif()
  add_custom_command(OUTPUT ${output} ${ARG_ALSO}
    COMMAND rescompile --include ${CMAKE_SOURCE_DIR} ${list_of_files} ${ARG_OPTIONS}
      ${output} ${resources}
    DEPENDS rescompile ${resources} ${pictures} ${needs} VERBATIM
    COMMENT "Compiling the resources of ${output}")
endfunction()
