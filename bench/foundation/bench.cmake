vyr_bench(foundation/text LINK foundation PkgConfig::jsoncpp)
