/*
 * Translates a link from a web page into the message for a quote screen, without sending it.
 * shouldStartLoadWithRequest splits the link, decodes its fifth field as JSON and hands the first
 * object to messageOfRequest, which picks a builder by "gntype". Builders may put in parameters
 * that the page left out; these invalid entries are removed at the end. A malformed link or an
 * unknown kind gives nothing.
 */
#include "ui/shell/core/web_navigation.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QUrl>

#include "platform/base/values.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/groups/recent_stocks.h"

namespace {

// The pages send these numbers, so they must not be renumbered.
enum class LinkKind { named = 0, ranking = 1, fixedBlock = 5, sector = 21 };  // "gntype"

// A list by falling change.
PageMessage quoteListMessage(const QVariant& title, int domain, const QVariant& columns, int target) {
  constexpr int kChangeColumn = 14;
  return {{"MSGTYPE", "MULTIHQVIEW"}, {"PARAM0", title},         {"PARAM1", domain}, {"PARAM2", columns},
          {"PARAM3", target},         {"PARAM4", kChangeColumn}, {"PARAM5", 1},      {"PARAM6", 1}};
}

PageMessage ownListMessage(const QVariant& securities, const QVariant& title, const QVariant& columns) {
  return {{"MSGTYPE", "COMBHQVIEW"}, {"PARAM0", securities}, {"PARAM1", title}, {"PARAM2", columns}};
}

// An unknown block gives an invalid value, which is later dropped from the message; a block
// without securities gives an empty list, which stays.
QVariant fixedBlockNamed(const QString& name) {
  const auto block = VyrCore::LoadFixBlockFromXML2(name);
  if (!block) return {};
  QVariantList entries;
  for (const SecurityInfo& security : *block) {
    QVariantMap entry = security.toMap();
    entry["TARGET"] = 1;
    entries << entry;
  }
  return entries;
}

std::optional<PageMessage> namedScreenMessage(const QString& id, const QVariant& title) {
  constexpr int kMainlandIndexes = 11004;
  if (id == "FGN_HQPZ") return PageMessage{{"MSGTYPE", id}};
  if (id == "HOME_ZJLL")
    return ownListMessage(VyrCore::sharedInstance().GetLastReviewProtocol().GetReviews(), title, "HK");
  if (id == "HOME_DPZS") return quoteListMessage("沪深指数", kMainlandIndexes, "VyrHsZS", 0);
  return std::nullopt;
}

std::optional<PageMessage> messageOfRequest(const QVariantMap& request) {
  const QVariant title = request["gnname"], first = request["param1"], second = request["param2"],
                 third = request["param3"];
  // Any int may be cast to this enum, so an unknown number is harmless: it matches no case and
  // ends at the last return.
  switch (LinkKind(intOf(request["gntype"]))) {
    case LinkKind::named: return namedScreenMessage(textOf(request["gnid"]), title);
    case LinkKind::fixedBlock: return ownListMessage(fixedBlockNamed(textOf(first)), title, third);
    case LinkKind::ranking:
      if (textOf(third) == "QQTX") return PageMessage{{"MSGTYPE", "FGN_QQTX"}};
      return quoteListMessage(title, intOf(first), third, intOf(second));
    case LinkKind::sector: {
      // The parameters change places here: a ranking has its domain in "param1" and its target in
      // "param2", a sector has its domain in "param2" and the fixed target 1.
      PageMessage message = quoteListMessage(title, intOf(second), third, 1);
      message["PARMA7"] = first;  // the misspelling is intended
      return message;
    }
  }
  return std::nullopt;
}

}  // namespace

QStringList fieldsOfLink(const QString& link, const QString& scheme) {
  // Empty fields are kept, so the positions hold.
  return link.startsWith(scheme + u':') ? link.mid(scheme.size() + 1).split(";;") : QStringList();
}

QString decodedField(const QString& field) { return QUrl::fromPercentEncoding(field.toUtf8()); }

std::optional<PageMessage> shouldStartLoadWithRequest(const QString& link) {
  // Split before decoding, so an encoded ";;" inside the JSON doesn't cut it.
  const QStringList fields = fieldsOfLink(link, "js-frame");
  if (fields.size() < 5 || fields[3] == "LoadLocalFile") return std::nullopt;  // no page may read files
  // Text that isn't a JSON array, or an empty one, gives an undefined value, which the next test
  // refuses.
  const QJsonValue request = QJsonDocument::fromJson(decodedField(fields[4]).toUtf8()).array().at(0);
  if (!request.isObject()) return std::nullopt;
  std::optional<PageMessage> message = messageOfRequest(request.toObject().toVariantMap());
  if (message) message->removeIf([](const PageMessage::iterator& entry) { return !entry.value().isValid(); });
  return message;
}
