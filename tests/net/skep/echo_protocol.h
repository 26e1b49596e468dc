// A protocol for tests, and the surroundings of a peer that speaks it.
//
//   offset   width   content (little-endian)
//   0        4       serial; 0 for a push
//   4        1       compression
//   5        1       cipher
//   6        2       percent
//   8        4       length of the body as it is sent
//   12       4       plain length of the body
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <memory>
#include <mutex>
#include <string>

#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "net/skep/client.h"
#include "net/skep/client_model.h"
#include "net/skep/peer.h"
#include "support/test_folders.h"
#include "tests/net/loopback_server.h"

constexpr size_t kEchoHeader = 16;

inline std::string echoPacket(uint32_t serial, std::string_view body, uint16_t percent = 100) {
  foundation::ByteWriter out;
  out.u32(serial);
  out.u16(0);
  out.u16(percent);
  out.u32(uint32_t(body.size()));
  out.u32(uint32_t(body.size()));
  out.append(body);
  return out.take();
}

// One whole packet from a visitor; empty when the connection ended.
inline std::string readEcho(Visitor& visitor) {
  const std::string header = visitor.read(kEchoHeader);
  if (header.size() < kEchoHeader) return {};
  foundation::ByteReader in(header);
  in.seek(8);
  return header + visitor.read(in.u32());
}

inline uint32_t serialOf(std::string_view packet) { return foundation::ByteReader(packet).u32(); }
inline std::string bodyOf(const SkepReport& report) {
  return report.answer ? report.answer->packet.substr(kEchoHeader) : "no answer";
}

// The answer to everything: the same packet.
inline void echoAll(Visitor& visitor) {
  for (std::string packet; !(packet = readEcho(visitor)).empty();) visitor.write(packet);
}

// Keeps the reports it gets until a test takes them.
class Listener : public CSkepCaller {
 public:
  void OnTransaction(CSkepPeer&, SkepReport& report) override {
    const std::lock_guard guard(lock_);
    reports_.push_back(std::move(report));
    came_.notify_all();
  }
  // The next report; one without a transaction when none came in ten seconds.
  SkepReport next() {
    std::unique_lock lock(lock_);
    if (!came_.wait_for(lock, std::chrono::seconds(10), [this] { return !reports_.empty(); })) return {};
    SkepReport report = std::move(reports_.front());
    reports_.pop_front();
    return report;
  }
  size_t count() {
    const std::lock_guard guard(lock_);
    return reports_.size();
  }

 private:
  std::mutex lock_;
  std::condition_variable came_;
  std::deque<SkepReport> reports_;
};

class EchoPeer : public CSkepPeer {
 public:
  uint8_t cipher = 0;
  const std::shared_ptr<Listener> events = std::make_shared<Listener>();  // pushes and the end of the connection

  void OnTransaction(CSkepPeer& peer, SkepReport& report) override { events->OnTransaction(peer, report); }

  bool EncodeRequestPacket(SkepTransaction& transaction) override {
    std::string& packet = transaction.request.packet;
    const uint32_t plain = uint32_t(packet.size() - kEchoHeader);
    const auto coding = EncodeBody(packet, kEchoHeader, transaction.flags, cipher);
    if (!coding) return false;
    foundation::ByteWriter header;
    header.u32(transaction.serial);
    header.u8(coding->compression);
    header.u8(coding->cipher);
    header.u16(100);
    header.u32(uint32_t(packet.size() - kEchoHeader));
    header.u32(plain);
    packet.replace(0, kEchoHeader, header.bytes());
    return true;
  }
  bool DecodeAnswerPacket(SkepMsg& answer) override {
    foundation::ByteReader in(answer.packet);
    in.skip(4);
    const net::BodyCoding coding{.compression = in.u8(), .cipher = in.u8()};
    in.skip(6);
    const uint32_t plain = in.u32();
    if (!DecodeBody(answer.packet, kEchoHeader, coding) || answer.packet.size() < kEchoHeader + plain) return false;
    answer.packet.resize(kEchoHeader + plain);
    answer.bodyLength = plain;
    return true;
  }
  size_t MeasurePacket(std::string_view received) const override {
    if (received.size() < kEchoHeader) return kEchoHeader;
    foundation::ByteReader in(received);
    in.seek(8);
    const size_t length = in.u32();
    return length == 0xBADBAD ? 0 : kEchoHeader + length;
  }
  std::optional<SkepRoute> RouteAnswerPacket(std::string_view packet) const override {
    foundation::ByteReader in(packet);
    const uint32_t serial = in.u32();
    in.skip(2);
    return SkepRoute{.serial = serial, .percent = in.u16()};
  }

  std::shared_ptr<SkepTransaction> request(std::string_view body, uint16_t flags = 0) {
    auto transaction = AllocRequest(0);
    transaction->flags = flags;
    transaction->request.packet = std::string(kEchoHeader, '\0') + std::string(body);
    return transaction;
  }
};

// A running model, and peers that are connected to a server of the test.
class SkepSurroundings {
 public:
  SkepSurroundings() { model->Startup(); }
  ~SkepSurroundings() { model->Cleanup(); }

  std::shared_ptr<EchoPeer> peer(uint32_t number = 0) {
    auto made = std::make_shared<EchoPeer>();
    made->BindCliModel(model);
    made->SetPeerNumber(number);
    return made;
  }
  static SkepTarget target(uint16_t port) { return {.name = "test", .host = "127.0.0.1", .port = port}; }
  // Connects and gives the report of it.
  static SkepReport connect(const std::shared_ptr<EchoPeer>& peer, uint16_t port) {
    const auto listener = std::make_shared<Listener>();
    peer->ConnectEx(target(port), 0, listener);
    return listener->next();
  }
  std::shared_ptr<EchoPeer> connected(uint16_t port) {
    auto made = peer();
    return connect(made, port).failed() ? nullptr : made;
  }

  CSysRSManager manager;
  const std::shared_ptr<CSkepCliModel> model = std::make_shared<CSkepCliModel>(manager);
};
