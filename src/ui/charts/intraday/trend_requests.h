// What the requests of the trend chart and of the after-hours chart have in common.
#pragma once

#include <optional>

#include "bridge/answer.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"

// The record in an answer; nothing after a failure, and when it is about another security than was asked for.
template <class Record>
std::optional<Record> recordAbout(const marketdata::SecurityKey& asked, const Answer& answer) {
  if (!answer.usable()) return std::nullopt;
  std::optional<Record> record = marketdata::read<Record>(answer.keyData.toByteArray().toStdString());
  return record && record->security == asked ? std::move(record) : std::nullopt;
}
