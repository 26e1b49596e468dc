/*
 * Carries the default group to the broker and back over the trading session. Each transfer goes
 * from a question to the user, through a call to the `ListBroker`, to an alert with the outcome; a
 * refusal by the user or a missing session ends it before anything is sent. Uploads are packed by
 * `packedCopy`; downloads pass through `outcomeOfDownload`, which replaces the local group only as
 * its last step. Nothing is remembered between the steps, so an upload takes the stocks as they
 * are when the user confirms.
 */
#include "ui/quotes/selfselected/cloud_copy.h"

#include "bridge/core_text.h"
#include "foundation/bytes/compressed.h"
#include "foundation/text/base64.h"
#include "platform/alert.h"
#include "platform/base/values.h"
#include "sessions/watchlists/list_text.h"
#include "ui/services/app_services.h"
#include "ui/shell/groups/stock_groups.h"

namespace {

constexpr int kUploadFunction = 346, kDownloadFunction = 348;
namespace CopyField {
constexpr int compressed = 113, shareholder = 123, accountKind = 125, message = 149, mode = 1207, version = 1217,
              list = 1227, group = 1228, subgroup = 1229;
}
// 1,048,576 bytes, the bound for unpacking, so that a short answer can't grow into a text of any
// size.
constexpr std::size_t kLongestCopy = 1 << 20;

const QString kUploadCaption = QStringLiteral("自选股上传提示");
const QString kDownloadCaption = QStringLiteral("自选股下载提示");

// Looked up anew each time, because the trading screens provide the object; null while there is
// none.
ListBroker* listBroker() { return appServices().CenterobjectForKey<ListBroker>(ListBroker::centreKey); }

void callListBroker(int function, const RequestFields& fields, Callback<const BrokerAnswer&> answer) {
  ListBroker* broker = listBroker();
  // A missing broker and a call that sent nothing end in the same alert. The answer doesn't come
  // in either case, so the user gets one message, not two.
  if (!broker || !broker->call(function, fields, std::move(answer)))
    showAlert({.text = "交易未登录,请先登录交易,再进行相关操作!"});
}

QString packedCopy(const QList<GroupStock>& stocks) {
  watchlists::Entries entries;
  for (const GroupStock& stock : stocks) entries.push_back({stock.setcode, coreText(stock.code)});
  return QString::fromStdString(clibBase64Encode(foundation::compressed(watchlists::listText(entries))));
}

// Empty for a list that is damaged anywhere. A text that doesn't end with a line end isn't a list.
QList<GroupStock> unpackedCopy(const QString& field, bool isCompressed) {
  // A copy that can't be unpacked becomes an empty text and so ends as an empty list.
  std::string text = isCompressed
                         ? foundation::uncompressed(clibBase64Decode(field.toStdString()), kLongestCopy).value_or("")
                         : coreText(field);
  // Cuts trailing NULs, which would hide the final line end from the check below. If nothing else
  // is there, `npos + 1` wraps to 0 and the whole text goes.
  text.erase(text.find_last_not_of('\0') + 1);
  const watchlists::ParsedList list = watchlists::parseList(text);
  // A plain text that was cut short could still parse, with a shortened last code; the line end
  // shows that its end arrived.
  if (list.isDamaged || (!isCompressed && !text.ends_with('\n'))) return {};
  QList<GroupStock> stocks;
  for (const watchlists::Entry& entry : watchlists::withoutRepeats(list.entries))
    stocks.append({entry.market, screenText(entry.code)});
  return stocks;
}

QString outcomeOfDownload(const BrokerAnswer& answer) {
  if (answer.state == BrokerAnswer::State::unknown) return "下载自选股数据失败: 请求超时";
  if (answer.state == BrokerAnswer::State::refused) return "下载自选股数据失败: " + answer.error;
  const QString field = answer.fields[CopyField::list];
  // An answer for another group counts as no list. Reading a missing field from the const map
  // gives an empty text and inserts nothing.
  if (answer.fields[CopyField::group] != kDefaultGroupName || field.isEmpty())
    return "下载自选股数据失败: 服务器上没有自选股";
  const QList<GroupStock> stocks = unpackedCopy(field, intOf(answer.fields[CopyField::compressed]) == 1);
  // Damaged and empty lists both stop here, so a download can't empty the user's group.
  if (stocks.isEmpty()) return "下载自选股数据失败: 服务器上的数据无法识别";
  if (!VyrZXGManager::replaceStocks(kDefaultGroup, stocks)) return "下载自选股数据失败: 无法保存";
  return "下载自选股数据成功";
}

}  // namespace

bool CloudCopy::isAvailable() { return listBroker() && listBroker()->isLoggedIn(); }

void CloudCopy::OnZxgUpLoad() {
  // Checked before the question, since an empty upload would replace the copy that the broker
  // holds.
  if (VyrZXGManager::stockCountOf(kDefaultGroup) == 0)
    return showAlert({.text = "提示", .detail = "没有自选股无法进行上传!"});
  showAlert({.text = "提示",
             .detail = "是否要把分组“自选股”上传到券商，替换券商处已有的那一份?",
             .buttons = {"确定", "取消"}},
            this, &CloudCopy::UploadZxg);
}

void CloudCopy::OnZxgDownLoad() {
  showAlert({.text = "提示", .detail = "是否要从服务器端下载自选股信息覆盖本地自选股?", .buttons = {"确定", "取消"}},
            this, &CloudCopy::DownloadZxg);
}

void CloudCopy::UploadZxg(int button) {
  // The buttons count from 0 in the order given to `showAlert`: 0 is “确定”, 1 is “取消”. Changing
  // that order there would reverse the meaning here.
  if (button != 0) return;
  callListBroker(kUploadFunction,
                 {{CopyField::group, kDefaultGroupName},
                  {CopyField::subgroup, "第一组"},
                  {CopyField::version, "1"},
                  {CopyField::shareholder, ""},
                  {CopyField::accountKind, ""},
                  {CopyField::list, packedCopy(VyrZXGManager::stocksOf(kDefaultGroup))}},
                 {this, &CloudCopy::OnUploaded});
}

void CloudCopy::DownloadZxg(int button) {
  // As for the upload, only the first button goes on.
  if (button != 0) return;
  callListBroker(kDownloadFunction,
                 {{CopyField::mode, "P"},
                  {CopyField::group, kDefaultGroupName},
                  {CopyField::version, "1"},
                  {CopyField::shareholder, ""},
                  {CopyField::accountKind, ""}},
                 {this, &CloudCopy::OnDownloaded});
}

void CloudCopy::OnUploaded(const BrokerAnswer& answer) {
  // Later lines overrule earlier ones: the broker's own message survives only when the state is
  // `done`. An empty message or the literal “(null)” gives way to the standard text. Without an
  // answer the upload may or may not have arrived, so that text speaks only of a possible failure.
  QString text = answer.fields[CopyField::message];
  if (text.isEmpty() || text == "(null)") text = "自选股上传请求已提交!";
  if (answer.state == BrokerAnswer::State::refused) text = "自选股上传请求失败: " + answer.error;
  if (answer.state == BrokerAnswer::State::unknown) text = "请求超时,自选股可能没有上传成功,请重新上传!";
  showAlert({.text = kUploadCaption, .detail = text});
}

void CloudCopy::OnDownloaded(const BrokerAnswer& answer) {
  showAlert({.text = kDownloadCaption, .detail = outcomeOfDownload(answer)});
}
