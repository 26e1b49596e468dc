vyr_bench(ix/read_answer LINK ix)
