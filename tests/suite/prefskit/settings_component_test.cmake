# settings_component_test(NAME): the component's tests, with a settings window around its pages.
function(settings_component_test name)
  test_folder(${name} LINKS ${name} prefskit platform-telephony test-window-support)
  module_image(${name}-test PROGRAM RESOURCES ${CMAKE_SOURCE_DIR}/tests/suite/prefskit/settings_window.rc)
  add_dependencies(${name}-test test-mail-program test-document-component SK001)
endfunction()
