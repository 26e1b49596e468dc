// A client of the trading centre that writes its packets by hand. From the library it takes only the ciphers and the
// readers of dictionaries and records.
#pragma once

#include <map>
#include <optional>
#include <string>
#include <vector>

#include "ix/field_dictionary.h"
#include "ix/tagged_items.h"
#include "market/wire/body_cipher.h"
#include "market/wire_client.h"

namespace market::test {

using Fields = std::map<int, std::string>;  // UTF-8

struct TradingAnswer {
  int packetCode = 0;
  int code = 0;  // of the record, or of a refusal 4200
  std::string text{};
  int total = 0;
  std::string nextPage{};
  std::vector<Fields> rows{};
};

class TradingClient {
 public:
  explicit TradingClient(std::uint16_t port);

  struct Packet {
    int code = 0;
    std::string body{};  // plain
  };
  static std::string packet(std::uint16_t code, std::string_view option, std::string_view body,
                            std::uint32_t serial = 1, std::uint8_t cipher = 0,
                            std::optional<std::size_t> plainLength = {});
  void send(std::uint16_t code, std::string_view option, std::string_view body);
  // Code 0 when the connection has ended.
  Packet receive();
  Packet ask(std::uint16_t code, std::string_view option, std::string_view body);

  // The four steps of opening a connection, in their order. Each gives the answer's items.
  CPolymer askInformation();
  CPolymer agreeKeys();
  TradingAnswer logIn(const std::string& customer, const std::string& password = "123456");
  CPolymer askDictionaries();
  // Takes all four steps.
  TradingAnswer open(const std::string& customer);

  // With the customer and password of the login, unless the fields have others.
  void sendCall(int function, Fields fields);
  TradingAnswer call(int function, Fields fields = {});

  std::string entryDictionary, dictionary;  // as they came
  std::string information;                  // the deciphered answer of 3002
  WireClient wire;

 private:
  std::string recordOf(const std::string& block, int function, Fields fields) const;
  TradingAnswer read(const Packet& packet, const std::string& block, int function, std::size_t offset) const;

  BodyCipher cipher_;
  std::uint8_t cipherType_ = 0;
  std::uint32_t serial_ = 0;
  std::string customer_, password_;
};

}  // namespace market::test
