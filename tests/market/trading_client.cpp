#include "market/trading_client.h"

#include "crypto/digest/md5.h"
#include "crypto/publickey/public_key.h"
#include "foundation/text/base64.h"
#include "foundation/text/gbk.h"
#include "ix/record.h"
#include "market/bytes.h"
#include "market/shipped_files.h"

namespace market::test {
namespace {

template <class Number>
std::string raw(Number number) {
  return {reinterpret_cast<const char*>(&number), sizeof number};
}

std::string sized(const std::string& bytes) { return raw(std::uint32_t(bytes.size())) + bytes; }

CPolymer itemsAt(const std::string& body, std::size_t offset) {
  CPolymer items;
  EXPECT_TRUE(items.Attach(std::string_view(body).substr(offset + 4, at<std::uint32_t>(body, offset))));
  return items;
}

CIXDict imported(const std::string& block) {
  CIXDict dictionary;
  EXPECT_TRUE(dictionary.ImportDictBuf(block, true));
  return dictionary;
}

std::string sealed(const std::string& value) {
  const std::string key = shippedKey("SecureFieldKey");
  std::string bytes = raw(std::uint16_t(value.size())) + value;
  bytes.resize((bytes.size() + 7) / 8 * 8);
  CBlowfish(crypto::Bytes(key.c_str(), key.size() + 1)).Encrypt(bytes);
  return clibBase64Encode(bytes);
}

}  // namespace

TradingClient::TradingClient(std::uint16_t port) : wire(port), cipher_(shippedKey("TransportKey")) {}

std::string TradingClient::packet(std::uint16_t code, std::string_view option, std::string_view body,
                                  std::uint32_t serial, std::uint8_t cipher, std::optional<std::size_t> plainLength) {
  return char(14 | cipher << 5) + raw(serial) + char(option.size()) + raw(std::uint16_t(body.size())) +
         raw(std::uint16_t(plainLength.value_or(body.size()))) + raw(code) + std::string(option) + std::string(body);
}

void TradingClient::send(std::uint16_t code, std::string_view option, std::string_view body) {
  const auto encoded = cipher_.encode(body, cipherType_, BodyCipher::Packing::never);
  wire.sendBytes(packet(code, option, encoded->body, ++serial_, cipherType_, body.size()));
}

TradingClient::Packet TradingClient::receive() {
  const std::string header = wire.receiveBytes(16);
  if (header.size() < 16) return {};
  const Coding coding{std::uint8_t(header[4] & 0x10 ? 3 : 0), std::uint8_t(std::uint8_t(header[4]) >> 5)};
  const auto body =
      cipher_.decode(wire.receiveBytes(at<std::uint16_t>(header, 12)), coding, at<std::uint16_t>(header, 14));
  EXPECT_TRUE(body);
  const auto serial = at<std::uint32_t>(header, 5);
  EXPECT_TRUE(serial == serial_ || serial == 0);
  return {at<std::uint16_t>(header, 10), body.value_or("")};
}

TradingClient::Packet TradingClient::ask(std::uint16_t code, std::string_view option, std::string_view body) {
  send(code, option, body);
  return receive();
}

CPolymer TradingClient::askInformation() {
  information = ask(3002, {}, std::string(92, '\0')).body;
  cipher_.decipherBlocks(information);
  return itemsAt(information, 40);
}

CPolymer TradingClient::agreeKeys() {
  static const crypto::KeyPair keys = *pkGenerateKeyPair(1, 4);
  const std::size_t blocks = keys.publicBlob.size() / 8 * 8;
  std::string body(586, '\0');
  body[16] = 1;
  body.replace(20, 2 + keys.publicBlob.size(),
               raw(std::uint16_t(keys.publicBlob.size())) +
                   cipher_.encipheredBlocks(keys.publicBlob.substr(0, blocks)) + keys.publicBlob.substr(blocks));
  body.replace(554, 16, raw(MD5OfBuffer(entryDictionary)));
  std::string answer = ask(3005, raw(std::uint16_t{1}), body).body;
  cipher_.decipherBlocks(answer);
  const auto key = pkPrivateDecrypt(1, answer.substr(2, at<std::uint16_t>(answer, 0)), keys.privateBlob);
  EXPECT_TRUE(key && cipher_.setSessionKey({}, *key));
  cipherType_ = 1;
  CPolymer items = itemsAt(answer, 518);
  if (items.HasItem(15)) entryDictionary = *items.GetItem(15);
  return items;
}

TradingAnswer TradingClient::logIn(const std::string& customer, const std::string& password) {
  customer_ = customer;
  password_ = password;
  const std::string record = recordOf(entryDictionary, 100, {{125, "8"}, {123, customer}});
  return read(ask(3006, std::string(ByteFixture(32).u16(7, 100)), sized(record)), entryDictionary, 100, 12);
}

CPolymer TradingClient::askDictionaries() {
  std::string body(120, '\0');
  body.replace(24, 16, raw(MD5OfBuffer(dictionary)));
  CPolymer items = itemsAt(ask(3007, raw(1u), body).body, 8);
  if (items.HasItem(17)) dictionary = *items.GetItem(17);
  return items;
}

TradingAnswer TradingClient::open(const std::string& customer) {
  askInformation();
  agreeKeys();
  const TradingAnswer answer = logIn(customer);
  askDictionaries();
  return answer;
}

void TradingClient::sendCall(int function, Fields fields) {
  send(4000, std::string(ByteFixture(27).u16(2, std::uint16_t(function))),
       sized(recordOf(dictionary, function, fields)));
}

TradingAnswer TradingClient::call(int function, Fields fields) {
  sendCall(function, std::move(fields));
  return read(receive(), dictionary, function, 4);
}

std::string TradingClient::recordOf(const std::string& block, int function, Fields fields) const {
  fields.insert({{120, customer_}, {134, sealed(password_)}});
  const auto columns = imported(block).GetStructInfoWithMap(std::uint16_t(function), false);
  std::string record;
  for (const ix::Column& column : columns.value_or(ix::Columns())) {
    record += ix::escape(clibUtf8ToMultiByte(fields[column.fieldId]).view()) + "|";
    fields.erase(column.fieldId);
  }
  EXPECT_EQ(fields, Fields()) << "the request structure lacks these";
  return record + "\r\n" + '\0';
}

TradingAnswer TradingClient::read(const Packet& packet, const std::string& block, int function,
                                  std::size_t offset) const {
  if (packet.code == 0) return {};
  if (packet.code == 4200)
    return {4200, at<std::int32_t>(packet.body, 16), clibMultiByteToUtf8(textAt(packet.body, 22))};
  EXPECT_EQ(at<std::int32_t>(packet.body, offset - 4), 0);
  EXPECT_EQ(at<std::uint32_t>(packet.body, offset), packet.body.size() - offset - 4);
  const CIXDict structures = imported(block);
  CIXCommon record(&structures);
  EXPECT_TRUE(record.CreateStructToNodeRead(std::uint32_t(function + 1), packet.body.substr(offset + 4)));
  TradingAnswer answer{packet.code, record.GetReturnNo(), clibMultiByteToUtf8(record.GetErrmsg().value_or(TClibStr())),
                       record.GetTotalReturn(), record.GetNextPageID().value_or("")};
  for (std::size_t line = 1; record.MoveToLine(line); ++line) {
    Fields& row = answer.rows.emplace_back();
    for (std::size_t i = 0; i < record.GetFieldNum(); ++i)
      row[record.GetFieldIDAt(i)] = clibMultiByteToUtf8(record.GetItemValueByExtIndex(i).value());
  }
  return answer;
}

}  // namespace market::test
