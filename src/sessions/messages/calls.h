// What services send by name, and the tables that come back. Texts are GBK.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "access/job.h"
#include "access/values.h"
#include "ix/record.h"
#include "sessions/session.h"

namespace messages {

using Fields = std::vector<std::pair<std::string_view, std::string>>;

// What a service wants sent.
struct Call {
  std::string_view jobClass;
  std::vector<std::pair<std::string_view, vyr::Values>> parameters;

  static Call named(std::string_view name, std::string body);
  // Nothing when the fields don't fit into `room` bytes.
  static std::optional<Call> record(std::string_view name, std::size_t room, const Fields& fields);
  static Call upload(std::string remoteName, std::string localPathInUtf8);

  // Null without a session, and when it makes none.
  std::shared_ptr<vyr::ulmex::IJob> makeJob(const std::shared_ptr<vyr::mobile::ISession>& session) const;
};

// A record, or its JSON form. What is neither, or ends early, has the code -1: it never passes for an
// answer without rows.
class Table {
 public:
  explicit Table(const vyr::ulmex::IJob& job);

  bool isReadable() const { return isReadable_; }
  int code() const { return code_; }
  const std::string& errorText() const { return errorText_; }
  std::size_t rowCount() const { return code_ == 0 ? record_.GetDataLineCount() : 0; }
  std::string value(std::size_t row, std::string_view key);  // from 0; empty when it is missing

 private:
  CIXCommon record_;
  bool isReadable_ = false;
  int code_ = -1;
  std::string errorText_;
};

}  // namespace messages
