// The bodies of the synchronisation's calls: records of one row, tables that come back, and small JSON objects.
// Texts are GBK.
#pragma once

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "access/job.h"
#include "access/values.h"
#include "foundation/config/json/json_value.h"
#include "ix/record.h"
#include "sessions/service_jobs.h"

namespace cloud {

using vyr::mobile::gbkOf;

// Payloads of this length and more don't travel in a request.
inline constexpr std::size_t kTooLongPayload = 6145;
// Lists of this length and more are packed.
inline constexpr std::size_t kPackedFrom = 1024;

// Brokers whose servers have rules of their own.
inline constexpr int kBrokerWithGroupIds = 1, kBrokerWithVersions = 15, kBrokerWithMachines = 16,
                     kBrokerWithoutVersions = 55;

// Kinds of `IAppInfo::ShowMessage`.
inline constexpr std::int32_t kDataChanged = 100, kTextForUser = 101;

// --- requests ---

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

// Why a call wasn't sent.
vyr::ulmex::JobError notSentError();

// --- answers ---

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

// --- JSON ---

// An object whose members read as empty, 0 and false while they are missing. Copies share it.
class JsonObject {
 public:
  struct Member {
    Member(std::string_view name, JsonHandle any) : key(name), value(std::move(any)) {}
    Member(std::string_view name, std::string_view text) : Member(name, clibJsonNewString(TClibStr(text))) {}
    Member(std::string_view name, int number) : Member(name, clibJsonNewInt(number)) {}

    std::string_view key;
    JsonHandle value;
  };

  JsonObject(std::initializer_list<Member> members = {});
  static std::optional<JsonObject> parse(std::string_view text);

  JsonHandle get(std::string_view key) const { return clibJsonGetChild(root_, key); }
  bool has(std::string_view key) const { return clibJsonGetType(get(key)) != JT_NULL; }
  std::string text(std::string_view key) const;  // of an object or array: its JSON
  int number(std::string_view key) const { return clibJsonGetInt(get(key)); }
  bool flag(std::string_view key) const { return clibJsonGetBool(get(key)); }
  void set(std::initializer_list<Member> members);

  const JsonHandle& handle() const { return root_; }
  std::string json() const;

 private:
  JsonHandle root_;
};

}  // namespace cloud
