// The packed record in the answer of a quote server.
#pragma once

#include <optional>

#include "bridge/answer.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

// Nothing after an error, and for bytes that are no such record.
template <class Record>
std::optional<Record> recordOf(const Answer& answer) {
  if (!answer.usable()) return std::nullopt;
  const QByteArray bytes = answer.keyData.toByteArray();
  return marketdata::read<Record>({bytes.constData(), std::size_t(bytes.size())});
}

// Nothing either when it is about another security than the request named, whose market may differ from the one shown.
template <class Record>
std::optional<Record> recordAbout(const marketdata::SecurityKey& asked, const Answer& answer) {
  std::optional<Record> record = recordOf<Record>(answer);
  return record && record->security == asked ? std::move(record) : std::nullopt;
}
