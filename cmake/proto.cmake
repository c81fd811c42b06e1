# The message schema. protoc writes the classes at build time; they are a library of their own, with warnings off,
# because the compiler needs half a minute for them. `proto` is the codec in front of them.
find_program(PROTOC protoc REQUIRED)
pkg_check_modules(protobuf REQUIRED IMPORTED_TARGET GLOBAL protobuf)

set(schema ${PROJECT_SOURCE_DIR}/src/proto/poolproto.proto)
set(generated ${PROJECT_BINARY_DIR}/generated)
file(MAKE_DIRECTORY ${generated}/proto)
add_custom_command(
  OUTPUT ${generated}/proto/poolproto.pb.cc ${generated}/proto/poolproto.pb.h
  COMMAND ${PROTOC} -I${PROJECT_SOURCE_DIR}/src --cpp_out=${generated} ${schema}
  DEPENDS ${schema}
  COMMENT "Writing the message classes")
add_library(schema STATIC ${generated}/proto/poolproto.pb.cc ${generated}/proto/poolproto.pb.h)
target_include_directories(schema SYSTEM PUBLIC ${generated})
target_compile_options(schema PRIVATE -w -O1 -g0)
target_compile_definitions(schema PRIVATE NDEBUG) # else protobuf complains about players' texts by itself
target_link_libraries(schema PUBLIC PkgConfig::protobuf)

# proto/Messages.h: every message by name, for headers.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${schema})
file(STRINGS ${schema} messages REGEX "^message ")
set(names "")
foreach(message ${messages})
  string(REGEX REPLACE "^message ([A-Za-z0-9_]+).*" "class \\1;\n" name "${message}")
  string(APPEND names "${name}")
endforeach()
file(CONFIGURE OUTPUT ${generated}/proto/Messages.h @ONLY CONTENT "#pragma once

// Every message of the schema by name; sources include \"proto/poolproto.pb.h\" as well.
namespace com::halvorine::proto {
@names@}  // namespace com::halvorine::proto

using namespace com::halvorine::proto;
")

# proto/CodeOf.h: the code of every message that has exactly one. It stands in the first line above the message.
file(STRINGS ${schema} lines REGEX "^(message |// [<>] [0-9]+[.,])")
set(codes "")
set(code "")
set(taken "")
foreach(line ${lines})
  if(line MATCHES "^// ([<>] ([0-9]+))")
    set(code ${CMAKE_MATCH_2})
    if(CMAKE_MATCH_1 IN_LIST taken)
      message(FATAL_ERROR "poolproto.proto: two messages have the code ${CMAKE_MATCH_1}")
    endif()
    list(APPEND taken ${CMAKE_MATCH_1})
  elseif(line MATCHES "^message ([A-Za-z0-9_]+)" AND code)
    string(APPEND codes "template <>\nstruct MessageCode<${CMAKE_MATCH_1}> : std::integral_constant<int, ${code}> {};\n")
    set(code "")
  endif()
endforeach()
file(CONFIGURE OUTPUT ${generated}/proto/CodeOf.h @ONLY CONTENT "#pragma once
#include <type_traits>

#include \"proto/Messages.h\"

template <class M>
struct MessageCode;  // this message has several codes, or is only a part of others
@codes@
/// The code that the message travels with.
template <class M>
inline constexpr int CodeOf = MessageCode<M>::value;
")

folder(proto USES core schema)
