#include "net/skep/key_cache.h"

#include <ctime>
#include <span>

#include "crypto/cipher/blowfish.h"
#include "crypto/publickey/public_key.h"
#include "crypto/secure_random.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "net/ini_registry.h"

namespace net {
namespace {

constexpr size_t kPublicSlot = 1024;
constexpr size_t kPrivateSlot = 3072;
constexpr size_t kRecord = 24 + kPublicSlot + kPrivateSlot;
constexpr uint32_t kTypes = 5;
constexpr uint32_t kSlots = 28;  // type + 5 * index
constexpr char kSection[] = "PKI";

std::string valueName(uint32_t type, uint8_t index) {
  return "SKEY-" + std::to_string(type) + "-" + std::to_string(index);
}

// The key that enciphers the cache; unkeyed when it can be neither read nor stored.
CBlowfish cacheCipher() {
  constexpr size_t kLength = 32;
  const std::string path = foundation::appDirectories().config("key-cache.key");
  std::string key = foundation::readFile(path, kLength).value_or("");
  if (key.size() != kLength) {
    std::ignore = foundation::setDamagedFileAside(path);
    key = crypto::secureRandomText(kLength);
    if (foundation::replaceFile(path, key) != foundation::ReplaceResult::done) return {};
  }
  const CBlowfish cipher(key);
  crypto::wipe(key);
  return cipher;
}

std::optional<crypto::KeyPair> readRecord(std::string record, uint32_t type, uint8_t index) {
  if (!cacheCipher().Decrypt(record)) return std::nullopt;
  foundation::ByteReader in(record);
  const bool valid = in.u8() == 1;
  in.seek(4);
  const bool ours = valid && in.u32() == type && in.u8() == index;
  in.seek(24);
  crypto::KeyPair pair;
  pair.publicBlob = in.bytes(kPublicSlot).substr(0, pkGetKeySize(type, index, true));
  pair.privateBlob = in.bytes(kPrivateSlot).substr(0, pkGetKeySize(type, index, false));
  crypto::wipe(record);
  if (!ours || !in.ok() || !pkCheckKeyPair(type, pair.publicBlob, pair.privateBlob)) return std::nullopt;
  return pair;
}

void store(CRegistry& registry, const crypto::KeyPair& pair, uint32_t type, uint8_t index) {
  foundation::ByteWriter out;
  out.u32(1);
  out.u32(type);
  out.u64(index);
  out.i64(std::time(nullptr));
  out.append(pair.publicBlob);
  out.zeros(kPublicSlot - pair.publicBlob.size());
  out.append(pair.privateBlob);
  out.zeros(kPrivateSlot - pair.privateBlob.size());
  std::string record = out.take();
  if (cacheCipher().Encrypt(record))
    registry.WriteBinary(kSection, valueName(type, index), std::as_bytes(std::span(record)));
  else
    crypto::wipe(record);
}

}  // namespace

void KeyCache::SetLocalKeyPath(std::string path) {
  const std::lock_guard guard(lock_);
  path_ = std::move(path);
  pairs_.clear();
}

std::optional<crypto::KeyPair> KeyCache::LoadCachedSessionKey(uint32_t type, uint8_t index) {
  if (type >= kTypes || type + kTypes * index >= kSlots) return std::nullopt;
  const std::lock_guard guard(lock_);
  const std::pair slot(type, index);
  if (const auto found = pairs_.find(slot); found != pairs_.end()) return found->second;

  CRegistry registry(CRegistry::Scope::user);
  registry.SetAppKey(path_);
  std::optional<crypto::KeyPair> pair;
  if (auto record = registry.ReadBinaryFixed(kSection, valueName(type, index), kRecord))
    pair = readRecord(std::move(*record), type, index);
  if (!pair) {
    pair = pkGenerateKeyPair(type, index);
    const bool fits = pair && pair->publicBlob.size() <= kPublicSlot && pair->privateBlob.size() <= kPrivateSlot;
    if (!fits) return std::nullopt;
    store(registry, *pair, type, index);
  }
  pairs_.emplace(slot, *pair);
  return pair;
}

}  // namespace net
