# Installs the shared library with its header, a CMake package and a pkg-config file. The whole can be moved.
include(CMakePackageConfigHelpers)

set(package_dir ${CMAKE_INSTALL_LIBDIR}/cmake/kro)
set(pkgconfig_dir ${CMAKE_INSTALL_LIBDIR}/pkgconfig)

install(TARGETS kro EXPORT kroTargets)
install(FILES include/kro.h TYPE INCLUDE)
install(EXPORT kroTargets NAMESPACE kro:: DESTINATION ${package_dir})

configure_package_config_file(cmake/kroConfig.cmake.in kroConfig.cmake INSTALL_DESTINATION ${package_dir})
write_basic_package_version_file(kroConfigVersion.cmake COMPATIBILITY SameMajorVersion)
install(FILES ${PROJECT_BINARY_DIR}/kroConfig.cmake ${PROJECT_BINARY_DIR}/kroConfigVersion.cmake
        DESTINATION ${package_dir})

file(RELATIVE_PATH KRO_PREFIX_FROM_PKGCONFIG /${pkgconfig_dir} /)
configure_file(cmake/kro.pc.in kro.pc @ONLY)
install(FILES ${PROJECT_BINARY_DIR}/kro.pc DESTINATION ${pkgconfig_dir})
