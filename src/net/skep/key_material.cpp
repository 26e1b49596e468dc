#include "net/skep/key_material.h"

#include <utility>

#include "crypto/publickey/public_key.h"
#include "foundation/bytes/byte_reader.h"
#include "foundation/bytes/byte_writer.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"

namespace net {
namespace {

constexpr size_t kPublicBlock = 1024;
constexpr size_t kPrivateBlock = 3072;
constexpr size_t kType2Block = 8;
constexpr size_t kType3Block = 48;
constexpr int kSha512 = 7;
constexpr std::string_view kFileMark("PKI\0", 4);

size_t keySize(const SessionParams& params, bool publicKey) {
  return pkGetKeySize(params.publicKeyType, params.keyIndex, publicKey);
}

template <class Cipher, class Operation>
bool applyBlocks(const std::optional<Cipher>& cipher, Operation operation, std::string& data, size_t block) {
  return cipher && data.size() % block == 0 && ((*cipher).*operation)(data);
}

}  // namespace

bool KeyMaterial::SetSessionParams(const SessionParams& params, const std::string& keyPairFile) {
  {
    const std::lock_guard guard(lock_);
    params_ = params;
    session_.SetAlgorithm(params.sessionAlgorithm);
    sessionKeyed_ = false;
  }
  return keyPairFile.empty() || LoadKeyPairFile(keyPairFile) || (GenerateKeyPair() && SaveKeyPairFile(keyPairFile));
}

SessionParams KeyMaterial::GetSessionParams() const {
  const std::lock_guard guard(lock_);
  return params_;
}

void KeyMaterial::SetType2Key(std::string_view keyText) {
  const std::lock_guard guard(lock_);
  if (!type2_.emplace().SetKey(keyText)) type2_.reset();
}

void KeyMaterial::SetType3Key(std::string_view keyText, int mode) {
  const std::lock_guard guard(lock_);
  type3_.emplace(keyText, mode);
}

bool KeyMaterial::HasType2Key() const {
  const std::lock_guard guard(lock_);
  return type2_.has_value();
}

bool KeyMaterial::HasSessionKey() const {
  const std::lock_guard guard(lock_);
  return sessionKeyed_;
}

void KeyMaterial::SetServerPublicKey(std::string_view key) {
  const std::lock_guard guard(lock_);
  const bool usable = !key.empty() && key.size() <= kPublicBlock;
  serverKey_ = usable ? std::string(key) + std::string(kPublicBlock - key.size(), '\0') : std::string();
  serverKeyDigest_ = usable ? MD5OfBuffer(key) : MD5Digest{};
}

MD5Digest KeyMaterial::GetServerKeyDigest() const {
  const std::lock_guard guard(lock_);
  return serverKeyDigest_;
}

void KeyMaterial::SetPeerKeyBlocks(std::optional<crypto::KeyPair> pair) {
  const std::lock_guard guard(lock_);
  pair_ = std::move(pair);
}

std::optional<crypto::KeyPair> KeyMaterial::GetKeyPairBlock() const {
  const std::lock_guard guard(lock_);
  return pair_;
}

bool KeyMaterial::GenerateKeyPair() {
  const SessionParams params = GetSessionParams();
  std::optional<crypto::KeyPair> pair = pkGenerateKeyPair(params.publicKeyType, params.keyIndex);
  if (!pair || !pkCheckKeyPair(params.publicKeyType, pair->publicBlob, pair->privateBlob)) return false;
  SetPeerKeyBlocks(std::move(pair));
  return true;
}

bool KeyMaterial::LoadKeyPairFile(const std::string& path) {
  std::optional<std::string> content = foundation::readFile(path, 20 + kPublicBlock + kPrivateBlock);
  if (!content) return false;
  const SessionParams params = GetSessionParams();

  foundation::ByteReader in(*content);
  const bool ours = in.bytes(kFileMark.size()) == kFileMark && in.u32() == params.publicKeyType &&
                    in.u32() == uint32_t(pkGetKeyBits(params.publicKeyType, params.keyIndex));
  const uint32_t publicSize = in.u32(), privateSize = in.u32();
  const bool sizesFit = publicSize == keySize(params, true) && privateSize == keySize(params, false);
  crypto::KeyPair pair;
  pair.publicBlob = in.bytes(publicSize);
  pair.privateBlob = in.bytes(privateSize);
  crypto::wipe(*content);
  if (!ours || !sizesFit || !in.atEnd() || !pkCheckKeyPair(params.publicKeyType, pair.publicBlob, pair.privateBlob))
    return false;
  SetPeerKeyBlocks(std::move(pair));
  return true;
}

bool KeyMaterial::SaveKeyPairFile(const std::string& path) const {
  const SessionParams params = GetSessionParams();
  std::optional<crypto::KeyPair> pair = GetKeyPairBlock();
  if (!pair) return false;
  pair->publicBlob.resize(keySize(params, true));
  pair->privateBlob.resize(keySize(params, false));

  foundation::ByteWriter out;
  out.append(kFileMark);
  out.u32(params.publicKeyType);
  out.u32(uint32_t(pkGetKeyBits(params.publicKeyType, params.keyIndex)));
  out.u32(uint32_t(pair->publicBlob.size()));
  out.u32(uint32_t(pair->privateBlob.size()));
  out.append(pair->publicBlob);
  out.append(pair->privateBlob);
  std::string content = out.take();
  const bool done = foundation::replaceFile(path, content) == foundation::ReplaceResult::done;
  crypto::wipe(content);
  return done;
}

std::optional<KeyExchange> KeyMaterial::GetKeyExchangeBlock() const {
  const std::lock_guard guard(lock_);
  if (!type2_ || !pair_ || serverKey_.empty()) return std::nullopt;
  std::string publicKey = pair_->publicBlob;
  publicKey.resize(keySize(params_, true));
  std::optional<std::string> signature = pkSignDigest(publicKey, params_.publicKeyType, serverKey_, kSha512);
  const size_t wholeBlocks = publicKey.size() / kType2Block * kType2Block;
  if (!signature || !type2_->Encrypt({publicKey.data(), wholeBlocks})) return std::nullopt;
  return KeyExchange{std::move(publicKey), std::move(*signature)};
}

bool KeyMaterial::SetSessionKey(std::string_view enciphered) {
  std::optional<std::string> key;
  if (!enciphered.empty()) {
    key = PrivateKeyDecrypt(enciphered);
    if (!key || key->empty() || key->size() > 255) return false;
  }
  const std::lock_guard guard(lock_);
  sessionKeyed_ = key && session_.SetKey(*key);
  if (key) crypto::wipe(*key);
  return sessionKeyed_ || enciphered.empty();
}

std::optional<std::string> KeyMaterial::ServerKeyEncrypt(std::string_view data) const {
  const std::lock_guard guard(lock_);
  return serverKey_.empty() ? std::nullopt : pkPublicEncrypt(params_.publicKeyType, data, serverKey_);
}

std::optional<std::string> KeyMaterial::PublicKeyEncrypt(std::string_view data) const {
  const std::lock_guard guard(lock_);
  return pair_ ? pkPublicEncrypt(params_.publicKeyType, data, pair_->publicBlob) : std::nullopt;
}

std::optional<std::string> KeyMaterial::PrivateKeyDecrypt(std::string_view data) const {
  const std::lock_guard guard(lock_);
  return pair_ ? pkPrivateDecrypt(params_.publicKeyType, data, pair_->privateBlob) : std::nullopt;
}

bool KeyMaterial::SessionEncrypt(std::string& data) {
  const std::lock_guard guard(lock_);
  return sessionKeyed_ && (!params_.macPlain || appendDigest(data)) && session_.Encrypt(data) &&
         (!params_.macCipher || appendDigest(data));
}

bool KeyMaterial::SessionDecrypt(std::string& data) {
  const std::lock_guard guard(lock_);
  return sessionKeyed_ && (!params_.macCipher || removeDigest(data)) && session_.Decrypt(data) &&
         (!params_.macPlain || removeDigest(data));
}

bool KeyMaterial::appendDigest(std::string& data) const {
  THashRender digest;
  if (!digest.SetAlgorithm(params_.hashType) || !digest.Update(data)) return false;
  data += digest.Final();
  return true;
}

bool KeyMaterial::removeDigest(std::string& data) const {
  THashRender digest;
  if (!digest.SetAlgorithm(params_.hashType) || data.size() < digest.DigestSize()) return false;
  const size_t length = data.size() - digest.DigestSize();
  if (!digest.Update(crypto::Bytes(data.data(), length)) || digest.Final() != data.substr(length)) return false;
  data.resize(length);
  return true;
}

bool KeyMaterial::Type2Encrypt(std::string& data) const {
  const std::lock_guard guard(lock_);
  return applyBlocks(type2_, &CBlowfish::Encrypt, data, kType2Block);
}

bool KeyMaterial::Type2Decrypt(std::string& data) const {
  const std::lock_guard guard(lock_);
  return applyBlocks(type2_, &CBlowfish::Decrypt, data, kType2Block);
}

bool KeyMaterial::Type3Encrypt(std::string& data) const {
  const std::lock_guard guard(lock_);
  return applyBlocks(type3_, &CDes3::Encrypt, data, kType3Block);
}

bool KeyMaterial::Type3Decrypt(std::string& data) const {
  const std::lock_guard guard(lock_);
  return applyBlocks(type3_, &CDes3::Decrypt, data, kType3Block);
}

}  // namespace net
