#include "crypto/secret_text.h"

#include <openssl/crypto.h>

#include "crypto/secure_random.h"

namespace crypto {

void wipe(WritableBytes bytes) { OPENSSL_cleanse(bytes.data(), bytes.size()); }

WipedText& WipedText::operator=(WipedText&& other) noexcept {
  if (this == &other) return *this;
  wipe(characters_);
  characters_ = std::move(other.characters_);
  return *this;
}

SecretText& SecretText::operator=(SecretText&& other) noexcept {
  if (this == &other) return *this;
  clear();
  mask_ = std::move(other.mask_);
  masked_ = std::move(other.masked_);
  return *this;
}

void SecretText::set(std::string_view text) {
  std::vector<char> mask(text.size()), masked(text.size());
  secureRandomBytes(mask);
  for (std::size_t i = 0; i < text.size(); ++i) masked[i] = char(text[i] ^ mask[i]);
  clear();
  mask_ = std::move(mask);
  masked_ = std::move(masked);
}

void SecretText::clear() {
  wipe(mask_);
  wipe(masked_);
  mask_.clear();
  masked_.clear();
}

WipedText SecretText::get() const {
  std::vector<char> plain(masked_.size());
  for (std::size_t i = 0; i < plain.size(); ++i) plain[i] = char(masked_[i] ^ mask_[i]);
  WipedText text({plain.data(), plain.size()});
  wipe(plain);
  return text;
}

}  // namespace crypto

void CSandBox::Init() {
  for (crypto::SecretText& slot : slots_) slot.clear();
}

bool CSandBox::SetData(unsigned slot, std::string_view text) {
  if (slot >= kSlots || text.size() >= SANDBOX_CNT_MAX) return false;
  slots_[slot].set(text);
  return true;
}

crypto::WipedText CSandBox::GetData(unsigned slot, std::size_t limit) const {
  if (slot >= kSlots) return {};
  crypto::WipedText text = slots_[slot].get();
  return text.view().size() <= limit ? std::move(text) : crypto::WipedText(text.view().substr(0, limit));
}
