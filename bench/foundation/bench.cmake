vyr_bench(foundation/text LINK foundation PkgConfig::jsoncpp)
vyr_bench(foundation/xml LINK foundation LibXml2::LibXml2)
