// Secure channels: there are none. Whoever asks for one is refused, and nothing goes out in the clear instead.
#pragma once

#include <string>
#include <string_view>

constexpr std::string_view kSslNotSupported = "ssl not support";

// What the model's users may ask a provider of secure channels.
class ISSLProviderAPI {
 public:
  static constexpr int kNotSupported = 3;

  virtual ~ISSLProviderAPI() = default;
  virtual std::string GetErrorText() const = 0;
  virtual int GetErrorInfo(std::string& text) const = 0;  // gives the code
};

class CSSLProviderAPI final : public ISSLProviderAPI {
 public:
  std::string GetErrorText() const override { return std::string(kSslNotSupported); }
  int GetErrorInfo(std::string& text) const override { return text = GetErrorText(), kNotSupported; }
};
