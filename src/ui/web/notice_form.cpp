/*
 * Finds the text of a notice and runs the bar of check box and buttons below it. showOptions()
 * copies the options and the click handlers decide by that copy, so it has to run before the user
 * can answer. The check box has two meanings: for an extension notice it unlocks the confirm
 * button, for others it stores or clears today's date in the settings.
 */
#include "ui/web/notice_form.h"

#include <QCheckBox>
#include <QDate>
#include <QFile>
#include <QHBoxLayout>
#include <QPushButton>

#include "platform/alert.h"
#include "platform/base/notifications.h"
#include "settings/home_paths.h"
#include "settings/screen_texts.h"
#include "trading/trading_core.h"
#include "ui/shell/core/core_object.h"
#include "ui/web/notice_text.h"
#include "ui/widgets/form_parts.h"

namespace {

// Year, month and day as one number of eight digits, so a stored value matches a single day and 0
// matches none.
int todayAsNumber() { return QDate::currentDate().toString("yyyyMMdd").toInt(); }

bool hasNoticeCheckBox(const NoticeOptions& options) { return options.offersNotToday || options.isExtensionNotice; }
bool hasConfirmButton(const NoticeOptions& options) {
  return options.needsConfirmation || options.isExtensionNotice || options.confirmsExtension;
}

}  // namespace

// The first source with something to say wins: the account's two texts, then the file, then the
// broker's setting. A file that opens settles it, even when it is blank.
QString textOfExtensionNotice(const NoticeOptions& options) {
  if (!options.isExtensionNotice) return options.extensionText;
  const auto account = VyrJyCoreV2::sharedInstance().GetActiveClientInfo(HostType::credit);
  if (account) {
    const QString policies = (account->m_strxyhyzqinfo1 + u'\n' + account->m_strxyhyzqinfo2).trimmed();
    if (!policies.isEmpty()) return policies;
  }
  const QString path = homeFile("syscfg/zqxz.txt");
  QFile file(path);
  if (!path.isEmpty() && file.open(QIODevice::ReadOnly)) return textOfNoticeBytes(file.readAll()).trimmed();
  return account ? brokerTradeSetting(account->qsid, "ExtensionNotice") : QString();
}

bool NoticeBar::isNeeded(const NoticeOptions& options) {
  return hasNoticeCheckBox(options) || hasConfirmButton(options) || options.hasCancel;
}

NoticeBar::NoticeBar(Callback<> close)
    : m_close(std::move(close)),
      m_check(new QCheckBox),
      m_confirm(new QPushButton(VyrUtil::F("确定"))),
      m_cancel(new QPushButton(VyrUtil::F("取消"))) {
  setAutoFillBackground(true);
  setFont(formFont());
  m_confirm->setProperty(kIsMainButton, true);
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins(12, 0, 12, 0);
  row->setSpacing(10);
  row->addWidget(m_check);
  row->addStretch();
  row->addWidget(m_confirm);
  row->addWidget(m_cancel);
  // clicked comes from the user alone; setChecked() in showOptions() doesn't raise it, so setting
  // up the bar writes no settings.
  connect(m_check, &QCheckBox::clicked, this, &NoticeBar::OnCheck);
  connect(m_confirm, &QPushButton::clicked, this, &NoticeBar::OnConfirmInfo);
  connect(m_cancel, &QPushButton::clicked, this, &NoticeBar::OnCancel);
}

void NoticeBar::showOptions(const NoticeOptions& options, bool hasText) {
  m_options = options;
  const bool mustBeRead = options.isExtensionNotice;
  const QString usualText = mustBeRead ? QStringLiteral("我已阅读并同意") : QStringLiteral("今日不再提示");
  m_check->setText(VyrUtil::F(options.checkText.isEmpty() ? usualText : options.checkText));
  m_check->setVisible(hasNoticeCheckBox(options));
  // An extension notice without text leaves the box disabled, and with it the confirm button,
  // which only a tick enables.
  m_check->setEnabled(hasText || !mustBeRead);
  m_check->setChecked(!mustBeRead && VyrCore::sharedInstance().GetCustomSetting().m_nurgent_tipdate == todayAsNumber());
  m_confirm->setVisible(hasConfirmButton(options));
  m_confirm->setEnabled(!mustBeRead);
  m_cancel->setVisible(options.hasCancel);
}

void NoticeBar::OnCheck(bool isTicked) {
  if (m_options.isExtensionNotice) return m_confirm->setEnabled(isTicked);
  CustomSetting& settings = VyrCore::sharedInstance().GetCustomSetting();
  settings.m_nurgent_tipdate = isTicked ? todayAsNumber() : 0;
  if (!settings.flush()) showAlert({.text = VyrUtil::F("设置未能保存。"), .window = window()});
}

void NoticeBar::OnConfirmInfo() {
  // The disabled button stops clicks only; this method is public, so the tick is tested again.
  if (m_options.isExtensionNotice && !m_check->isChecked()) return;
  const NoticeOptions answered = m_options;  // a copy: a receiver may show the next notice in this bar
  m_close();
  // If both flags are set the extension notice goes first, and one notification is posted, not
  // two.
  if (answered.isExtensionNotice)
    NotificationCenter::shared().post(notice::kExtensionNoticeRead, answered.viewId);
  else if (answered.confirmsExtension)
    NotificationCenter::shared().post(notice::kExtensionConfirmed, answered.viewId);
}

void NoticeBar::OnCancel() { m_close(); }
