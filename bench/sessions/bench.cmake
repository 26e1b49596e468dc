vyr_bench(sessions/session LINK sessions market_core)
# The running core of the tests.
target_sources(bench_sessions_session PRIVATE ${CMAKE_SOURCE_DIR}/tests/support/paths.cpp)
target_include_directories(bench_sessions_session PRIVATE ${CMAKE_SOURCE_DIR}/tests)
target_compile_definitions(bench_sessions_session PRIVATE
                           VYR_SOURCE_DIR="${CMAKE_SOURCE_DIR}" VYR_BUILD_DIR="${CMAKE_BINARY_DIR}")
