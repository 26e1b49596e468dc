// What a finished job of the core says to a screen.
#pragma once

#include <optional>

#include "access/job.h"
#include "bridge/answer.h"
#include "bridge/notices/notice_targets.h"

// Bytes for packed records, raw commands and data calls, the server's path for files, else text.
Answer readAnswer(const vyr::ulmex::IJob& job);

// The text of an error, never empty. One that was cut inside a character ends with the whole one before.
QString errorText(const vyr::ulmex::IJob& job, const QString& otherwise);

struct SourcedPush {
  PushSource source;
  std::optional<Push> push;  // nothing when a binary one is too short
};
// `source` is that of the session. Those of the quote servers have streams and views among them:
//
//   push type  data
//   113, 114   the stream's bytes, without the first two
//   111        the view's bytes, without the first two
//   others     text
SourcedPush readPush(const vyr::ulmex::IJob& job, PushSource source, int sessionType);
