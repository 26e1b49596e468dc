#include "settings/screen_texts.h"

#include <algorithm>

#include "foundation/bytes/packed_payload.h"
#include "foundation/system/directories.h"
#include "foundation/system/files.h"
#include "foundation/system/replace_file.h"
#include "foundation/text/encoding.h"
#include "foundation/text/traditional.h"
#include "settings/broker_config.h"

std::string Utf8ToGbk(std::string_view utf8) {
  const std::string_view outside = foundation::firstOutsideGbk(utf8);
  if (!outside.empty()) utf8 = utf8.substr(0, std::size_t(outside.data() - utf8.data()));
  return std::string(std::string_view(clibUtf8ToMultiByte(utf8)));
}

namespace VyrUtil {

static bool& traditionalFlag() {
  static bool flag = false;
  return flag;
}
void SetFTFlag(bool traditional) { traditionalFlag() = traditional; }
bool GetFTFlag() { return traditionalFlag(); }

QString F(const QString& text) { return GetFTFlag() ? JT2FT(text) : text; }

QString JT2FT(const QString& text) {
  static const foundation::TraditionalTable table = [] {
    const auto file = foundation::homeFile("misc/FT2JT.dat");
    return foundation::TraditionalTable(file ? foundation::readFile(*file).value_or("") : "");
  }();
  return QString::fromStdU16String(table.convert(text.toStdU16String()));
}

bool isPhoneNum(const QString& text) {
  return std::ranges::all_of(text, [](QChar c) { return c.isDigit(); });
}

QString FormatAccountTitle(const QString& account, int shown, int stars) {
  if (account.size() < shown) return account;
  const int atEnd = VyrQsCfg::sharedInstance().GetValue("Frame", "JYACCSTARLASTSHOW").toInt();
  const QString end = atEnd > 0 && atEnd < account.size() ? account.right(atEnd) : account.mid(shown + stars);
  return account.left(shown) + QString(stars, '*') + end;
}

QString GetRunParamValue(const QString& key, const QString& runParam) {
  for (const QString& entry : runParam.split(';'))
    if (const QStringList parts = entry.split(':'); parts.size() == 2 && parts[0] == key) return parts[1];
  return {};
}

QVariantList DPYDTransform(const QVariantList& movements) {
  static constexpr const char* keys[][2] = {
      {"BkType", "BT"},   {"SignalDesc", "SD"}, {"Bkzscode", "BC"}, {"SignalType", "TY"}, {"SignalTime", "TI"},
      {"Name", "N"},      {"Data", "D"},        {"SetCode1", "S1"}, {"Code1", "C1"},      {"Name1", "N1"},
      {"Zaf1", "Z1"},     {"SetCode2", "S2"},   {"Code2", "C2"},    {"Name2", "N2"},      {"Zaf2", "Z2"},
      {"SetCode3", "S3"}, {"Code3", "C3"},      {"Name3", "N3"},    {"Zaf3", "Z3"}};
  QVariantList result;
  for (const QVariant& movement : movements) {
    const QVariantMap source = movement.toMap();
    QVariantMap target;
    for (const auto& [from, to] : keys)
      if (const auto value = source.find(QLatin1String(from)); value != source.end())
        target[QLatin1String(to)] = *value;
    result.append(target);
  }
  return result;
}

QString ChangeZipBase64ToStr(const QString& packed) {
  return QString::fromStdString(foundation::readAsUtf8(ZipBase64ToText(packed.toStdString())));
}

bool WriteFileAsGBK(const QString& path, const QString& content) {
  if (path.isEmpty() || content.isEmpty()) return false;
  const std::string gbk = Utf8ToGbk(content.toStdString()) + '\n';
  return foundation::replaceFile(path.toStdString(), gbk) == foundation::ReplaceResult::done;
}

}  // namespace VyrUtil
