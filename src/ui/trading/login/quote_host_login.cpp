/*
 * Shows how the connection to the extended quotes fares, with buttons to try again and to cancel.
 * An attempt hides the retry button until it has failed. Success and cancelling both end in the
 * same callback, which the owner uses to close the window.
 */
#include "ui/trading/login/quote_host_login.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

#include "bridge/session_bridge.h"
#include "settings/screen_texts.h"
#include "ui/widgets/form_parts.h"

QuoteHostLogin::QuoteHostLogin(SessionMgrBridge& bridge, Callback<> done)
    : m_bridge(bridge), m_done(std::move(done)), m_text(new QLabel), m_retry(new QPushButton(VyrUtil::F("重试"))) {
  setMinimumWidth(360);
  setAutoFillBackground(true);
  setFont(formFont());
  m_text->setTextFormat(Qt::PlainText);
  m_text->setAlignment(Qt::AlignCenter);
  m_text->setWordWrap(true);
  m_text->setMinimumHeight(64);
  auto* cancel = new QPushButton(VyrUtil::F("取消"));
  connect(m_retry, &QPushButton::clicked, this, &QuoteHostLogin::OnConSfHq);
  connect(cancel, &QPushButton::clicked, this, [this] { m_done(); });
  auto* buttons = new QHBoxLayout;
  buttons->addStretch();
  buttons->addWidget(m_retry);
  buttons->addWidget(cancel);
  auto* rows = new QVBoxLayout(this);
  rows->addWidget(m_text);
  rows->addLayout(buttons);
}

void QuoteHostLogin::OnConSfHq() {
  m_text->setText(VyrUtil::F("正在连接扩展行情..."));
  m_retry->hide();
  // A refusal on the spot takes the same path as a later failure, so the retry button comes back.
  if (!m_bridge.ConnectSession(SessionType::tql, {this, &QuoteHostLogin::OnConnected}, "101"))
    OnConnected("无法连接扩展行情");
}

// The session also reports later connections, when the window shows something else.
void QuoteHostLogin::OnConnected(const QString& failure) {
  if (!isVisible()) return;
  // Success is a null string; an empty one that isn't null counts as a failure.
  if (failure.isNull()) return m_done();
  m_text->setText(VyrUtil::F(failure));
  m_retry->show();
}
