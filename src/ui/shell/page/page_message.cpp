/*
 * Builds and reads page messages and moves them through the tree. A message that isn't marked as
 * going down climbs until it reaches a page with nobody above it, which can then hand it to its
 * children with the mark for downwards. Marking works on a copy and replaces an earlier mark.
 */
#include "ui/shell/page/page_message.h"

#include "platform/base/values.h"

namespace {

constexpr QLatin1String kDirection("KEY_MSG_DIRECTION");
constexpr QLatin1String kUpwards("MSG_DIRECTION_CONVERGE"), kDownwards("MSG_DIRECTION_DELIVER");

PageMessage directed(PageMessage message, QLatin1String direction) {
  message.insert(kDirection, direction);
  return message;
}

}  // namespace

QString messageType(const PageMessage& message) { return message.value("MSGTYPE").toString(); }

PageMessage securityMessage(const SecurityInfo& security) {
  return {{"MSGTYPE", MessageType::security}, {"PARAM0", security.toMap()}};
}

SecurityInfo securityOf(const PageMessage& message) { return SecurityInfo::fromMap(message.value("PARAM0").toMap()); }

PageMessage sidePanesMessage(const SidePanes& panes) {
  return {{"MSGTYPE", MessageType::sidePanes},
          {"FLAG", QString::number(int(panes.right))},
          {"FLAG2", QString::number(int(panes.left))},
          {"FLAG3", QString::number(int(panes.lower))}};
}

SidePanes sidePanesOf(const PageMessage& message) {
  return {RightPane(intOf(message.value("FLAG"))), LeftPane(intOf(message.value("FLAG2"))),
          LowerPane(intOf(message.value("FLAG3")))};
}

bool ConvergeMsg(const VyrVCProtocol* sender, const Weak<VyrVCProtocol>& above, const PageMessage& message) {
  // Without the first test a container would send a message from above straight back up, and it
  // would circle without end. The last one keeps a page that is its own delegate from calling
  // itself.
  if (message.value(kDirection).toString() == kDownwards || !above || above == sender) return false;
  above.get()->OnPushVC(directed(message, kUpwards));
  return true;
}

void DeliverMsg(VyrVCProtocol* page, const PageMessage& message) {
  if (page) page->OnPushVC(directed(message, kDownwards));
}
