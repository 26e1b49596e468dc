#include "net/ini_registry.h"

#include <algorithm>

#include "crypto/hex.h"
#include "foundation/config/ini/ini_cache.h"

void CRegistry::SetAppKey(std::string_view key) {
  const size_t separator = key.find_first_of("/\\");
  company_ = key.substr(0, separator);
  product_ = separator == key.npos ? "" : key.substr(separator + 1);
  for (char& c : product_)
    if (c == '/' || c == '\\') c = '-';
  if (company_.empty()) company_ = "Unknown Company";
  if (product_.empty()) product_ = "Unknown Product";
}

std::string CRegistry::fileName() const {
  return company_ + "-" + product_ + (scope_ == Scope::machine ? ".lm.ini" : ".cu.ini");
}

bool CRegistry::WriteString(const std::string& section, const std::string& name, const std::string& value) {
  return WritePrivateProfileString(section.c_str(), name.c_str(), value.c_str(), fileName().c_str());
}

bool CRegistry::WriteBinary(const std::string& section, const std::string& name, std::span<const std::byte> bytes) {
  return WriteString(section, name, crypto::upperHex({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}));
}

std::optional<std::string> CRegistry::ReadBinary(const std::string& section, const std::string& name) const {
  const auto text = foundation::readIni(fileName())->value(section, name);
  if (!text || text->empty()) return std::nullopt;
  return crypto::bytesFromHex(*text);
}

std::optional<std::string> CRegistry::ReadBinaryFixed(const std::string& section, const std::string& name,
                                                      size_t length) const {
  auto bytes = ReadBinary(section, name);
  if (bytes && bytes->size() != length) return std::nullopt;
  return bytes;
}
