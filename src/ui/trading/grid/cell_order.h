// The order of the cells of a column. Numbers go by their value, exactly however long they are, and stand before all
// texts in both directions; texts go by their characters. Equal cells keep their order.
//
// A number has an optional sign, digits with commas between thousands, at most one point, and perhaps "%" or a Chinese
// unit behind it: "-3", "1,234.00", "12.50%", "100股". Dates with dashes and times are texts.
#pragma once

#include <QStringList>
#include <vector>

// The places of the cells, in their sorted order.
std::vector<int> sortedPlaces(const QStringList& cells, bool descending);
