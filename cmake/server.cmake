# The test server in tests/server: a program for the game to connect to, and a library for tests that need a server.
set(house ${PROJECT_SOURCE_DIR}/tests/server)
file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${house}/*.cpp)
list(FILTER sources EXCLUDE REGEX "/main.cpp$|Test.cpp$")

# Each file in features/ is a feature: features/Wheel.cpp contains the function void Wheel(TestServer& server).
file(GLOB desks CONFIGURE_DEPENDS RELATIVE ${house}/features ${house}/features/*.cpp)
set(declarations "")
set(calls "")
foreach(file ${desks})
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
set_source_files_properties(${house}/features/Accounts.cpp PROPERTIES COMPILE_DEFINITIONS HOUSE_PORTRAITS="${house}/portraits")
target_link_libraries(gameserver PUBLIC net)
target_precompile_headers(gameserver REUSE_FROM engine)
add_executable(feltmoor-server ${house}/main.cpp)
target_link_libraries(feltmoor-server PRIVATE gameserver)
add_dependencies(feltmoor-server tables)
foreach(tests net_tests match_tests app_tests)
  if(TARGET ${tests})
    target_link_libraries(${tests} PRIVATE gameserver)
  endif()
endforeach()
file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${house}/*Test.cpp)
add_executable(house_tests ${sources})
target_link_libraries(house_tests PRIVATE gameserver GTest::gmock GTest::gtest GTest::gtest_main)
target_precompile_headers(house_tests REUSE_FROM test_headers)
add_test(NAME house COMMAND house_tests WORKING_DIRECTORY ${CMAKE_BINARY_DIR})
add_dependencies(house_tests tables)
add_dependencies(unit_tests house_tests)
