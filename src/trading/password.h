// A password for as long as a session needs it: masked in memory, and overwritten when it is replaced or destroyed. It
// can't be printed, stored in a variant or sent with a notice.
#pragma once

#include <QString>

#include "crypto/secret_text.h"

// Overwrites a text that nobody else shares, and empties it.
void wipeText(QString& text);

class Password {
 public:
  Password() = default;
  explicit Password(const QString& text);
  Password(const Password& other) : m_text(other.m_text.get()) {}
  Password& operator=(const Password& other);

  bool isEmpty() const { return m_text.empty(); }
  void clear() { m_text.clear(); }
  bool operator==(const Password& other) const { return m_text.get().view() == other.m_text.get().view(); }

  // For the request that carries it, which wipes it afterwards.
  QString reveal() const;

 private:
  crypto::SecretText m_text;
};
