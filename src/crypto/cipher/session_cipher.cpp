#include "crypto/cipher/session_cipher.h"

#include "crypto/cipher/blowfish.h"
#include "crypto/cipher/idea.h"
#include "crypto/cipher/padded_buffer.h"
#include "crypto/cipher/rc2.h"
#include "crypto/cipher/rc5.h"
#include "crypto/cipher/rc6.h"
#include "crypto/cipher/sm4.h"
#include "crypto/cipher/text_keyed_des.h"

namespace {

std::unique_ptr<TBlockTransformation> makeCipher(int id, crypto::Bytes key) {
  switch (id) {
    case 0:
    case 1: return std::make_unique<TRC2>(key, 1024);
    case 2: return std::make_unique<TRC5>(key, 12);
    case 3: return std::make_unique<TRC6>(key, 20);
    case 4: return std::make_unique<TIDEA>(key);
    case 5: return std::make_unique<T3DES>(3, key);
    case 6: return std::make_unique<T3DES>(2, key);
    case 7: return std::make_unique<T3DES>(1, key);
    case 8: return std::make_unique<T3DES>(0, key);
    case 9: return std::make_unique<TBLOWFIS>(key);
    case 10: return std::make_unique<TSM4>(key);
    default: return nullptr;
  }
}

}  // namespace

void TSessionRender::SetAlgorithm(int id) {
  id_ = id;
  cipher_.reset();
}

bool TSessionRender::SetKey(crypto::Bytes key) {
  cipher_ = key.empty() ? nullptr : makeCipher(id_, key);
  return cipher_ != nullptr;
}

std::optional<std::size_t> TSessionRender::Encrypt(crypto::Bytes data, crypto::WritableBytes out) {
  if (!cipher_) return std::nullopt;
  return crypto::encryptBuffer(*cipher_, data, out);
}

std::optional<std::size_t> TSessionRender::Decrypt(crypto::Bytes data, crypto::WritableBytes out) {
  if (!cipher_) return std::nullopt;
  return crypto::decryptBuffer(*cipher_, data, out);
}

bool TSessionRender::Encrypt(std::string& body) {
  if (!cipher_) return false;
  const std::size_t length = body.size();
  body.resize(crypto::wrappedSize(length, cipher_->BlockSize()));
  const bool done = Encrypt(crypto::Bytes(body.data(), length), body).has_value();
  if (!done) body.resize(length);
  return done;
}

bool TSessionRender::Decrypt(std::string& body) {
  const std::optional<std::size_t> length = Decrypt(crypto::Bytes(body), body);
  if (length) body.resize(*length);
  return length.has_value();
}
