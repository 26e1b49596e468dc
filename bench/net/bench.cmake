vyr_bench(net/sockets LINK net)
