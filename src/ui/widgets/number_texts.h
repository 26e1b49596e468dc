// How numbers are written: prices, changes and percents, and large numbers in 万 (10 000) and 亿 (100 000 000).
// Decimals are rounded as they are shown, and a zero has no sign.
#pragma once

#include <QString>

QString priceText(double value, int decimals);          // 12.30
QString computedText(float value, int decimals);        // the same, but no more than the seven digits that a float has
QString signedPriceText(double value, int decimals);    // +0.35, -0.35, 0.00
QString percentText(double percent, int decimals = 2);  // 1.57%
QString signedPercentText(double percent);              // +1.57%
// The change against the previous close in percent; 0 while one of them isn't known.
double percentChange(double price, double close);

// Money in three digits and always with a unit: 0.50万, 12.3万, 1.23亿, 23.5亿, 123亿.
QString turnoverText(double amount);
// The same, but what is below 10 000, also below zero, stands as it is, rounded.
QString FormatWanYi(double value);

// Traded pieces: 99999, 10.0万, 1.5亿; "0" when there are none.
QString volumeText(double volume);

// Money in panels and lists, up to 万亿: 99.50万, 100.5万, 5000万, 1.23亿, 456.7亿, 1234亿, 1.25万亿.
QString amountText(double amount);
// Shares of a company, given in 万: 5000万, 1.25亿, 12.5亿, 125亿.
QString capitalText(double wan);
// A company's value in money, given in 万: 5000.0万, 1.3亿, 1250亿, 1.3万亿; "0.0" when it isn't known.
QString marketValueText(double wan);
// The same, given in yuan.
QString totalValueText(double yuan);

// 20260105 is "2026/01/05".
QString slashedDate(int date);
