# folder_sources(RESULT [APART folder …]): the sources of this folder and of those below it, but not
# of those that have a CMakeLists.txt of their own, that are named as belonging to something else, or
# that are called "startup": programs take these in.
function(folder_sources result)
  cmake_parse_arguments(ARG "" "" "APART" ${ARGN})
  file(GLOB sources RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS *.cpp */*.cpp)
  file(GLOB lists RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} CONFIGURE_DEPENDS */CMakeLists.txt)
  list(TRANSFORM lists REPLACE "/CMakeLists.txt$" "")
  foreach(folder IN ITEMS startup ${lists} ${ARG_APART})
    list(FILTER sources EXCLUDE REGEX "^${folder}/")
  endforeach()
  set(${result} ${sources} PARENT_SCOPE)
endfunction()
