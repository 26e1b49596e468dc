vyr_bench(access/quote_road LINK access market_core)
