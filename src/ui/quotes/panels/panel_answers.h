// Reading the answers of the panels' requests.
#pragma once

#include <optional>

#include "bridge/answer.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

// Nothing for an error and for bytes that are no such record.
template <class Record>
std::optional<Record> panelRecordOf(const Answer& answer) {
  if (!answer.usable()) return std::nullopt;
  const QByteArray bytes = answer.keyData.toByteArray();
  return marketdata::read<Record>({bytes.constData(), std::size_t(bytes.size())});
}

// Nothing either when it is about another security than the request named, whose market may differ from the one shown.
template <class Record>
std::optional<Record> panelRecordOf(const Answer& answer, const marketdata::SecurityKey& asked) {
  std::optional<Record> record = panelRecordOf<Record>(answer);
  return record && record->security == asked ? record : std::nullopt;
}
