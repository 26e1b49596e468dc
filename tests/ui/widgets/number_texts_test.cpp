/*
 * Checks how numbers become short Chinese texts: each row of a table pairs a writing function with
 * a number and the exact text expected, and one loop calls them all. The units are 万 (1e4), 亿
 * (1e8) and 万亿 (1e12). Prices and percents follow in a test of their own, mainly for signs and
 * zeros.
 */
#include "ui/widgets/number_texts.h"

#include <gtest/gtest.h>

#include "support/qt_printers.h"

TEST(NumberTexts, WriteLargeNumbersAsTheirPlaceWantsThem) {
  // The unit is chosen before rounding, so 99999999 gives "10000万", not "1.00亿". capitalText and
  // marketValueText take numbers already counted in 万: 12500 is 1.25亿.
  const struct {
    QString (*write)(double);
    double value;
    QString text;
  } cases[] = {
      {turnoverText, 0, "0.00万"},
      {turnoverText, 5000, "0.50万"},
      {turnoverText, 123456789, "1.23亿"},
      {turnoverText, 2345678900, "23.5亿"},
      {turnoverText, 12345678900, "123亿"},
      {FormatWanYi, 9999, "9999"},
      {FormatWanYi, 10000, "1.00万"},
      {FormatWanYi, 99999, "10.00万"},
      {FormatWanYi, 123456, "12.3万"},
      {FormatWanYi, 2500000, "250万"},
      {FormatWanYi, 99999999, "10000万"},
      {FormatWanYi, -50000, "-50000"},
      {volumeText, 0, "0"},
      {volumeText, 99999, "99999"},
      {volumeText, 100000, "10.0万"},
      {volumeText, 250000000, "2.5亿"},
      {amountText, 5000, "0.50万"},
      {amountText, 1000000, "100.00万"},
      {amountText, 1005000, "100.5万"},
      {amountText, 1e10, "100.0亿"},
      {amountText, 1.25e12, "1.25万亿"},
      {capitalText, 5000, "5000万"},
      {capitalText, 12500, "1.25亿"},
      {capitalText, 1000001, "100亿"},
      {marketValueText, 0, "0.0"},
      {marketValueText, 7500, "7500.0万"},
      {marketValueText, 1.3e8, "1.3万亿"},
      {totalValueText, 9999, "9999.0"},
      {totalValueText, 1.25e11, "1250亿"},
  };
  for (const auto& [write, value, text] : cases) EXPECT_EQ(write(value), text) << value;
}

TEST(NumberTexts, WritePricesChangesAndPercents) {
  EXPECT_EQ(priceText(3250.123, 3), "3250.123");
  // What rounds to zero loses its sign, minus and plus alike.
  EXPECT_EQ(priceText(-0.001, 2), "0.00");
  EXPECT_EQ(signedPriceText(0.35, 2), "+0.35");
  EXPECT_EQ(signedPriceText(0.001, 2), "0.00");
  EXPECT_EQ(signedPriceText(-12.5, 1), "-12.5");
  EXPECT_EQ(percentText(percentChange(3250.12, 3200)), "1.57%");
  // A price of 0 counts as no change, not as -100%.
  EXPECT_EQ(signedPercentText(percentChange(0, 3200)), "0.00%");
}
