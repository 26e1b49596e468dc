// Which uploads a list descends from: for each device the number of its latest one, the most recent device first.
//
//   "k3Fq9x:12,Zp01aa:3"
//   "!k3Fq9x:13,Zp01aa:3"      sent by force: it is meant to replace also what it doesn't descend from
//
// It travels as "Lineage" in the JSON that servers store unread beside a list. A server's versions only tell that a
// copy is later; this tells whether it was made knowing of what a device holds.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace cloud {

class Lineage {
 public:
  static constexpr std::size_t kDeviceLength = 6;

  Lineage() = default;
  explicit Lineage(std::string_view text);  // what is no entry is left out
  std::string text() const;

  bool replaces = false;
  bool isEmpty() const { return uploads_.empty(); }
  std::uint32_t numberOf(std::string_view device) const;  // 0: none of its uploads
  bool includes(const Lineage& other) const;
  // Both together, this one's devices first. Of more than eight the last are forgotten, so that the text stays short:
  // whoever still knows them merges once more than needed.
  Lineage joined(const Lineage& other) const;

 private:
  struct Upload {
    std::string device;
    std::uint32_t number;
  };
  void add(std::string_view device, std::uint32_t number);

  std::vector<Upload> uploads_;
};

}  // namespace cloud
