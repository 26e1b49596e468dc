#include "ui/trading/login/consent_row.h"

#include <QCheckBox>
#include <QHBoxLayout>
#include <QLabel>
#include <QTextBrowser>

#include "bridge/core_text.h"
#include "foundation/system/files.h"
#include "foundation/text/encoding.h"
#include "settings/screen_texts.h"
#include "trading/account_records.h"
#include "ui/widgets/windows/title_bar_window.h"

ConsentRow::ConsentRow(const QString& name, const QString& path, CustomSetting& settings,
                       int CustomSetting::*acceptedOn)
    : m_name(name), m_path(path), m_box(new QCheckBox(VyrUtil::F("我已阅读并同意"))) {
  auto* link = new QLabel(QString("<a href=\"text\" style=\"text-decoration: none\">%1</a>").arg(VyrUtil::F(name)));
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins({});
  row->setSpacing(0);
  row->addWidget(m_box);
  row->addWidget(link, 1);

  m_box->setChecked(settings.*acceptedOn != 0);
  connect(m_box, &QCheckBox::toggled, this, [&settings, acceptedOn](bool accepts) {
    settings.*acceptedOn = accepts ? DateSave::today() : 0;
    settings.flush();
  });
  connect(link, &QLabel::linkActivated, this, &ConsentRow::showText);
}

void ConsentRow::showText() {
  constexpr std::uint64_t longest = 4 << 20;
  const std::string html = foundation::readFile(m_path.toStdString(), longest).value_or("文件无法读取。");
  auto* text = new Placed<QTextBrowser>;
  text->setPalette(QPalette(Qt::lightGray, Qt::white));  // such documents are written for a white page
  text->setOpenLinks(false);
  text->setHtml(QString::fromStdString(foundation::readAsUtf8(html)));

  auto* viewer = new CalmothEx(window());
  viewer->setAttribute(Qt::WA_DeleteOnClose);
  viewer->SetWindowTitle(VyrUtil::F(m_name));
  viewer->setContent(text);
  viewer->resize(720, 540);
  viewer->keepAbove(window());
  viewer->setWindowModality(Qt::WindowModal);
  viewer->show();
}
