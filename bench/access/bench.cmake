vyr_bench(access/quotes LINK access market_core)
