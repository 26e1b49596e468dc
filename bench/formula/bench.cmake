vyr_bench(formula/formulas LINK formula)
vyr_bench(formula/functions LINK formula)
vyr_bench(formula/statistics LINK formula)
