foreach(file start pushes)
  vyr_bench(app/${file} LINK app market_core)
  add_dependencies(bench_app_${file} home_zip)
endforeach()

vyr_bench(app/stock_page LINK app market_core Qt6::Test)
add_dependencies(bench_app_stock_page home_zip)
target_sources(bench_app_stock_page PRIVATE ${CMAKE_SOURCE_DIR}/tests/support/paths.cpp)
target_include_directories(bench_app_stock_page PRIVATE ${CMAKE_SOURCE_DIR}/tests)
target_compile_definitions(bench_app_stock_page PRIVATE VYR_SOURCE_DIR="${CMAKE_SOURCE_DIR}"
                                                        VYR_BUILD_DIR="${CMAKE_BINARY_DIR}")
vyr_bench(app/lists FIXTURES LINK app market_core)
add_dependencies(bench_app_lists home_zip)
