vyr_bench(crypto/ciphers LINK crypto)
