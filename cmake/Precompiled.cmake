# The libraries' headers are compiled once for all floors. A user must have the same flags and macros as the set he uses.

set(CORE_HEADERS
  <algorithm> <array> <cmath> <functional> <map> <memory> <optional> <stdexcept> <vector>
  <QDateTime> <QDir> <QFile> <QHash> <QMap> <QObject> <QRegularExpression> <QSet> <QStringList> <QVariant>)
# What every window includes. All of <QtWidgets> would take longer to load than it saves.
set(WIDGET_HEADERS ${CORE_HEADERS}
  <QApplication> <QCheckBox> <QComboBox> <QDialog> <QKeyEvent> <QLabel> <QLineEdit> <QPlainTextEdit> <QPointer>
  <QProgressBar> <QPushButton> <QRadioButton> <QStandardItemModel> <QTabWidget> <QTableView> <QTimer> <QTreeView>
  <QVBoxLayout>)

# precompiled(NAME HEADERS ... [LINKS ...] [DEFINES ...] [OPTIONS ...])
function(precompiled name)
  cmake_parse_arguments(arg "" "" "HEADERS;LINKS;DEFINES;OPTIONS" ${ARGN})
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/empty.cpp CONTENT "")
  add_library(headers_${name} OBJECT EXCLUDE_FROM_ALL ${CMAKE_BINARY_DIR}/empty.cpp)
  target_link_libraries(headers_${name} PUBLIC ${arg_LINKS})
  target_compile_definitions(headers_${name} PUBLIC ${arg_DEFINES})
  target_compile_options(headers_${name} PUBLIC ${arg_OPTIONS})
  target_precompile_headers(headers_${name} PRIVATE ${arg_HEADERS})
  # The compiler never writes the same precompiled file twice; ccache goes by what it was made from.
  set(ours "")
  foreach(header ${arg_HEADERS})
    if(EXISTS ${header})
      file(SHA256 ${header} content)
      list(APPEND ours ${content})
    endif()
  endforeach()
  string(REPLACE "${CMAKE_SOURCE_DIR}/" "" names "${arg_HEADERS}")
  file(CONFIGURE OUTPUT ${CMAKE_BINARY_DIR}/CMakeFiles/headers_${name}.dir/cmake_pch.hxx.gch.sum
       CONTENT "${Qt6_VERSION} ${GTest_VERSION} ${names} ${ours}")
endfunction()

function(use_precompiled target name)
  target_link_libraries(${target} PRIVATE headers_${name})
  target_precompile_headers(${target} REUSE_FROM headers_${name})
endfunction()

precompiled(core HEADERS ${CORE_HEADERS} LINKS Qt6::Core)
precompiled(xml HEADERS ${CORE_HEADERS} LINKS Qt6::Core DEFINES QT_USE_QSTRINGBUILDER) # texts are joined in one piece
precompiled(widgets HEADERS ${WIDGET_HEADERS} LINKS Qt6::Widgets)
if(GTest_FOUND)
  # Without Qt's macros for the folders of a test, which differ from one to the next.
  set_target_properties(Qt6::Test PROPERTIES INTERFACE_COMPILE_DEFINITIONS QT_TESTLIB_LIB)
  # Optimising a test takes longer than it ever saves.
  precompiled(tests HEADERS ${WIDGET_HEADERS} <QProcess> <QTemporaryDir> <QTest> <gmock/gmock.h>
              ${CMAKE_SOURCE_DIR}/tests/print.h
              LINKS Qt6::Widgets Qt6::Test GTest::gmock OPTIONS -O0)
endif()
