// Messages between the pages of one tree. A message climbs from the page that raises it to the top page, which hands it
// down to all:
//
//   send(vcdelegate, &VyrVCProtocol::OnPushVC, securityMessage(security));   // a list raises it
//
//   void Container::OnPushVC(const PageMessage& message) {
//     if (ConvergeMsg(this, vcdelegate, message)) return;                    // it has gone up
//     for (auto& child : m_children) DeliverMsg(child.get(), message);
//   }
#pragma once

#include <QVariantMap>

#include "platform/weak.h"
#include "ui/shell/page/security_info.h"

// "MSGTYPE" names it, "PARAM0", "PARAM1" … carry its data, "KEY_MSG_DIRECTION" tells which way it travels.
using PageMessage = QVariantMap;

namespace MessageType {

inline constexpr QLatin1String security("GGVIEW");       // show this security
inline constexpr QLatin1String sidePanes("ZSFXT_ZOOM");  // show or hide the panes beside a chart
inline constexpr QLatin1String resizeWeb("ResizeWeb");
inline constexpr QLatin1String refreshQuotes("REFHQ");

}  // namespace MessageType

QString messageType(const PageMessage& message);

PageMessage securityMessage(const SecurityInfo& security);
SecurityInfo securityOf(const PageMessage& message);

// The panes around the chart of the stock page, numbered as the settings keep them. A message may hold other numbers;
// one that it lacks is 0.
enum class RightPane { shown = 1, hidden = 2, shownWithoutWebPanel = 3 };  // "FLAG", setting `nzstlrflag`
enum class LeftPane { shown = 1, hidden = 2 };                             // "FLAG2", setting `nzstlrflag2`
enum class LowerPane { folded = 1, unfolded = 2 };                         // "FLAG3", setting `nzstudflag`
struct SidePanes {
  RightPane right{};
  LeftPane left{};
  LowerPane lower{};
  bool operator==(const SidePanes&) const = default;
};
PageMessage sidePanesMessage(const SidePanes& panes);
SidePanes sidePanesOf(const PageMessage& message);

// Whoever takes page messages.
struct VyrVCProtocol {
  virtual void OnPushVC(const PageMessage& /*message*/) {}

 protected:
  ~VyrVCProtocol() = default;
};

// Hands the message up to `above`. False when nobody is there, or when the message is on its way down.
bool ConvergeMsg(const VyrVCProtocol* sender, const Weak<VyrVCProtocol>& above, const PageMessage& message);
// Hands the message down to `page`, which may be null.
void DeliverMsg(VyrVCProtocol* page, const PageMessage& message);
