find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)
include(GoogleTest)

# Headers from outside that most files use are read once, which halves the time that a file takes to compile:
# those of the standard library with the lowest floor, GoogleTest's with the tests' support. Files go on
# including what they use.
function(corvane_precompile target)
  target_precompile_headers(${target} PRIVATE ${ARGN})
  # The compiler cache takes this text for the result, whose bytes differ in every working copy.
  file(WRITE ${CMAKE_CURRENT_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum
       "${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_BUILD_TYPE} ${CORVANE_SANITIZE} ${ARGN}")
endfunction()
set(CORVANE_STANDARD_HEADERS <algorithm> <chrono> <cmath> <filesystem> <functional> <map> <memory> <optional> <string>
    <string_view> <unordered_map> <variant> <vector>)

# Most of the time that a file takes to compile goes into templates of the standard library, which every file makes
# anew. So the files of a folder are compiled together, up to ten at once, and share their private names. Only "debug"
# compiles each alone: its first build takes twice as long, a change a third, and a missing #include shows.
function(corvane_compile_together target)
  if(CMAKE_BUILD_TYPE STREQUAL "Debug")
    return()
  endif()
  set_target_properties(${target} PROPERTIES UNITY_BUILD ON UNITY_BUILD_MODE GROUP)
  get_target_property(sources ${target} SOURCES)
  set(folders "")
  foreach(source ${sources})
    cmake_path(ABSOLUTE_PATH source NORMALIZE)
    cmake_path(GET source PARENT_PATH folder)
    list(APPEND folders ${folder})
    list(APPEND files_in_${folder} ${source})
  endforeach()
  list(REMOVE_DUPLICATES folders)
  foreach(folder ${folders})
    file(RELATIVE_PATH name ${PROJECT_SOURCE_DIR} ${folder})
    string(REPLACE / . name ${name})
    list(LENGTH files_in_${folder} count)
    set(place 0)
    foreach(source ${files_in_${folder}})
      math(EXPR batch "${place} * ((${count} + 9) / 10) / ${count}")
      math(EXPR place "${place} + 1")
      set_source_files_properties(${source} PROPERTIES UNITY_GROUP ${name}.${batch})
    endforeach()
  endforeach()
endfunction()

# A floor or an area of the program: every source below the folder but main.cpp, in one static library.
function(corvane_library name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  list(FILTER sources EXCLUDE REGEX "/main\\.cpp$")
  if(sources)
    add_library(${name} STATIC ${sources})
    corvane_compile_together(${name})
    target_include_directories(${name} PUBLIC ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(${name} PUBLIC ${ARGN})
    if(NOT name MATCHES "^(base|test_support)$")
      target_precompile_headers(${name} REUSE_FROM base)
    endif()
  else()
    add_library(${name} INTERFACE)
    target_include_directories(${name} INTERFACE ${PROJECT_SOURCE_DIR}/src)
    target_link_libraries(${name} INTERFACE ${ARGN})
  endif()
endfunction()

# All test files of a folder, in one program. Each test runs in a process of its own.
function(corvane_test name)
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS *.cpp)
  if(NOT sources)
    return()
  endif()
  add_executable(test_${name} ${sources})
  corvane_compile_together(test_${name})
  target_include_directories(test_${name} PRIVATE ${PROJECT_SOURCE_DIR}/tests)
  # Tests run in the project's folder, and name their files from there. An absolute path here would keep working
  # copies from sharing compiled files.
  target_compile_definitions(test_${name} PRIVATE CORVANE_SOURCE_DIR=".")
  target_compile_options(test_${name} PRIVATE -fmacro-prefix-map=${PROJECT_SOURCE_DIR}/=)
  if(game IN_LIST ARGN)
    # Their captains open windows, which are made of painted pictures.
    target_link_libraries(test_${name} PRIVATE test_captains)
    set_property(TARGET test_${name} APPEND PROPERTY LINK_DEPENDS ${CMAKE_BINARY_DIR}/art.stamp)
  endif()
  target_link_libraries(test_${name} PRIVATE ${ARGN} GTest::gtest GTest::gmock GTest::gtest_main)
  target_precompile_headers(test_${name} REUSE_FROM test_support)
  # The longest take half a minute, and ten times as long on a busy machine.
  set(properties TIMEOUT 1500)
  if(CORVANE_SANITIZE)
    # The thread sanitizer can't see the locks of libraries that were built without it, and some tests fork to kill
    # a server.
    set(properties TIMEOUT 3000 ENVIRONMENT TSAN_OPTIONS=ignore_noninstrumented_modules=1:die_after_fork=0)
  endif()
  gtest_discover_tests(test_${name} TEST_PREFIX ${name}. DISCOVERY_TIMEOUT 60
                       WORKING_DIRECTORY ${PROJECT_SOURCE_DIR} PROPERTIES ${properties})
endfunction()

# A measurement: <name>.cpp of its folder below bench/, as a program. It may use what is shared there, and by tests.
function(corvane_bench name)
  add_executable(bench_${name} ${name}.cpp)
  target_include_directories(bench_${name} PRIVATE ${PROJECT_SOURCE_DIR}/bench ${PROJECT_SOURCE_DIR}/tests)
  target_compile_definitions(bench_${name} PRIVATE CORVANE_SOURCE_DIR="${PROJECT_SOURCE_DIR}")
  target_link_libraries(bench_${name} PRIVATE ${ARGN})
endfunction()

# Every folder below this one that has a CMakeLists.txt.
macro(corvane_add_folders)
  file(GLOB folders CONFIGURE_DEPENDS RELATIVE ${CMAKE_CURRENT_SOURCE_DIR} */CMakeLists.txt)
  foreach(folder ${folders})
    get_filename_component(folder ${folder} DIRECTORY)
    add_subdirectory(${folder})
  endforeach()
endmacro()
