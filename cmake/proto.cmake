# The message schema. protoc generates the classes at build time. They are a separate library, without warnings, because
# they would cause many. The library `proto` encodes and decodes the messages.
find_program(PROTOC protoc REQUIRED)
pkg_check_modules(protobuf REQUIRED IMPORTED_TARGET GLOBAL protobuf)

set(generated ${PROJECT_BINARY_DIR}/generated)
file(MAKE_DIRECTORY ${generated}/proto)
file(GLOB schemas CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/src/proto/*.proto)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${schemas})
set(sources "")
set(forwardIncludes "")
set(allIncludes "")
set(usedCodes "")
set(allNames "")
set(allAnswers "")
foreach(schema ${schemas})
  cmake_path(GET schema STEM subject)
  set(generatedFiles ${generated}/proto/${subject}.pb.cc ${generated}/proto/${subject}.pb.h)
  add_custom_command(OUTPUT ${generatedFiles} COMMAND ${PROTOC} -I${PROJECT_SOURCE_DIR}/src --cpp_out=${generated} ${schema}
                     DEPENDS ${schema} COMMENT "Writing the message classes: ${subject}" VERBATIM)
  list(APPEND sources ${generatedFiles})
  if(subject STREQUAL poolproto)
    continue()
  endif()

  # The first line of the comment above a message contains its code. If there are several codes, the first one counts.
  # "13 avatar, 14 cue:" is a message with several codes. Code that uses it must always name the code.
  file(STRINGS ${schema} lines REGEX "^(message |// [<>] [0-9]+[., ])")
  set(names "")
  set(codes "")
  set(code "")
  set(severalCodes "")
  foreach(line ${lines})
    if(line MATCHES "^// [<>] [0-9]+ ")
      string(REGEX MATCHALL "[0-9]+" severalCodes ${line})
    elseif(line MATCHES "^// ([<>] ([0-9]+))")
      set(code ${CMAKE_MATCH_2})
      if(CMAKE_MATCH_1 IN_LIST usedCodes)
        message(FATAL_ERROR "${subject}.proto: another message has the code ${CMAKE_MATCH_1}")
      endif()
      list(APPEND usedCodes ${CMAKE_MATCH_1})
      if(line MATCHES "^// > .*Answer: ([0-9]+)")
        string(APPEND allAnswers "    {${code}, ${CMAKE_MATCH_1}},\n")
      endif()
    elseif(line MATCHES "^message ([A-Za-z0-9_]+)")
      string(APPEND names "class ${CMAKE_MATCH_1};\n")
      foreach(messageCode ${code} ${severalCodes})
        string(APPEND allNames "    {${messageCode}, \"${CMAKE_MATCH_1}\"},\n")
      endforeach()
      if(code)
        string(APPEND codes "template <>\nstruct MessageCode<${CMAKE_MATCH_1}> : std::integral_constant<int, ${code}> {};\n")
      endif()
      set(code "")
      set(severalCodes "")
    endif()
  endforeach()
  # Headers include proto/friends.fwd.h, source files include proto/friends.h.
  file(CONFIGURE OUTPUT ${generated}/proto/${subject}.fwd.h @ONLY CONTENT "#pragma once
namespace com::halvorine::proto {
@names@}  // namespace com::halvorine::proto

using namespace com::halvorine::proto;
")
  file(CONFIGURE OUTPUT ${generated}/proto/${subject}.h @ONLY CONTENT "#pragma once
#include <type_traits>

#include \"proto/@subject@.fwd.h\"
#include \"proto/@subject@.pb.h\"
#include \"proto/CodeOf.h\"

@codes@")
  string(APPEND forwardIncludes "#include \"proto/${subject}.fwd.h\"\n")
  string(APPEND allIncludes "#include \"proto/${subject}.h\"\n")
endforeach()
# Headers with all messages, for the test server and for tests.
file(CONFIGURE OUTPUT ${generated}/proto/Messages.h @ONLY CONTENT "#pragma once\n@forwardIncludes@")
file(CONFIGURE OUTPUT ${generated}/proto/poolproto.h @ONLY CONTENT "#pragma once\n#include \"proto/poolproto.pb.h\"\n@allIncludes@")
file(CONFIGURE OUTPUT ${generated}/proto/MessageNames.h @ONLY CONTENT "#pragma once
#include <map>

inline const std::map<int, const char*> kMessageNames = {
@allNames@};

/// The code of each request that has an answer, and the code of this answer.
inline const std::map<int, int> kAnswers = {
@allAnswers@};
")

add_library(schema STATIC ${sources})
target_include_directories(schema SYSTEM PUBLIC ${generated})
target_compile_options(schema PRIVATE -w -O1 -g0 -fno-sanitize=undefined) # generated code is not tested
target_compile_definitions(schema PRIVATE NDEBUG) # otherwise protobuf prints its own errors about invalid texts of players
target_link_libraries(schema PUBLIC PkgConfig::protobuf)

folder(proto USES core schema)
