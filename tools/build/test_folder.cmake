# test_folder(NAME [LINKS …] [TIMEOUT seconds]): all *_test.cpp of this folder as one program; each
# test is run in a process of its own, on a desktop of its own. `./check NAME` runs them. A folder
# "tests/bench" and other programs are made by hand.
find_package(GTest REQUIRED)
include(GoogleTest)

# A checker's report fails the test whose programs print it.
if(SANITIZER)
  set(on_report FAIL_REGULAR_EXPRESSION "(ERROR|WARNING): [A-Za-z]+Sanitizer|runtime error: ")
endif()

function(test_folder name)
  cmake_parse_arguments(ARG "" "TIMEOUT" "LINKS;SOURCES;PROPERTIES" ${ARGN})
  file(GLOB sources CONFIGURE_DEPENDS *.cpp *.h)
  if(ARG_SOURCES)
    set(sources ${ARG_SOURCES})
  endif()
  if(NOT sources)
    return()
  endif()
  add_executable(${name}-test ${sources})
  target_link_libraries(${name}-test PRIVATE test-support GTest::gtest GTest::gmock ${ARG_LINKS})
  use_precompiled(${name}-test tests)
  if(NOT ARG_TIMEOUT)
    set(ARG_TIMEOUT 120)
  endif()
  if(SANITIZER)  # everything takes longer
    math(EXPR ARG_TIMEOUT "${ARG_TIMEOUT} * 5 / 2")
  endif()
  gtest_discover_tests(${name}-test TEST_PREFIX "${name}." TEST_FILTER "-*DISABLED_*"
    NO_PRETTY_VALUES DISCOVERY_MODE PRE_TEST DISCOVERY_TIMEOUT 60
    PROPERTIES LABELS ${name} TIMEOUT ${ARG_TIMEOUT} ${on_report} ${ARG_PROPERTIES})
endfunction()

# python_test_folder(NAME): the *_test.py of this folder as one test.
function(python_test_folder name)
  find_package(Python3 REQUIRED COMPONENTS Interpreter)
  add_custom_target(${name}-test)  # there is nothing to build
  add_test(NAME ${name}
    COMMAND ${Python3_EXECUTABLE} -B -X utf8 -m unittest discover
      --start-directory ${CMAKE_CURRENT_SOURCE_DIR} --pattern "*_test.py")
  set_tests_properties(${name} PROPERTIES LABELS ${name} TIMEOUT 120)
endfunction()
