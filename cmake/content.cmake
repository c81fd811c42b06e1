# build/assets contains everything that the game reads at run time: links to source files, and generated files.
set(CONTENT ${CMAKE_BINARY_DIR}/assets)
file(MAKE_DIRECTORY ${CONTENT}/atlas ${CONTENT}/fonts)
foreach(part layouts shaders animations host.json)
  if(EXISTS ${PROJECT_SOURCE_DIR}/assets/${part} AND NOT EXISTS ${CONTENT}/${part})
    file(CREATE_LINK ${PROJECT_SOURCE_DIR}/assets/${part} ${CONTENT}/${part} SYMBOLIC)
  endif()
endforeach()

# Tables: .table files are converted to text files, .txt files are copied.
file(MAKE_DIRECTORY ${CONTENT}/tables/TT)
add_executable(tablemaker tools/tables/main.cpp)
file(GLOB_RECURSE sources RELATIVE ${PROJECT_SOURCE_DIR}/assets/tables CONFIGURE_DEPENDS
     ${PROJECT_SOURCE_DIR}/assets/tables/*.table ${PROJECT_SOURCE_DIR}/assets/tables/*.txt)
set(tables)
foreach(source ${sources})
  cmake_path(REMOVE_EXTENSION source OUTPUT_VARIABLE name)
  set(source ${PROJECT_SOURCE_DIR}/assets/tables/${source})
  if(source MATCHES "table$")
    set(make tablemaker ${source} ${CONTENT}/tables/${name}.txt)
  else()
    set(make ${CMAKE_COMMAND} -E copy ${source} ${CONTENT}/tables/${name}.txt)
  endif()
  add_custom_command(OUTPUT ${CONTENT}/tables/${name}.txt COMMAND ${make} DEPENDS tablemaker ${source} VERBATIM)
  list(APPEND tables ${CONTENT}/tables/${name}.txt)
endforeach()
add_custom_target(tables ALL DEPENDS ${tables})
foreach(folder core data net ui ${features} app)
  if(TARGET ${folder}_tests)
    add_dependencies(${folder}_tests tables)
  endif()
endforeach()

# Fonts: links to the system's fonts, which can be in any folder below /usr/share/fonts. The text engine defines the order
# of the fallback fonts.
foreach(font OpenSans-Regular OpenSans-Semibold OpenSans-Bold OpenSans-ExtraBold OpenSans-Italic OpenSans-SemiboldItalic
             OpenSans-BoldItalic OpenSans-ExtraBoldItalic NotoSans-Regular NotoSans-Bold DroidSansFallbackFull NanumGothic
             NanumGothicBold NotoColorEmoji)
  string(REPLACE Semibold Semi[bB]old file ${font}) # newer packages write SemiBold
  file(GLOB_RECURSE FONT_${font} /usr/share/fonts/${file}.ttf)
  if(FONT_${font})
    list(GET FONT_${font} 0 FONT_${font})
    file(CREATE_LINK ${FONT_${font}} ${CONTENT}/fonts/${font}.ttf SYMBOLIC)
  else()
    message(WARNING "Font ${font} is missing: the game will show boxes for its characters")
  endif()
endforeach()
if(NOT FONT_NotoColorEmoji)
  message(FATAL_ERROR "NotoColorEmoji.ttf is missing below /usr/share/fonts: the build needs it to draw images")
endif()
file(GLOB_RECURSE scripts /usr/share/fonts/NotoSans*-Regular.ttf /usr/share/fonts/NotoSans*-Bold.ttf)
foreach(file ${scripts})
  get_filename_component(font ${file} NAME)
  file(CREATE_LINK ${file} ${CONTENT}/fonts/${font} SYMBOLIC)
endforeach()

# Atlases: one for each folder of assets/art. The game loads the atlases in this list at its start. The others go to
# atlas/later and are loaded when a layout or the code uses one of their images: "vip:VIP_Card_01_ICON".
set(startAtlases kit items menu icons play tables hall signs)
foreach(package librsvg-2.0 cairo freetype2 harfbuzz fmt zlib)
  if(NOT TARGET PkgConfig::${package})
    pkg_check_modules(${package} REQUIRED IMPORTED_TARGET GLOBAL ${package})
  endif()
endforeach()
add_executable(artpack tools/artpack/main.cpp)
target_link_libraries(artpack PRIVATE PkgConfig::librsvg-2.0 PkgConfig::cairo PkgConfig::freetype2 PkgConfig::harfbuzz
                                      PkgConfig::fmt PkgConfig::zlib Threads::Threads)
# The images of cues and flags are generated from the tables. The game downloads the cues of festivals: one package contains
# their images, and one package for each cue contains its look at the table.
set(cuePackages PromotCueAtlas_10000_10010 Cue10003 Cue10005 Cue10008)
add_executable(tableart tools/tableart/main.cpp)
target_link_libraries(tableart PRIVATE PkgConfig::fmt)
set(generatedArt ${CMAKE_BINARY_DIR}/art)
add_custom_command(
  OUTPUT ${CONTENT}/atlas/cues.json ${CONTENT}/atlas/flags.json
  COMMAND tableart ${PROJECT_SOURCE_DIR}/assets/tables ${generatedArt}
  COMMAND artpack ${generatedArt}/cues ${CONTENT}/atlas/cues.json ${CMAKE_BINARY_DIR}/artcache ${FONT_NotoColorEmoji}
  COMMAND artpack ${generatedArt}/flags ${CONTENT}/atlas/flags.json ${CMAKE_BINARY_DIR}/artcache ${FONT_NotoColorEmoji}
  DEPENDS tableart artpack ${PROJECT_SOURCE_DIR}/assets/tables/CueLook.table ${PROJECT_SOURCE_DIR}/assets/tables/CueFragment.table
          ${PROJECT_SOURCE_DIR}/assets/tables/Country.table
  COMMENT "Drawing cues and flags"
  VERBATIM)
file(GLOB artFolders CONFIGURE_DEPENDS LIST_DIRECTORIES true ${PROJECT_SOURCE_DIR}/assets/art/*)
set(atlases ${CONTENT}/atlas/cues.json ${CONTENT}/atlas/flags.json)
foreach(folder ${artFolders})
  if(IS_DIRECTORY ${folder})
    get_filename_component(name ${folder} NAME)
    file(GLOB_RECURSE images CONFIGURE_DEPENDS ${folder}/*.svg)
    set(atlas ${CONTENT}/atlas/${name}.json)
    if(NOT name IN_LIST startAtlases)
      set(atlas ${CONTENT}/atlas/later/${name}.json)
    endif()
    add_custom_command(
      OUTPUT ${atlas}
      COMMAND artpack ${folder} ${atlas} ${CMAKE_BINARY_DIR}/artcache ${FONT_NotoColorEmoji}
      DEPENDS artpack ${images}
      COMMENT "Packing images: ${name}"
      VERBATIM)
    list(APPEND atlases ${atlas})
  endif()
endforeach()

# Remove files that no rule creates any more: the game would still find them.
file(GLOB existingFiles ${CONTENT}/atlas/* ${CONTENT}/atlas/later/* ${CONTENT}/bundles/* ${CONTENT}/packages/*)
list(REMOVE_ITEM existingFiles ${CONTENT}/atlas/later)
foreach(file ${existingFiles})
  get_filename_component(name ${file} NAME_WE)
  if(file MATCHES "/atlas/[^/]+$" AND NOT name IN_LIST startAtlases AND NOT name MATCHES "^(cues|flags)$")
    file(REMOVE ${file})  # this atlas is now in atlas/later
  endif()
  if(NOT name MATCHES "^(cues|flags)$" AND NOT name IN_LIST cuePackages AND
     NOT IS_DIRECTORY ${PROJECT_SOURCE_DIR}/assets/art/${name} AND NOT IS_DIRECTORY ${PROJECT_SOURCE_DIR}/assets/bundles/${name})
    file(REMOVE_RECURSE ${file})
  endif()
  if(file MATCHES "/atlas/" AND IS_DIRECTORY ${PROJECT_SOURCE_DIR}/assets/bundles/${name})
    file(REMOVE ${file})
  endif()
endforeach()

# Packages that the game downloads: one for each folder of assets/bundles. The SVG files become an atlas with the name of the
# package; layouts and texts are copied. build/assets/bundles has the unpacked content, for --show and --check.
add_executable(bundle tools/bundle/main.cpp)
target_link_libraries(bundle PRIVATE PkgConfig::liblzma)
file(GLOB bundleFolders CONFIGURE_DEPENDS LIST_DIRECTORIES true ${PROJECT_SOURCE_DIR}/assets/bundles/*)
set(packages)
# package(NAME FOLDER HAS_IMAGES FILES DEPENDS...): makes an atlas of the SVG files in FOLDER, if there are any, and adds FILES.
function(package name folder hasImages files)
  set(content ${CONTENT}/bundles/${name})
  set(package ${CONTENT}/packages/${name}.zip)
  set(fillCommands)
  if(hasImages)
    set(fillCommands COMMAND artpack ${folder} ${content}/${name}.json ${CMAKE_BINARY_DIR}/artcache ${FONT_NotoColorEmoji}
             COMMAND ${CMAKE_COMMAND} -E rename ${content}/${name}.json ${content}/${name}.atlas)
  endif()
  if(files)
    list(APPEND fillCommands COMMAND ${CMAKE_COMMAND} -E copy ${files} ${content})
  endif()
  add_custom_command(
    OUTPUT ${package}
    COMMAND ${CMAKE_COMMAND} -E rm -rf ${content}
    COMMAND ${CMAKE_COMMAND} -E make_directory ${content} ${CONTENT}/packages
    ${fillCommands}
    COMMAND bundle ${content} ${package}
    DEPENDS artpack bundle ${ARGN}
    COMMENT "Packing for download: ${name}"
    VERBATIM)
  set(packages ${packages} ${package} PARENT_SCOPE)
endfunction()
foreach(folder ${bundleFolders})
  if(IS_DIRECTORY ${folder})
    get_filename_component(name ${folder} NAME)
    file(GLOB_RECURSE images CONFIGURE_DEPENDS ${folder}/*.svg)
    file(GLOB otherFiles CONFIGURE_DEPENDS ${folder}/*.json ${folder}/*.txt)
    list(LENGTH images hasImages)
    package(${name} ${folder} ${hasImages} "${otherFiles}" ${images} ${otherFiles})
  endif()
endforeach()
foreach(name ${cuePackages})
  if(name MATCHES "Atlas")
    package(${name} ${generatedArt}/${name} TRUE "" ${CONTENT}/atlas/cues.json)
  else()
    package(${name} ${generatedArt}/${name} FALSE ${generatedArt}/${name}/CueLook.txt ${CONTENT}/atlas/cues.json)
  endif()
endforeach()

# Sounds: the effects are not compressed, the music is.
add_executable(soundmaker tools/sounds/main.cpp)
target_link_libraries(soundmaker PRIVATE Threads::Threads)
find_program(OGGENC oggenc REQUIRED)
set(waveFolder ${CMAKE_BINARY_DIR}/music)
set(musicTracks music_lamplight music_mahogany music_midnight music_last_rack)
list(TRANSFORM musicTracks REPLACE "(.+)" "${waveFolder}/\\1.wav" OUTPUT_VARIABLE waveFiles)
add_custom_command(
  OUTPUT ${CONTENT}/sounds.txt
  BYPRODUCTS ${waveFiles}
  COMMAND soundmaker ${CONTENT}/sounds ${waveFolder} ${CONTENT}/sounds.txt
  DEPENDS soundmaker
  COMMENT "Making sounds and music"
  VERBATIM)
set(sounds ${CONTENT}/sounds.txt)
foreach(track ${musicTracks})
  add_custom_command(
    OUTPUT ${CONTENT}/music/${track}.ogg
    COMMAND ${OGGENC} -Q -q 4 -s 1 -o ${CONTENT}/music/${track}.ogg ${waveFolder}/${track}.wav
    DEPENDS ${waveFolder}/${track}.wav
    VERBATIM)
  list(APPEND sounds ${CONTENT}/music/${track}.ogg)
endforeach()

add_custom_target(atlases DEPENDS ${atlases})
add_custom_target(packages DEPENDS ${packages})
add_custom_target(sounds DEPENDS ${sounds})
add_custom_target(content ALL)
add_dependencies(content tables atlases packages sounds)
add_dependencies(unit_tests content)

# What the tests of a folder read from build/assets, besides the tables.
function(tests_read folder)
  if(TARGET ${folder}_tests)
    add_dependencies(${folder}_tests ${ARGN})
  endif()
endfunction()
tests_read(engine sounds)
tests_read(data atlases packages)
tests_read(ui atlases packages)
tests_read(offers packages)
tests_read(match sounds)
tests_read(app content)
# The tools that generate content run without sanitizers: this is faster, and they are not tested.
if(SANITIZE)
  foreach(tool tablemaker artpack tableart bundle soundmaker)
    target_compile_options(${tool} PRIVATE -fno-sanitize=all)
    target_link_options(${tool} PRIVATE -fno-sanitize=all)
  endforeach()
endif()
