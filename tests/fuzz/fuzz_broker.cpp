// What clients send to the trading centre. Whole packets get their noise in fuzz_market; here the header is sound, so
// that the noise reaches the bodies and the broker's functions.
//
//   u16 code, body                                   a packet of the login
//   "function field=value field=value ...", lines    calls of the customer 10001, unless they name another
#include <string>
#include <string_view>

#include "foundation/bytes/byte_writer.h"
#include "ix/value_codec.h"
#include "market/server.h"

namespace {

void answer(market::Server& server, std::uint16_t code, std::string_view option, std::string_view body) {
  market::broker::Line line;
  market::BodyCipher cipher("key");
  market::broker::Centre::Packet packet{code, option, body, std::string_view("0123456789abcdef")};
  market::Seen seen;
  if (server.centre().read(line, packet, seen)) server.centre().answer(line, cipher, packet, {});
}

void call(market::Server& server, std::string_view text) {
  static const market::broker::Dictionaries dictionaries(0);
  foundation::ByteWriter option, body;
  option.u16(0);
  option.u16(std::uint16_t(market::wholeNumber(market::takeWord(text)).value_or(0)));
  std::map<int, std::string> values{{120, "10001"}, {134, "123456"}};
  while (!text.empty()) {
    const std::string word = market::takeWord(text);
    const std::size_t equals = word.find('=');
    values[market::wholeNumber(word.substr(0, equals)).value_or(0)] = word.substr(equals + 1);
  }
  std::string record;
  for (const int field : dictionaries.requestFields) record += ix::escape(values[field]) + "|";
  body.u32(std::uint32_t(record.size() + 2));
  body.append(record + "\r\n");
  answer(server, 4000, option.bytes(), body.bytes());
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
  static market::Server server({.at = 9 * 3600 + 31 * 60});
  std::string_view bytes(reinterpret_cast<const char*>(data), size);
  if (size < 2) return 0;
  const std::string_view option("\0\0\xCA\0\0\0\0\x64\0", 9);
  answer(server, std::uint16_t(data[0] | data[1] << 8), option, bytes.substr(2));

  // A call that changed a password would leave all later ones outside.
  for (market::broker::Customer& customer : server.broker().customers()) customer.password = "123456";
  while (!bytes.empty()) {
    const std::string_view line = bytes.substr(0, bytes.find('\n'));
    bytes.remove_prefix(std::min(line.size() + 1, bytes.size()));
    call(server, line);
  }
  return 0;
}
