# Most of a file's compile time goes into the headers and templates that it shares with its neighbours, so the files of a folder
# are compiled a few at a time. It follows that a name that is local to a .cpp file must be the only one of its kind in its folder.
set(RACER_TOGETHER 6 CACHE STRING "How many files of a folder are compiled in one go; 1 for editors that read compile_commands.json")

# Compiled once for each large library. None of our own: a change of theirs would compile everything anew.
set(common_headers <algorithm> <array> <chrono> <cmath> <coroutine> <filesystem> <functional> <map> <memory> <optional> <set> <span>
  <string> <unordered_map> <vector> <fmt/format.h> <glm/glm.hpp> <glm/gtc/quaternion.hpp>)

# The project's folder for file(GLOB): what is special in a pattern is a plain character of its name.
string(REGEX REPLACE "([[*?])" "[\\1]" root_pattern "${PROJECT_SOURCE_DIR}")

# sources_of(RESULT FOLDER... [BUT REGEX]): what to compile for the .cpp files below these folders of src/.
function(sources_of result)
  cmake_parse_arguments(PARSE_ARGV 1 arg "" BUT "")
  set(src ${PROJECT_SOURCE_DIR}/src)
  list(TRANSFORM arg_UNPARSED_ARGUMENTS REPLACE "(.+)" "${root_pattern}/src/\\1/*.cpp" OUTPUT_VARIABLE patterns)
  file(GLOB_RECURSE files CONFIGURE_DEPENDS RELATIVE ${src} ${patterns})
  if(arg_BUT)
    list(FILTER files EXCLUDE REGEX ${arg_BUT})
  endif()

  set(sources "")
  set(folders "")
  foreach(file IN LISTS files)
    file(STRINGS ${src}/${file} spills REGEX "^(using namespace|#define) ") # would reach the files behind it
    if(spills OR RACER_TOGETHER EQUAL 1)
      list(APPEND sources ${src}/${file})
    else()
      cmake_path(GET file PARENT_PATH folder)
      list(APPEND folders ${folder})
      list(APPEND files_in_${folder} ${file})
    endif()
  endforeach()

  list(REMOVE_DUPLICATES folders)
  foreach(folder IN LISTS folders)
    list(LENGTH files_in_${folder} count)
    math(EXPR groups "(${count} + ${RACER_TOGETHER} - 1) / ${RACER_TOGETHER}")
    foreach(group RANGE 1 ${groups})
      math(EXPR first "(${group} - 1) * ${count} / ${groups}")
      math(EXPR size "${group} * ${count} / ${groups} - ${first}")
      list(SUBLIST files_in_${folder} ${first} ${size} lines)
      list(TRANSFORM lines REPLACE "(.+)" "#include \"\\1\"\n")
      list(JOIN lines "" text)
      set(source ${PROJECT_BINARY_DIR}/together/${folder}/${group}.cpp)
      file(CONFIGURE OUTPUT ${source} CONTENT "${text}") # left alone while it is the same
      set_source_files_properties(${source} PROPERTIES COMPILE_OPTIONS -Wno-subobject-linkage)
      list(APPEND sources ${source})
    endforeach()
  endforeach()
  set(${result} ${sources} PARENT_SCOPE)
endfunction()
