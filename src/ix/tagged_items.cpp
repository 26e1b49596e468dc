#include "ix/tagged_items.h"

#include <algorithm>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"

namespace {

constexpr std::size_t kMaxItems = 255;
constexpr std::size_t kEntrySize = 5;

std::size_t entrySlots(std::size_t count) { return std::max<std::size_t>(4, (count + 3) / 4 * 4); }

template <typename Items, typename Number>
auto findItem(Items& items, Number number) {
  return std::find_if(items.begin(), items.end(), [number](const auto& item) { return item.first == number; });
}

}  // namespace

bool CWtCache::SetItem(std::uint16_t id, std::string_view bytes) {
  if (bytes.size() > UINT16_MAX) return false;
  if (const auto item = findItem(items_, id); item != items_.end()) {
    item->second = std::string(bytes);
  } else {
    items_.emplace_back(id, bytes);
  }
  return true;
}

std::optional<std::string_view> CWtCache::GetItem(std::uint16_t id) const {
  const auto item = findItem(items_, id);
  if (item == items_.end()) return std::nullopt;
  return item->second;
}

std::size_t CPolymer::blockSize(std::size_t count) { return 1 + kEntrySize * entrySlots(count); }

bool CPolymer::Attach(std::string_view block) {
  items_.clear();
  payload_ = 0;
  foundation::ByteReader in(block);
  const std::size_t count = in.u8();
  foundation::ByteReader entries = in.part(blockSize(count) - 1);
  decltype(items_) items;
  for (std::size_t i = 0; i < count && in.ok(); ++i) {
    const std::uint8_t tag = entries.u8();
    items.emplace_back(tag, in.bytes(entries.u32()));
  }
  if (!in.atEnd() || block.size() > capacity_) return false;
  items_ = std::move(items);
  payload_ = block.size() - blockSize(count);
  return true;
}

std::string CPolymer::GetBlock() const {
  foundation::ByteWriter out;
  out.u8(std::uint8_t(items_.size()));
  for (const auto& [tag, bytes] : items_) {
    out.u8(tag);
    out.u32(std::uint32_t(bytes.size()));
  }
  out.zeros(kEntrySize * (entrySlots(items_.size()) - items_.size()));
  for (const auto& item : items_) out.append(item.second);
  return out.take();
}

bool CPolymer::SetItem(std::uint8_t tag, std::string_view bytes) {
  const auto item = findItem(items_, tag);
  const bool isNew = item == items_.end();
  if (isNew && items_.size() == kMaxItems) return false;
  const std::size_t payload = payload_ - (isNew ? 0 : item->second.size()) + bytes.size();
  if (payload > UINT32_MAX || blockSize(items_.size() + isNew) + payload > capacity_) return false;

  if (isNew) {
    items_.emplace_back(tag, bytes);
  } else {
    item->second = std::string(bytes);
  }
  payload_ = payload;
  return true;
}

bool CPolymer::SetString(std::uint8_t tag, std::string_view text, std::size_t maximum) {
  if (maximum > 0) text = text.substr(0, maximum - 1);
  return SetItem(tag, std::string(text) + '\0');
}

std::optional<std::string_view> CPolymer::GetItem(std::uint8_t tag) const {
  const auto item = findItem(items_, tag);
  if (item == items_.end()) return std::nullopt;
  return item->second;
}

std::string_view CPolymer::GetString(std::uint8_t tag) const {
  const std::string_view bytes = GetItem(tag).value_or(std::string_view());
  return bytes.substr(0, bytes.find('\0'));
}

std::optional<CWtCache> CookieStore::items() const {
  CWtCache found;
  foundation::ByteReader in(bytes);
  while (in.ok() && in.left() > 0) {
    const std::uint16_t id = in.u16();
    found.SetItem(id, in.bytes(in.u16()));
  }
  return in.ok() ? std::optional(std::move(found)) : std::nullopt;
}

bool CookieStore::Add(std::uint16_t id, std::string_view value, bool allowDuplicates) {
  const std::optional<CWtCache> known = items();
  if (!known || known->GetItem(id)) return known && allowDuplicates;
  foundation::ByteWriter out;
  out.u16(id);
  out.u16(std::uint16_t(value.size()));
  out.append(value);
  if (value.size() > UINT16_MAX || bytes.size() + out.size() > capacity) return false;
  bytes += out.bytes();
  return true;
}
