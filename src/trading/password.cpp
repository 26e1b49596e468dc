#include "trading/password.h"

void wipeText(QString& text) {
  if (text.isDetached()) crypto::wipe({reinterpret_cast<char*>(text.data()), std::size_t(text.size()) * sizeof(QChar)});
  text.clear();
}

Password::Password(const QString& text) {
  QByteArray bytes = text.toUtf8();
  m_text.set({bytes.constData(), std::size_t(bytes.size())});
  crypto::wipe({bytes.data(), std::size_t(bytes.size())});
}

Password& Password::operator=(const Password& other) {
  m_text.set(other.m_text.get());
  return *this;
}

QString Password::reveal() const {
  const crypto::WipedText text = m_text.get();
  return text.empty() ? QString("") : QString::fromUtf8(text.view().data(), qsizetype(text.view().size()));
}
