# One library a folder, one test program and one benchmark program beside it.

# What every window includes. All of <QtWidgets> would take longer to load than it saves.
set(WIDGET_HEADERS
  <QApplication> <QCheckBox> <QComboBox> <QDateTime> <QDialog> <QLabel> <QLineEdit> <QPlainTextEdit> <QPointer> <QProgressBar>
  <QPushButton> <QRadioButton> <QStandardItemModel> <QTabWidget> <QTableView> <QTimer> <QTreeView> <QVBoxLayout>)

# floor(NAME [QT] [WINDOWS] LINKS ...): the library of src/NAME, made of every source below it.
#   QT       has Qt objects (runs moc)
#   WINDOWS  has windows: precompiled widget headers, and the program links it
function(floor name)
  cmake_parse_arguments(arg "QT;WINDOWS" "" "LINKS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h)
  add_library(${name} STATIC ${sources})
  target_include_directories(${name} PUBLIC ${CMAKE_SOURCE_DIR}/src)
  target_link_libraries(${name} PUBLIC ${arg_LINKS})
  target_compile_options(${name} PRIVATE -Wall -Wextra)
  if(arg_QT OR arg_WINDOWS)
    set_target_properties(${name} PROPERTIES AUTOMOC ON)
  endif()
  if(arg_WINDOWS)
    target_precompile_headers(${name} PRIVATE ${WIDGET_HEADERS})
    set_property(GLOBAL APPEND PROPERTY BUSINESS_FLOORS ${name})
  endif()
endfunction()

# link_whole(TARGET LIBRARY...): with everything that is in them. Windows register themselves when the program starts
# (app/FormRegistry.h); nothing else refers to them, and the linker would leave them out.
function(link_whole target)
  foreach(library ${ARGN})
    target_sources(${target} PRIVATE $<TARGET_OBJECTS:${library}>)
    target_link_libraries(${target} PRIVATE ${library})
  endforeach()
endfunction()

# floor_tests(NAME [DATABASES] [WINDOWS] [LINKS ...]): test_NAME, from every source in tests/NAME, run as one test without a screen.
#   DATABASES  needs the empty databases in BINARY_DIR/db, to copy and use
#   WINDOWS    needs the windows of all floors so far, as the tests of a floor with windows do
function(floor_tests name)
  cmake_parse_arguments(arg "DATABASES;WINDOWS" "" "LINKS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp ${CMAKE_CURRENT_SOURCE_DIR}/*.h)
  add_executable(test_${name} ${sources})
  set_target_properties(test_${name} PROPERTIES AUTOMOC ON)
  target_link_libraries(test_${name} PRIVATE $<TARGET_NAME_IF_EXISTS:${name}> ${arg_LINKS} GTest::gmock_main Qt6::Core)
  target_compile_definitions(test_${name} PRIVATE
    SOURCE_DIR="${CMAKE_SOURCE_DIR}" BINARY_DIR="${CMAKE_BINARY_DIR}")
  get_property(business GLOBAL PROPERTY BUSINESS_FLOORS)
  if(arg_WINDOWS OR name IN_LIST business)
    link_whole(test_${name} ${business})
    target_precompile_headers(test_${name} PRIVATE ${WIDGET_HEADERS} <gmock/gmock.h>)
    target_sources(test_${name} PRIVATE ${CMAKE_SOURCE_DIR}/tests/ui/main.cpp)
  endif()
  if(arg_DATABASES)
    add_dependencies(test_${name} databases)
  endif()
  add_test(NAME ${name} COMMAND test_${name})
  set_tests_properties(${name} PROPERTIES TIMEOUT 900 ENVIRONMENT "QT_QPA_PLATFORM=offscreen;TZ=America/Sao_Paulo")
endfunction()

# floor_bench(NAME [LINKS ...]): bench_NAME, from every source in bench/NAME. It measures; nothing runs it by itself.
function(floor_bench name)
  cmake_parse_arguments(arg "" "" "LINKS" ${ARGN})
  file(GLOB_RECURSE sources CONFIGURE_DEPENDS ${CMAKE_CURRENT_SOURCE_DIR}/*.cpp)
  add_executable(bench_${name} EXCLUDE_FROM_ALL ${sources})
  target_link_libraries(bench_${name} PRIVATE ${name} ${arg_LINKS} benchmark::benchmark Qt6::Core)
  target_compile_definitions(bench_${name} PRIVATE SOURCE_DIR="${CMAKE_SOURCE_DIR}" BINARY_DIR="${CMAKE_BINARY_DIR}")
endfunction()
