// Calls by name, such as "SSO:applysso", whose body is a text, a record or JSON.
//
//   request 9803    option: name and a zero byte, JSON of the options (or nothing) and a zero byte; at most 254 bytes
//   answer          one packet or several; their bodies are joined, an option may name a route (route_information.h)
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "access/engine/job_life.h"
#include "foundation/config/json/json_value.h"

namespace vyr::ulmex {

constexpr std::uint16_t kNamedCall = 9803;
// Nothing when the option is too long.
std::optional<std::string> namedCallOption(std::string_view name, const JsonHandle& options);

}  // namespace vyr::ulmex

// "CTAJob_InetTJS" and "CTAJob_IX" are the same under other names.
class CTAJob_InetTQL : public CTABinaryJob {
 public:
  explicit CTAJob_InetTQL(vyr::ulmex::JobKind kind = vyr::ulmex::JobKind::inetTql, std::string name = {});

  // Set: "Name"; "OptionRIJS" member, text (an empty member replaces them all).
  // Get: "Name"; "OptionRIJS" all options as JSON.
  bool Set(std::string_view key, const vyr::Values& arguments = {}) override;
  vyr::Values Get(std::string_view key) const override;
  std::string_view name() const override { return name_; }

 protected:
  void BuildRequest() override;
  void TakePart(const vyr::ulmex::AnswerParts& parts, bool isFirst) override;
  void OnEnd() override;
  std::string GetJobIdText() const override { return "Name=" + name_; }
  const JsonHandle& options() const { return options_; }

 private:
  std::string name_;
  JsonHandle options_;
};
