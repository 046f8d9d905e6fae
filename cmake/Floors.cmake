# One library a folder, one test program and one benchmark program beside it.

include(${CMAKE_CURRENT_LIST_DIR}/Precompiled.cmake)

set(CMAKE_AUTOGEN_ORIGIN_DEPENDS OFF) # moc needs no library of the floors below: all floors compile side by side

# Where the project and its build are, for tests and benchmarks (tests/folders.h).
add_library(folders STATIC EXCLUDE_FROM_ALL ${CMAKE_SOURCE_DIR}/tests/folders.cpp)
target_compile_definitions(folders PRIVATE SOURCE_DIR="${CMAKE_SOURCE_DIR}" BINARY_DIR="${CMAKE_BINARY_DIR}")
target_include_directories(folders PUBLIC ${CMAKE_SOURCE_DIR}/tests)
target_link_libraries(folders PUBLIC Qt6::Core)

# "if (this case) EXPECT..." is clear, and a case names only what it is about.
set(TEST_WARNINGS -Wall -Wextra -Wno-dangling-else -Wno-missing-field-initializers)

# floor(NAME [QT] [WINDOWS] [HEADERS core|xml|widgets] LINKS ...): the library of src/NAME, made of every source below it.
#   QT       has classes with Q_OBJECT (runs moc)
#   WINDOWS  has windows: the program links it
#   HEADERS  which precompiled headers it uses: widgets for a floor with windows, otherwise core
function(floor name)
  cmake_parse_arguments(arg "QT;WINDOWS" "HEADERS" "LINKS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h)
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${arg_LINKS})
  target_compile_options(${name} PRIVATE -Wall -Wextra)
  if(arg_QT OR arg_WINDOWS)
    set_target_properties(${name} PROPERTIES AUTOMOC ON)
  endif()
  if(arg_WINDOWS)
    set(arg_HEADERS widgets)
    set_property(GLOBAL APPEND PROPERTY BUSINESS_FLOORS ${name})
  elseif(NOT arg_HEADERS)
    set(arg_HEADERS core)
  endif()
  use_precompiled(${name} ${arg_HEADERS})
endfunction()

# link_whole(TARGET FLOOR...): with everything that is in them. Windows register themselves when the program starts
# (app/FormRegistry.h); nothing else refers to them, and the linker would leave them out.
function(link_whole target)
  foreach(library ${ARGN})
    target_sources(${target} PRIVATE $<TARGET_OBJECTS:${library}>)
    target_link_libraries(${target} PRIVATE ${library})
  endforeach()
endfunction()

# Of these libraries and of all that they stand on, those with windows.
function(floors_with_windows result)
  get_property(business GLOBAL PROPERTY BUSINESS_FLOORS)
  set(found "")
  foreach(library ${ARGN})
    if(library IN_LIST business)
      get_target_property(links ${library} LINK_LIBRARIES)
      floors_with_windows(below ${links})
      list(APPEND found ${library} ${below})
    endif()
  endforeach()
  list(REMOVE_DUPLICATES found)
  set(${result} ${found} PARENT_SCOPE)
endfunction()

# floor_tests(NAME [DATABASES] [PROCESSES N] [LINKS ...]): test_NAME, from every source in tests/NAME but those in a
# folder "programa", run without a screen. It has the windows of its floor, of LINKS, and of what those stand on.
#   DATABASES  needs the empty databases in the build's folder db, to copy and use
#   PROCESSES  the tests are shared among so many processes that run side by side
function(floor_tests name)
  cmake_parse_arguments(arg "DATABASES" "PROCESSES" "LINKS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h)
  list(FILTER sources EXCLUDE REGEX "/tests/${name}/programa/")
  add_executable(test_${name} ${sources})
  target_compile_options(test_${name} PRIVATE ${TEST_WARNINGS})
  set_target_properties(test_${name} PROPERTIES AUTOMOC ON)
  target_link_libraries(test_${name} PRIVATE $<TARGET_NAME_IF_EXISTS:${name}> ${arg_LINKS} folders GTest::gmock_main)
  use_precompiled(test_${name} tests)
  floors_with_windows(windows ${name} ${arg_LINKS})
  if(windows)
    link_whole(test_${name} ${windows})
    target_sources(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests/ui/main.cpp)
  endif()
  if(arg_DATABASES)
    add_dependencies(test_${name} databases)
  endif()

  if(NOT arg_PROCESSES)
    set(arg_PROCESSES 1)
  endif()
  foreach(process RANGE 1 ${arg_PROCESSES})
    math(EXPR index "${process} - 1")
    add_test(NAME ${name}.${process} COMMAND test_${name} --gtest_brief=1)
    set(environment QT_QPA_PLATFORM=offscreen LC_ALL=pt_BR.UTF-8 TZ=America/Sao_Paulo # as an office's computer
        GTEST_TOTAL_SHARDS=${arg_PROCESSES} GTEST_SHARD_INDEX=${index})
    set_tests_properties(${name}.${process} PROPERTIES TIMEOUT 1500 ENVIRONMENT "${environment}")
  endforeach()
endfunction()

# floor_bench(NAME [COMPANY] [MAIN] [LINKS ...]): bench_NAME, from every source in bench/NAME. It measures; nothing runs it by
# itself.
#   COMPANY  works in the companies of bench/company.h
#   MAIN     has no main() of its own, and gets one that starts the application without a screen
function(floor_bench name)
  cmake_parse_arguments(arg "COMPANY;MAIN" "" "LINKS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  add_executable(bench_${name} EXCLUDE_FROM_ALL ${sources})
  target_compile_options(bench_${name} PRIVATE ${TEST_WARNINGS})
  target_link_libraries(bench_${name} PRIVATE $<TARGET_NAME_IF_EXISTS:${name}> ${arg_LINKS} folders benchmark::benchmark)
  floors_with_windows(windows ${name} ${arg_LINKS})
  link_whole(bench_${name} ${windows})
  use_precompiled(bench_${name} widgets)
  if(arg_MAIN)
    target_sources(bench_${name} PRIVATE ${CMAKE_SOURCE_DIR}/bench/main.cpp)
  endif()
  if(arg_COMPANY)
    target_include_directories(bench_${name} PRIVATE ${CMAKE_SOURCE_DIR}/bench)
    add_dependencies(bench_${name} demonstracao)
  endif()
endfunction()
