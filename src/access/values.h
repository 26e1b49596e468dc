// Named parameters of engines, clients, jobs, sessions and services: a key and a short list of values.
// The keys and the order of their values are part of each class's contract.
#pragma once

#include <cstdint>
#include <string>
#include <variant>
#include <vector>

namespace vyr {

// Numbers and flags travel as integers; texts are GBK, bytes are taken as they are.
using Value = std::variant<std::int64_t, std::string>;
using Values = std::vector<Value>;

// The value at `index` in the wanted form; a missing one, or one of the other form, gives `otherwise`.
inline std::int64_t numberAt(const Values& values, std::size_t index, std::int64_t otherwise = 0) {
  const auto* number = index < values.size() ? std::get_if<std::int64_t>(&values[index]) : nullptr;
  return number ? *number : otherwise;
}

inline std::string textAt(const Values& values, std::size_t index, const std::string& otherwise = {}) {
  const auto* text = index < values.size() ? std::get_if<std::string>(&values[index]) : nullptr;
  return text ? *text : otherwise;
}

}  // namespace vyr
