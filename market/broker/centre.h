// The trading centre: the packets in which clients reach the broker. A client goes 3000, 3002, 3005, 3006, 3007,
// perhaps 3014, and calls functions with 4000 from then on. "items" are tagged items (ix/tagged_items.h).
//
//   code        option                     request                                answer
//   3000, 3010                             load                                   u32 load, u32 capacity, u32 flags
//   3002                                   server information                     44 bytes, items; under cipher 2
//   3005        u16 entry point            16 u32 flags, u16 n, [516] client's    u16 n, [516] session key, u32 +
//   items;
//                                          key; 554 2 x [16] digests held         under cipher 2
//   3006        32, u16 function at 7      u32 + record                           u32 0, u32 start, i32 0, u32 + record
//   3007        u32 branch                 8 [16] digest of the configuration,    u32, u32, u32 + items
//                                          6 x [16] of the dictionaries
//   3014                                   4 u8 index, [16] digest, u32 length,   [16] digest, u32 length, u32 offset,
//                                          u32 received                           u32 + bytes
//   4000        27, u16 function at 2      u32 + record                           i32 0, u32 + record
//   3013        28, u16 function at 3      u32 + record                           u32 0, i32 0, u32 + record
//   3012                                   u32 + bytes                            u32 0, the same
//   3001, 3008, 3009                       heartbeat, notices                     u32 0
#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <string_view>

#include "market/broker/books/broker.h"
#include "market/broker/dictionary.h"
#include "market/broker/record.h"
#include "market/market_clock.h"
#include "market/test_controls.h"
#include "market/wire/key_exchange.h"
#include "market/wire/reply.h"

namespace market::broker {

// What the centre knows of one connection.
struct Line {
  std::shared_ptr<const Dictionaries> dictionaries{};  // the edition of the time when it was opened
  std::set<const Customer*> customers{};               // logged in here
  std::map<const Customer*, std::string> kicked{};     // customers who were kicked out since, with the reason
};

class Centre {
 public:
  // All outlive the centre.
  Centre(Broker& broker, KeyExchange& keys, const MarketClock& clock);

  struct Packet {
    std::uint16_t command = 0;
    std::string_view option{}, body{};
    std::string_view address{};  // the client's, in 16 bytes
    Request request{};           // of a function call
    int function = 0;
  };
  // Takes the record of a function call apart, and tells `seen` all of it but its secrets. False for a damaged one.
  bool read(Line& line, Packet& packet, Seen& seen);
  // Nothing for a damaged request: it ends the connection. Faults of inner lengths are built in here.
  std::optional<Reply> answer(Line& line, BodyCipher& cipher, const Packet& packet, const std::optional<Fault>& fault);

  // What tests change.
  struct Controls {
    bool full = false;          // no capacity left
    bool download = false;      // dictionaries go by 3014
    bool orderTimeout = false;  // the next order is filled, but not answered
    std::size_t pageSize = 0;   // 0: each function's own
    std::string notice{};       // shown at the login
  } controls;
  // For the connections that are opened from now on.
  void changeDictionaries();
  const CBlowfish& secureCipher() const { return secureCipher_; }

 private:
  struct WrongLengths {
    int items = 0, text = 0, count = 0;
  };

  const Dictionaries& dictionariesOf(Line& line);
  std::string serverInformation(std::string_view address, const WrongLengths& wrong);
  std::optional<Reply> answerKeys(Line& line, BodyCipher& cipher, std::string_view body, const WrongLengths& wrong);
  std::optional<Reply> answerBranch(Line& line, std::string_view body, const WrongLengths& wrong);
  std::optional<Reply> answerDownload(Line& line, std::string_view body);
  Reply answerFunction(Line& line, const Packet& packet, const WrongLengths& wrong, const std::optional<Fault>& fault);

  Broker& broker_;
  KeyExchange& keys_;
  const MarketClock& clock_;
  std::uint32_t started_;
  CBlowfish secureCipher_;
  int edition_ = 0;
  std::shared_ptr<const Dictionaries> dictionaries_;  // made when the first client needs them
};

// A packet that nobody asked for: 4300 a message, 4302 a job, 4305 the server's state. Nothing for other codes.
std::optional<std::string> centrePush(int code, std::string_view text);

}  // namespace market::broker
