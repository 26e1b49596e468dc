vyr_bench(bridge/pushes LINK bridge)
target_include_directories(bench_bridge_pushes PRIVATE ${CMAKE_SOURCE_DIR}/tests)
vyr_bench(bridge/trading FIXTURES LINK trading market_core)
