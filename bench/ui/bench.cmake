if(TARGET ui_theme)
  vyr_bench(ui/theme LINK ui_theme)
  vyr_bench(ui/widgets LINK ui_widgets)
  vyr_bench(ui/watch_list LINK ui_quotes Qt6::Test)
  target_sources(bench_ui_watch_list PRIVATE ${CMAKE_SOURCE_DIR}/tests/support/paths.cpp)
  target_include_directories(bench_ui_watch_list PRIVATE ${CMAKE_SOURCE_DIR}/tests)
  target_compile_definitions(bench_ui_watch_list PRIVATE VYR_SOURCE_DIR="${CMAKE_SOURCE_DIR}"
                                                         VYR_BUILD_DIR="${CMAKE_BINARY_DIR}")
endif()
