vyr_bench(formula/formulas LINK formula)
