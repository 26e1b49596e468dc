// The bar below a notice: a check box at the left, "确定" and "取消" at the right, as far as the notice has them.
#pragma once

#include "ui/web/detail_windows.h"

class QCheckBox;
class QPushButton;

namespace notice {

// The user has confirmed the notice on extending credit contracts, or the extension itself. The object names the view
// that asked.
inline constexpr QLatin1String kExtensionNoticeRead("MSG_JY_VOBEXYZQ");
inline constexpr QLatin1String kExtensionConfirmed("MSG_JY_VOBEXYZQ_QR");

}  // namespace notice

// What a notice without an address says; empty when that can't be found.
QString textOfExtensionNotice(const NoticeOptions& options);

class NoticeBar : public View {
 public:
  static constexpr double kHeight = 44;
  static bool isNeeded(const NoticeOptions& options);

  // `close` ends the notice.
  explicit NoticeBar(Callback<> close);
  // Without `hasText` an extension notice can't be confirmed.
  void showOptions(const NoticeOptions& options, bool hasText);

  void OnConfirmInfo();
  void OnCancel();

 private:
  void OnCheck(bool isTicked);

  const Callback<> m_close;
  NoticeOptions m_options;
  QCheckBox* const m_check;
  QPushButton *const m_confirm, *const m_cancel;
};
