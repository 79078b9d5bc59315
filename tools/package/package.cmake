# `package` makes BUILD/quorvanta_5.0_amd64.deb. It puts into /usr/lib/quorvanta what tools/start needs
# of a build folder, in the same places: the installation medium, from which each user's setup takes
# the suite, and the provider that plays.
set(source ${CMAKE_CURRENT_LIST_DIR})
set(home lib/quorvanta)
install(DIRECTORY ${CMAKE_BINARY_DIR}/medium DESTINATION ${home} USE_SOURCE_PERMISSIONS)
set_target_properties(insert setting PROPERTIES
  INSTALL_RPATH "\$ORIGIN/../medium/ACCESS/system;\$ORIGIN/../medium/ACCESS")
install(TARGETS insert setting tell DESTINATION ${home}/bin)
install(PROGRAMS ${CMAKE_SOURCE_DIR}/tools/start DESTINATION ${home})
if(EXISTS ${CMAKE_BINARY_DIR}/provider)
  install(PROGRAMS ${CMAKE_SOURCE_DIR}/tools/sign_channel DESTINATION ${home})
  install(FILES ${CMAKE_SOURCE_DIR}/suite/provider/provider.h DESTINATION ${home})
  install(DIRECTORY ${CMAKE_SOURCE_DIR}/tools/provider ${CMAKE_SOURCE_DIR}/tools/registration_server
    DESTINATION ${home} USE_SOURCE_PERMISSIONS PATTERN CMakeLists.txt EXCLUDE)
  set(provider_needs ", python3, python3-aiosmtpd, python3-pyftpdlib, openssl")
endif()
install(PROGRAMS ${source}/launcher DESTINATION ${home})
install(PROGRAMS ${source}/quorvanta DESTINATION bin)
install(FILES ${source}/quorvanta.desktop DESTINATION share/applications)
install(FILES /usr/share/icons/Tango/scalable/status/network-transmit-receive.svg
  DESTINATION share/icons/hicolor/scalable/apps RENAME quorvanta.svg)
install(FILES ${TEXTS}/copyright DESTINATION share/doc/quorvanta)
install(FILES ${source}/quorvanta.1 DESTINATION share/man/man1)
install(DIRECTORY ${source}/ppp DESTINATION ../etc USE_SOURCE_PERMISSIONS)

set(CPACK_GENERATOR DEB)
set(CPACK_PACKAGE_NAME quorvanta)
set(CPACK_PACKAGE_VERSION 5.0)
set(CPACK_PACKAGE_CONTACT "${PROVIDER_COMPANY} <${supportAddress}>")
set(CPACK_PACKAGE_DESCRIPTION_SUMMARY "internet suite for the subscribers of a provider")
set(CPACK_PACKAGE_DESCRIPTION "Signs people up with their provider, dials, and brings mail, web, web
space, a toolbar and updates.
Each user's first start opens the suite's own setup.")
set(CPACK_PACKAGE_DIRECTORY ${CMAKE_BINARY_DIR})
set(CPACK_PACKAGING_INSTALL_PREFIX /usr)
set(CPACK_DEBIAN_FILE_NAME quorvanta_5.0_amd64.deb)
set(CPACK_DEBIAN_PACKAGE_SECTION net)
set(CPACK_DEBIAN_PACKAGE_CONTROL_EXTRA ${source}/postrm ${source}/conffiles)
set(CPACK_DEBIAN_PACKAGE_CONTROL_STRICT_PERMISSION ON)
set(CPACK_PRE_BUILD_SCRIPTS ${source}/finish.cmake)
# Libraries are found by what is linked. These are started or loaded by name.
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS ON)
set(CPACK_DEBIAN_PACKAGE_SHLIBDEPS_PRIVATE_DIRS ${CMAKE_BINARY_DIR}/bin)
set(CPACK_DEBIAN_PACKAGE_DEPENDS "fonts-liberation, hunspell-en-us, ca-certificates, xdg-utils, procps${provider_needs}")
set(CPACK_DEBIAN_PACKAGE_RECOMMENDS
  "cups-client, fonts-droid-fallback, fonts-lohit-deva, fonts-noto-color-emoji, ppp")
# In a place of its own: beside the build's files it would make `package` build everything.
set(CPACK_OUTPUT_CONFIG_FILE ${CMAKE_BINARY_DIR}/tools/package/CPackConfig.cmake)
set(CPACK_SOURCE_OUTPUT_CONFIG_FILE ${CMAKE_BINARY_DIR}/tools/package/CPackSourceConfig.cmake)
include(CPack)
file(GLOB_RECURSE files CONFIGURE_DEPENDS ${source}/* ${CMAKE_SOURCE_DIR}/tools/provider/*
  ${CMAKE_SOURCE_DIR}/tools/registration_server/*)
set(package ${CMAKE_BINARY_DIR}/${CPACK_DEBIAN_FILE_NAME})
# It empties the folder that it packs from, also when another build of the same folder is at it.
add_custom_command(OUTPUT ${package}
  COMMAND flock ${CMAKE_BINARY_DIR}/tools/package/lock ${source}/pack ${CPACK_OUTPUT_CONFIG_FILE}
    >${CMAKE_BINARY_DIR}/tools/package/log
  DEPENDS ${CMAKE_BINARY_DIR}/medium/ACCESS/SETUP.CFG insert setting tell ${CMAKE_SOURCE_DIR}/tools/start
    ${CMAKE_SOURCE_DIR}/tools/sign_channel
    ${files}
  COMMENT "Making the package")
add_custom_target(package DEPENDS ${package})
add_dependencies(package medium)
