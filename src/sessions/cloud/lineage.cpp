#include "sessions/cloud/lineage.h"

#include <algorithm>
#include <charconv>

#include "foundation/text/gbk_steps.h"

namespace cloud {

Lineage::Lineage(std::string_view text) : replaces(text.starts_with('!')) {
  if (replaces) text.remove_prefix(1);
  for (const std::string_view entry : foundation::splitGbk(text, ',')) {
    if (entry.find(':') != kDeviceLength) continue;
    std::uint32_t number = 0;
    std::from_chars(entry.data() + kDeviceLength + 1, entry.data() + entry.size(), number);
    if (number > 0) add(entry.substr(0, kDeviceLength), number);
  }
}

std::string Lineage::text() const {
  std::string text;
  for (const Upload& upload : uploads_)
    text += (text.empty() ? "" : ",") + upload.device + ':' + std::to_string(upload.number);
  return replaces ? '!' + text : text;
}

std::uint32_t Lineage::numberOf(std::string_view device) const {
  const auto upload = std::ranges::find(uploads_, device, &Upload::device);
  return upload == uploads_.end() ? 0 : upload->number;
}

bool Lineage::includes(const Lineage& other) const {
  return std::ranges::all_of(other.uploads_,
                             [&](const Upload& upload) { return numberOf(upload.device) >= upload.number; });
}

Lineage Lineage::joined(const Lineage& other) const {
  Lineage both = *this;
  for (const Upload& upload : other.uploads_) both.add(upload.device, upload.number);
  return both;
}

void Lineage::add(std::string_view device, std::uint32_t number) {
  constexpr std::size_t kMostDevices = 8;
  if (const auto known = std::ranges::find(uploads_, device, &Upload::device); known != uploads_.end())
    known->number = std::max(known->number, number);
  else if (uploads_.size() < kMostDevices)
    uploads_.push_back({std::string(device), number});
}

}  // namespace cloud
