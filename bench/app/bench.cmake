foreach(file start pushes)
  vyr_bench(app/${file} LINK app market_core)
  add_dependencies(bench_app_${file} home_zip)
endforeach()
