// The bodies of named calls: records of fields that a client sends, and answers in the same form. A call in JSON is
// answered by a JSON table: [[code,"text",rows,"",""],[keys],[descriptors],[row],...].
#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "foundation/config/json/json_value.h"
#include "ix/record.h"

namespace market {

class CallRecord {
 public:
  CallRecord(std::string_view name, std::string_view body);

  // Every row of the request; one for JSON.
  bool nextRow();
  // UTF-8; empty when the field is missing.
  std::string value(std::string_view key) const;
  std::string value(std::uint16_t fieldId) const;

  struct Answer {
    int code = 0;
    std::string text{};
    std::vector<std::string> keys{};  // names, or numbers of fields
    std::vector<std::vector<std::string>> rows{};
  };
  std::string answer(const Answer& answer) const;

 private:
  std::string record(const Answer& answer) const;
  static std::string table(const Answer& answer);

  bool isRecord_ = false;
  std::size_t row_ = 0;
  CIXCommon record_;
  JsonHandle json_;
};

}  // namespace market
