// The broker behind HTTP: POSTs whose body is a block of 20 bytes and, for the last two, a text under 3DES.
//
//   /Session.dll?CMD=sslbalance                                         I|0|now=12&max=300
//   /Trade.dll?FUNCTYPE=0&FUNCID=0                                      I|0|ok
//   /Session.dll?CMD=ssltouch                                           I|0|type=1024&pkey=KEY&spki=1
//   /Session.dll?CMD=sslshake   skey=KEY, under the first key           I|0|Key=KEY
//   /Trade.dll?                 FUNCTYPE=n&FUNCID=n&...& and a record   0 and a record, or E|code|text
//
//   block   at 3: 1 in an enciphered answer; 5 u32 serial; 9 u64 session; 17 the client's sign for "|"
//
// Records (record.h) are those of the dictionaries' first edition.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "crypto/cipher/text_keyed_des.h"
#include "crypto/publickey/key_pair.h"
#include "market/broker/books/broker.h"
#include "market/broker/dictionary.h"
#include "market/broker/record.h"
#include "market/test_controls.h"

namespace market::broker {

// What is known of one connection.
struct HttpLine {
  std::optional<CDes3> sessionCipher{};
  std::uint64_t session = 0;
};

class HttpTrading {
 public:
  // Both outlive it.
  HttpTrading(Broker& broker, const CBlowfish& secureCipher) : broker_(broker), secureCipher_(secureCipher) {}

  struct Post {
    std::size_t size = 0;  // of the whole message
    std::string path{}, block{}, text{};
    std::optional<Request> call{};
    int function = 0;
  };
  // Nothing while the message isn't complete; a size of 0 for what is none.
  static std::optional<Post> cut(std::string_view input);
  // Deciphers it, and tells `seen` all but its secrets: the path as `call`. False for a damaged one.
  bool read(const HttpLine& line, Post& post, Seen& seen);
  // The whole message of the answer.
  std::string answer(HttpLine& line, const Post& post, const std::optional<Fault>& fault);

 private:
  std::string answerText(HttpLine& line, const Post& post);
  std::string shake(HttpLine& line, const Post& post);
  const crypto::KeyPair& keys();

  Broker& broker_;
  const CBlowfish& secureCipher_;
  std::optional<Dictionaries> dictionaries_;  // both made when the first client needs them
  std::optional<crypto::KeyPair> keys_;
  std::uint64_t lastSession_ = 0;
};

}  // namespace market::broker
