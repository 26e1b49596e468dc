// The answers of trading centres as the screens get them: one text, read with `IXCommon::ReadInitHttp5XStr`.
//
//   0|2|                            return code, number of rows, error text
//   F140|证券代码|1|F141|证券名称|1|   field, title, shown; missing when the answer has no fields
//   600000|蓝豆电子|                 a line for each row
//
// Lines end in CR LF. Inside texts a CR is written as <v8q&br1>, a LF as <v8q%br2>, a backslash is doubled (the reader
// undoes that), and `|` is left out.
#pragma once

#include <QString>

#include "bridge/answer.h"

class CIXCommon;

namespace vyr::ulmex {
class IJob;
class ITradeJob;
}  // namespace vyr::ulmex

// Empty without a record.
QString GetIXString(const CIXCommon* record);

// Gives the answer of a trading job its table and its outcome (trade_outcome.h).
void readTradeAnswer(const vyr::ulmex::IJob& job, const vyr::ulmex::ITradeJob& trade, Answer& answer);
