// The trades of a security by the second, for callers that speak JSON.
//
//   request  {"setcode", "code", "bReverse", "startxh", "wantNum", "target"}
//   answer   {"setcode", "code", "maxTic2Seq", "listItemArray_Count",
//             "listHead": ["Second", "Now", "NowVol", "Rest", "RestVol", "InOutFlag"], "listItemArray": [[..], ..]}
#pragma once

#include <QByteArray>
#include <QString>
#include <optional>

struct SecondTicksCall {
  quint64 target = 0;
  QByteArray record;
};
// Nothing for a text that isn't such a request.
std::optional<SecondTicksCall> secondTicksCall(const QString& json);

// "{}" for an answer that can't be read.
QString secondTicksJson(const QByteArray& answer);
