// The three windows that show one web page each: screening and themes, finance news, and all other details and notices.
// Windows and pages are made on first use and kept. A request has these keys:
//
//   "OpenUrl", "OpenType", "OpenName", "PARAM2"   address (`encodedAddress`), kind, title and code page
//   "OpenWidth", "OpenHeight"                     of the content
//   and for a notice those of `NoticeOptions`
#pragma once

#include <array>
#include <functional>
#include <memory>

#include "platform/view.h"
#include "ui/shell/frame/frame_item.h"

class CalmothEx;

// An address or a text as "OpenUrl" takes it.
QString encodedAddress(const QString& address);

struct NoticeOptions {
  bool offersNotToday = false;     // "URGENT_JRBZTSFLAG": a check box that silences it for the day
  bool needsConfirmation = false;  // "CONFIRMFLAG"
  bool hasCancel = false;          // "CANCELFLAG"
  bool isModal = false;            // "MODALFLAG"
  bool isExtensionNotice = false;  // "URGENT_ZQXZFLAG"
  bool confirmsExtension = false;  // "URGENT_ZQQRFLAG"
  QString checkText{};             // "CHECKSTRING"
  QString extensionText{};         // "URGENT_ZQQRINFO", only where it confirms one
  QString viewId{};                // "URGENT_ZQXZ_VIEW"

  static NoticeOptions of(const QVariantMap& request);
};

// What a window needs of its page, in the order in which it is called.
class DetailPage {
 public:
  virtual ~DetailPage() = default;
  virtual void setNoticeOptions(const NoticeOptions& options) = 0;  // the window of notices only
  virtual View* detailView() = 0;
  virtual void ReInitItem(const VyrItemInfo& item) = 0;
  virtual void InitWithGGInfos2(const QVariantMap& request) = 0;  // loads
  virtual void changeScheme() {}
};

class DetailWindows : public Receiver {
 public:
  enum class Kind { notices, screening, news };
  using PageMaker = std::function<std::unique_ptr<DetailPage>(Kind, const VyrItemInfo&)>;

  explicit DetailWindows(PageMaker makePage);
  ~DetailWindows();

  static Kind kindOf(const QString& address);
  // Returns at once. A modal notice blocks the other windows until it is closed, by whomever.
  void PopDetailWebView(const QVariantMap& request);
  void SetWebWindowTitle(Kind kind, const QString& title);
  void closeAll();
  void changeScheme();
  CalmothEx* window(Kind kind) const { return m_slots[size_t(kind)].window.get(); }  // null before its first use

 private:
  struct Slot {
    std::unique_ptr<CalmothEx> window;
    std::unique_ptr<DetailPage> page;  // destroyed first, with its view
  };

  const PageMaker m_makePage;
  std::array<Slot, 3> m_slots;
};
