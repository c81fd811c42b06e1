# The test server in tests/server: a program for the game to connect to, and a library for tests that need a server.
set(server ${PROJECT_SOURCE_DIR}/tests/server)
file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${server}/*.cpp)
list(FILTER sources EXCLUDE REGEX "/main.cpp$|Test.cpp$")

# Each file in features/ is a feature: features/Wheel.cpp contains the function void Wheel(TestServer& server).
file(GLOB featureFiles CONFIGURE_DEPENDS RELATIVE ${server}/features ${server}/features/*.cpp)
set(declarations "")
set(calls "")
foreach(file ${featureFiles})
  get_filename_component(feature ${file} NAME_WE)
  string(APPEND declarations "void ${feature}(TestServer& server);\n")
  string(APPEND calls "  ${feature}(server);\n")
endforeach()
file(CONFIGURE OUTPUT ${PROJECT_BINARY_DIR}/generated/Features.cpp @ONLY CONTENT "class TestServer;
@declarations@
void AddFeatures(TestServer& server) {
@calls@}
")

add_library(gameserver STATIC ${sources} ${PROJECT_BINARY_DIR}/generated/Features.cpp)
target_include_directories(gameserver PUBLIC ${PROJECT_SOURCE_DIR}/tests)
# Only for this file: the compiler cache can't share files whose definitions contain a path of this worktree.
set_source_files_properties(${server}/features/Accounts.cpp PROPERTIES
                            COMPILE_DEFINITIONS PORTRAITS_FOLDER="${server}/portraits")
target_link_libraries(gameserver PUBLIC net)
target_precompile_headers(gameserver REUSE_FROM engine)
add_executable(feltmoor-server ${server}/main.cpp)
target_link_libraries(feltmoor-server PRIVATE gameserver)
add_dependencies(feltmoor-server tables)
foreach(tests net_tests match_tests app_tests)
  if(TARGET ${tests})
    target_link_libraries(${tests} PRIVATE gameserver)
  endif()
endforeach()
file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${server}/*Test.cpp)
add_executable(server_tests ${sources} ${PROJECT_SOURCE_DIR}/tests/support/main.cpp)
target_link_libraries(server_tests PRIVATE gameserver GTest::gmock GTest::gtest)
target_precompile_headers(server_tests REUSE_FROM test_headers)
add_test(NAME server COMMAND server_tests WORKING_DIRECTORY ${CMAKE_BINARY_DIR})
add_dependencies(server_tests tables packages)
add_dependencies(unit_tests server_tests)
