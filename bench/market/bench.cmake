vyr_bench(market/market LINK market_core)
