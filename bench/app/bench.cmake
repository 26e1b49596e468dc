foreach(file start pushes)
  vyr_bench(app/${file} LINK app market_core)
  add_dependencies(bench_app_${file} home_zip)
endforeach()

vyr_bench(app/stock_page FIXTURES LINK app market_core)
add_dependencies(bench_app_stock_page home_zip)
vyr_bench(app/lists FIXTURES LINK app market_core)
add_dependencies(bench_app_lists home_zip)
