// How the records of this room are described: one list of fields with their offsets serves both directions.
//
//   void layout(auto& body, Like<TradesRequest> auto& request) {
//     auto record = body.record(46);
//     record.function(request.function);
//     record.security(2, request.security);
//     record.i32(30, request.start);
//   }
//   template std::optional<std::string> write(const TradesRequest&);
//   template std::optional<TradesRequest> read(std::string_view);
//
// `body` and `record` are either the readers or the writers below, which have the same operations.
// Only the sources of this room include this header.
#pragma once

#include <algorithm>
#include <concepts>
#include <cstdint>
#include <cstring>
#include <limits>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "foundation/bytes/byte_reader.h"
#include "marketdata/record.h"
#include "marketdata/security_key.h"
#include "marketdata/wire_text.h"

namespace marketdata {

template <class Value, class Record>
concept Like = std::same_as<std::remove_const_t<Value>, Record>;

// Reads the fields of one record. A record that isn't there has only zeros and empty texts.
class RecordReader {
 public:
  RecordReader(std::string_view bytes, bool& damaged) : bytes_(bytes), damaged_(damaged) {}

  void u8(std::size_t offset, auto& value) const { take(value, at(offset).u8()); }
  void i8(std::size_t offset, auto& value) const { take(value, at(offset).i8()); }
  void u16(std::size_t offset, auto& value) const { take(value, at(offset).u16()); }
  void i16(std::size_t offset, auto& value) const { take(value, at(offset).i16()); }
  void u32(std::size_t offset, auto& value) const { take(value, at(offset).u32()); }
  void i32(std::size_t offset, auto& value) const { take(value, at(offset).i32()); }
  void f32(std::size_t offset, auto& value) const { take(value, at(offset).f32()); }
  void text(std::size_t offset, std::size_t width, std::string& value) const {
    value = fromGbk(at(offset).text(width));
  }
  void utf8(std::size_t offset, std::size_t width, std::string& value) const {
    value = validUtf8(at(offset).text(width));
  }
  void security(std::size_t offset, SecurityKey& value) const {
    i16(offset, value.market);
    text(offset + 2, 22, value.code);
  }
  // Numbers that never vary: the reader leaves them alone, but a record of another function is refused.
  void function(std::uint16_t number) const { damaged_ |= at(0).u16() != number; }
  void always(std::size_t, std::unsigned_integral auto) const {}

 private:
  foundation::ByteReader at(std::size_t offset) const {
    foundation::ByteReader reader(bytes_);
    reader.seek(offset);
    return reader;
  }
  template <class Value>
  static void take(Value& value, auto number) {
    value = static_cast<Value>(number);
  }

  std::string_view bytes_;
  bool& damaged_;
};

// Writes the fields of one record that stands zeroed at the end of a body.
class RecordWriter {
 public:
  RecordWriter(std::string& body, std::size_t start, bool& damaged) : body_(body), start_(start), damaged_(damaged) {}

  void u8(std::size_t offset, auto value) const { put<std::uint8_t>(offset, value); }
  void i8(std::size_t offset, auto value) const { put<std::int8_t>(offset, value); }
  void u16(std::size_t offset, auto value) const { put<std::uint16_t>(offset, value); }
  void i16(std::size_t offset, auto value) const { put<std::int16_t>(offset, value); }
  void u32(std::size_t offset, auto value) const { put<std::uint32_t>(offset, value); }
  void i32(std::size_t offset, auto value) const { put<std::int32_t>(offset, value); }
  void f32(std::size_t offset, auto value) const { put<float>(offset, value); }
  void text(std::size_t offset, std::size_t width, const std::string& value) const {
    const std::optional<std::string> gbk = toGbk(value);
    damaged_ |= !gbk;
    if (gbk) putText(offset, std::string_view(*gbk).substr(0, wholeGbk(*gbk, width - 1)));
  }
  void utf8(std::size_t offset, std::size_t width, const std::string& value) const {
    putText(offset, std::string_view(value).substr(0, wholeUtf8(value, width - 1)));
  }
  void security(std::size_t offset, const SecurityKey& value) const {
    i16(offset, value.market);
    text(offset + 2, 22, value.code);
  }
  void function(std::uint16_t number) const { u16(0, number); }
  void always(std::size_t offset, std::unsigned_integral auto value) const { put<decltype(value)>(offset, value); }

 private:
  template <class Number>
  void put(std::size_t offset, auto value) const {
    const auto number = static_cast<Number>(value);
    std::memcpy(body_.data() + start_ + offset, &number, sizeof number);
  }
  void putText(std::size_t offset, std::string_view text) const {
    std::memcpy(body_.data() + start_ + offset, text.data(), text.size());
  }

  std::string& body_;
  std::size_t start_;
  bool& damaged_;
};

// A text after the records; its length stands in one of them.
enum class TailKind { gbk, utf8, raw };
struct Tail {
  TailKind kind;
  std::size_t length = 0;
  std::string bytes;  // the writer's
};

class BodyReader {
 public:
  explicit BodyReader(std::string_view bytes) : bytes_(bytes) {}

  // The next `size` bytes, without which there is no record at all.
  RecordReader record(std::size_t size) {
    damaged_ |= bytes_.left() < size;
    return {bytes_.bytes(size), damaged_};
  }

  // What a record will say of a list, a block or a text that follows it: known to the writer only.
  std::int64_t count(const auto&) const { return 0; }
  bool has(const auto&) const { return false; }
  Tail tail(TailKind kind, const std::string&) const { return {kind, 0, {}}; }

  // `promised` entries of `size` bytes, or as many whole ones as there are.
  template <class Item>
  void list(std::int64_t promised, std::vector<Item>& items, std::size_t size, auto&& fields) {
    const auto wanted = static_cast<std::size_t>(std::max<std::int64_t>(promised, 0));
    items.resize(std::min(wanted, left() / size));
    for (Item& item : items) fields(RecordReader(bytes_.bytes(size), damaged_), item);
    cut_ |= items.size() < wanted;
  }
  void list(std::int64_t promised, auto& items, std::size_t size) {
    list(promised, items, size, [](const auto& record, auto& item) { layout(record, item); });
  }
  template <class Block>
  void block(bool present, std::optional<Block>& block, std::size_t size) {
    if (!present) return;
    cut_ |= left() < size;
    if (!cut_) layout(RecordReader(bytes_.bytes(size), damaged_), block.emplace());
  }
  void text(const Tail& tail, std::string& value) {
    std::string_view bytes = bytes_.bytes(std::min(tail.length, left()));
    cut_ |= bytes.size() < tail.length;
    if (tail.kind != TailKind::raw) bytes = bytes.substr(0, bytes.find('\0'));
    value = tail.kind == TailKind::gbk    ? documentFromGbk(bytes)
            : tail.kind == TailKind::utf8 ? validUtf8(bytes)
                                          : std::string(bytes);
  }
  // A text without a length of its own: everything after the records.
  void rest(TailKind kind, std::string& value) { text({kind, left(), {}}, value); }

  void refuse() { damaged_ = true; }
  bool damaged() const { return damaged_; }
  bool cut() const { return cut_; }

 private:
  std::size_t left() const { return cut_ ? 0 : bytes_.left(); }

  foundation::ByteReader bytes_;
  bool damaged_ = false;
  bool cut_ = false;  // the body is truncated; later fields can't be read
};

class BodyWriter {
 public:
  RecordWriter record(std::size_t size) {
    const std::size_t start = body_.size();
    body_.resize(start + size);
    return {body_, start, damaged_};
  }

  std::int64_t count(const auto& list) const {
    return std::min<std::int64_t>(std::ssize(list), std::numeric_limits<std::int16_t>::max());
  }
  bool has(const auto& block) const { return block.has_value(); }
  Tail tail(TailKind kind, const std::string& value) {
    std::optional<std::string> bytes = kind == TailKind::gbk ? toGbk(value) : value;
    damaged_ |= !bytes;
    const std::size_t length = bytes ? bytes->size() : 0;
    return {kind, length, std::move(bytes).value_or("")};
  }

  template <class Item>
  void list(std::int64_t count, const std::vector<Item>& items, std::size_t size, auto&& fields) {
    for (const Item& item : std::span(items).first(static_cast<std::size_t>(count))) fields(record(size), item);
  }
  void list(std::int64_t count, const auto& items, std::size_t size) {
    list(count, items, size, [](const auto& record, const auto& item) { layout(record, item); });
  }
  template <class Block>
  void block(bool, const std::optional<Block>& block, std::size_t size) {
    if (block) layout(record(size), *block);
  }
  void text(const Tail& tail, const std::string&) { body_ += tail.bytes; }
  void rest(TailKind kind, const std::string& value) { text(tail(kind, value), value); }

  void refuse() { damaged_ = true; }
  std::optional<std::string> take() { return damaged_ ? std::nullopt : std::optional(std::move(body_)); }

 private:
  std::string body_;
  bool damaged_ = false;
};

template <class Record>
std::optional<std::string> write(const Record& record) {
  BodyWriter body;
  layout(body, record);
  return body.take();
}

template <class Record>
std::optional<Record> read(std::string_view bytes) {
  BodyReader body(bytes);
  std::optional<Record> record(std::in_place);
  layout(body, *record);
  constexpr bool maybeCut = requires { record->cut; };
  if constexpr (maybeCut) record->cut = body.cut();
  if (body.damaged() || (!maybeCut && body.cut())) record.reset();
  return record;
}

}  // namespace marketdata
