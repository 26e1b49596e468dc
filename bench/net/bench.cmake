vyr_bench(net/sockets LINK net)
vyr_bench(net/packets LINK net)
