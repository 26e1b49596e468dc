// Quotes of many securities with chosen columns, for plug-ins that speak JSON.
//
//   request, percent-encoded   {"StkInfo": [[1, "600000"], ..], "ColID": [14, 2]}
//   result                     {"ColID":"[14,2]","StkInfo":[[1,"600000","name","5.00%","10.00"],..]}
#pragma once

#include <QString>

#include "bridge/answer.h"
#include "platform/base/callback.h"

// `destination` gets a result for each batch of at most 80 securities of one server that is answered. False when the
// request names no security.
bool FetchHqInfo2(const QString& request, const Callback<const QString&>& destination);

// The result for the answer to a base-quote request; an unknown column has an empty value.
QString quoteListResult(const Answer& answer, const QList<int>& columns);
