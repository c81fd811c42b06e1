# What the game reads at run time, gathered in build/assets: sources as links, made content beside them.
file(MAKE_DIRECTORY ${CMAKE_BINARY_DIR}/assets)
foreach(part layouts tables shaders)
  if(EXISTS ${PROJECT_SOURCE_DIR}/assets/${part})
    file(CREATE_LINK ${PROJECT_SOURCE_DIR}/assets/${part} ${CMAKE_BINARY_DIR}/assets/${part} SYMBOLIC)
  endif()
endforeach()
