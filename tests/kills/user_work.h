// What a user makes and the program must keep, read and changed through the program's own code.
#pragma once

#include <QCheckBox>
#include <QCryptographicHash>
#include <QDir>
#include <QLineEdit>
#include <functional>
#include <map>
#include <random>

#include "bridge/session_bridge.h"
#include "formula/engine/storage/formula_store.h"
#include "settings/default_indicators.h"
#include "settings/user_settings.h"
#include "ui/charts/kline/studies/drawing_store.h"
#include "ui/shell/core/core_object.h"
#include "ui/shell/core/period_list.h"
#include "ui/shell/core/user_formulas.h"
#include "ui/shell/dialogs/backup_window.h"
#include "ui/shell/dialogs/proxy_settings.h"
#include "ui/shell/dialogs/settings_pane.h"
#include "ui/shell/groups/stock_groups.h"

// Plans random edits to the user's work and foretells, as a digest, what that work will be
// afterwards. A plan reads the present state, works out the result on a copy and hands back a
// Change whose make does the edit through the program's own code. digests() reads the state again
// through the same helpers, so its entry for the kind can be compared with the foretold outcome.
// Because a digest rests on the state at planning time, a Change has to be made before the next
// one of its kind is planned. Draws come from one seeded generator.
class UserWork {
 public:
  // One kind of work is told by a digest, which also names its backups.
  struct Change {
    // The kind is a key of digests(), and the outcome is the digest expected under that key once
    // make has run. For a backup, that is the digest held already.
    QString kind, outcome;
    // The study changes capture the UserWork itself, so a Change must not outlive the object that
    // planned it.
    std::function<void()> make;
  };

  // The drawn studies are loaded here because they live in this object's own store; the other
  // kinds are read from the program whenever a digest is taken.
  UserWork(quint64 seed, const QString& backups) : m_dice(seed), m_backups(backups) {
    m_studies.LoadDrawToolData(1, "600000");
  }

  // By kind.
  std::map<QString, QString> digests() const {
    const ProxySettings proxy = proxyInUse(bridge());
    // Each value must be put into text just as its plan does it, or equal states would get unequal
    // digests. User and password are kinds of their own, so that a change to one leaves the
    // other's digest alone.
    return {{"lists", digest(lists())},
            {"studies", digest(studies())},
            {"formulas", digest(formulas())},
            {"parameters", digest({QString::number(macd().GetParam(0))})},
            {"indicators", digest({core().GetZbxxInfo().GetFxtFt2Zb_Def("BREED_SZSH")})},
            {"periods", digest(periods(LoadFxtZq()))},
            {"settings", digest({QString::number(core().GetCustomSetting().nJYLockTime)})},
            {"servers", digest({QString::number(findsFastestServer())})},
            {"proxy", digest({proxy.user})},
            {"secret", digest({proxy.password})}};
  }

  // By name. Each plans its change from the work as it is then; nothing when there is nothing to take away or restore.
  using Plan = std::optional<Change> (UserWork::*)();
  // The order matters to a caller that walks the list: each backup comes before edits of the same
  // kind, so that the restore further down finds a file that differs from the present state.
  static std::vector<std::pair<QString, Plan>> plans() {
    return {{"create-group", &UserWork::createGroup},         {"add-security", &UserWork::addSecurity},
            {"back-up-lists", &UserWork::backUpLists},        {"reverse-list", &UserWork::reverseList},
            {"remove-security", &UserWork::removeSecurity},   {"delete-group", &UserWork::deleteGroup},
            {"restore-lists", &UserWork::restoreLists},       {"draw-study", &UserWork::drawStudy},
            {"remove-study", &UserWork::removeStudy},         {"add-formula", &UserWork::addFormula},
            {"back-up-formulas", &UserWork::backUpFormulas},  {"delete-formula", &UserWork::deleteFormula},
            {"restore-formulas", &UserWork::restoreFormulas}, {"set-parameter", &UserWork::setParameter},
            {"choose-indicator", &UserWork::chooseIndicator}, {"set-periods", &UserWork::setPeriods},
            {"set-lock-time", &UserWork::setLockTime},        {"choose-servers", &UserWork::chooseServers},
            {"set-proxy-user", &UserWork::setProxyUser},      {"set-proxy-password", &UserWork::setProxyPassword}};
  }

 private:
  // Additions stop only above kMany, so 12 groups can still become 13. Studies and formulas may
  // fall from 3 to 2, while groups stop at 3.
  static constexpr int kFew = 3, kMany = 12;  // between these the numbers of groups, studies and formulas wander

  static VyrCore& core() { return VyrCore::sharedInstance(); }
  static SessionMgrBridge& bridge() { return *core().GetSessionMgr(); }
  // The order of the lines counts, and the line break keeps their borders in the digest: "a", "b"
  // differs from "ab". The hexadecimal result can serve as part of a file name.
  static QString digest(const QStringList& lines) {
    return QString::fromLatin1(QCryptographicHash::hash(lines.join('\n').toUtf8(), QCryptographicHash::Md5).toHex());
  }
  // Gives 0 to limit - 1. The limit has to be above zero, since a remainder by zero is undefined.
  int below(qsizetype limit) { return int(m_dice() % quint64(limit)); }
  // From 10000 to 99999, so there is no leading zero to lose when a setting keeps the text as a
  // number.
  QString anyNumber() { return QString::number(10'000 + below(90'000)); }

  template <class Control>
  static Control& control(QWidget& dialog, const QString& caption) {
    // A check box is found by its caption. The text of a line edit is its content, so there the
    // start of the accessible name has to tell.
    for (Control* each : dialog.findChildren<Control*>())
      if (each->accessibleName().startsWith(caption) || each->property("text") == caption) return *each;
    qFatal("There is no %s.", qUtf8Printable(caption));
  }

  // --- watch lists ---

  static QString line(const QString& group, const QList<GroupStock>& stocks) {
    // Gives, for example, "NAME 1|600000 1|600001". A group without stocks is its bare name, which
    // createGroup relies on.
    QString text = group;
    for (const GroupStock& stock : stocks) text += QString(" %1|%2").arg(stock.setcode).arg(stock.code);
    return text;
  }
  static QStringList lists() {
    QStringList lines;
    for (const StockGroup& group : VyrZXGManager::allGroups())
      lines << line(group.name, VyrZXGManager::stocksOf(group.key));
    return lines;
  }

  // `edit` changes a copy of one list, and gives what the program has to do for that.
  template <class Edit>
  std::optional<Change> changeList(qsizetype leastSize, Edit edit) {
    const QList<StockGroup> groups = VyrZXGManager::allGroups();
    // Starts at a random group and goes round once until a list is long enough: of three groups, a
    // start at 2 tries 2, 0, 1.
    for (qsizetype tried = 0, index = below(groups.size()); tried < groups.size(); ++tried, ++index %= groups.size()) {
      QList<GroupStock> stocks = VyrZXGManager::stocksOf(groups[index].key);
      if (stocks.size() < leastSize) continue;
      // The edit has to run before the digest is taken, because it changes the copy in place. Only
      // the line at this index is then replaced, as lists() keeps the order of allGroups().
      const std::function<void()> make = edit(groups[index].key, stocks);
      QStringList lines = lists();
      lines[index] = line(groups[index].name, stocks);
      return Change{"lists", digest(lines), make};
    }
    return {};
  }
  std::optional<Change> addSecurity() {
    return changeList(0, [this](const QString& key, QList<GroupStock>& stocks) {
      // Starts between 600000 and 600004 and climbs past what the list holds: with 600001 and
      // 600002 in it, a draw of 1 ends at 600003. The outcome expects the new security in front.
      int number = 600'000 + below(5);
      while (stocks.contains(GroupStock{1, QString::number(number)})) ++number;
      stocks.prepend({1, QString::number(number)});
      return [key, number] { VyrZXGManager::AddZXG(QString::number(number), 1, {}, key); };
    });
  }
  std::optional<Change> removeSecurity() {
    return changeList(kFew, [](const QString& key, QList<GroupStock>& stocks) {
      // takeLast runs while the capture is built, that is at planning time, so the copy is already
      // shorter when its digest is taken.
      return [key, stock = stocks.takeLast()] { VyrZXGManager::deleteZXGFromGroup({key}, stock.code, stock.setcode); };
    });
  }
  std::optional<Change> reverseList() {
    // Two stocks are the least whose reversal can change the digest.
    return changeList(2, [](const QString& key, QList<GroupStock>& stocks) {
      std::ranges::reverse(stocks);
      return [key, stocks] { VyrZXGManager::replaceStocks(key, stocks); };
    });
  }
  std::optional<Change> createGroup() {
    if (lists().size() > kMany) return {};
    const QString name = "分组" + anyNumber() + anyNumber();
    return Change{"lists", digest(lists() << name), [name] { VyrZXGManager::createGroup(name); }};
  }
  std::optional<Change> deleteGroup() {
    QStringList lines = lists();
    if (lines.size() <= kFew) return {};
    // The outcome drops the second line, so the first custom group has to be the second of all
    // groups.
    lines.remove(1);
    return Change{"lists", digest(lines), [] { VyrZXGManager::deleteGroup(VyrZXGManager::customGroups().first()); }};
  }

  // --- backups, through their dialog ---

  using Button = void (CDataToolViewController::*)();
  static std::function<void()> inDataTool(const QString& field, const QString& path, Button button) {
    // The closure shares ownership of the dialog, which keeps it alive with its path filled in
    // until the Change is gone.
    const auto dialog = std::make_shared<CDataToolViewController>(Callback<>());
    control<QLineEdit>(*dialog, field).setText(path);
    return [dialog, button] { (*dialog.*button)(); };
  }
  Change backUp(const QString& kind, const QString& field, Button button) {
    // A backup leaves the work as it is. Its file is named DIGEST.KIND.zip, which lets restore
    // foretell the outcome from the name alone.
    const QString held = digests()[kind];
    return {kind, held, inDataTool(field, m_backups.filePath(held + '.' + kind + ".zip"), button)};
  }
  std::optional<Change> restore(const QString& kind, const QString& field, Button button) {
    QStringList names = m_backups.entryList({"*." + kind + ".zip"});
    // A backup of the present state is left out, as restoring it would change nothing.
    names.removeOne(digests()[kind] + '.' + kind + ".zip");
    if (names.isEmpty()) return {};
    const QString name = names[below(names.size())];
    return Change{kind, name.section(u'.', 0, 0), inDataTool(field, m_backups.filePath(name), button)};
  }
  std::optional<Change> backUpLists() {
    return backUp("lists", "自选股备份路径", &CDataToolViewController::OnZxgBackUp);
  }
  std::optional<Change> restoreLists() {
    return restore("lists", "自选股备份文件", &CDataToolViewController::OnZxgRestore);
  }
  std::optional<Change> backUpFormulas() {
    return backUp("formulas", "用户公式备份路径", &CDataToolViewController::OnusergsBackUp);
  }
  std::optional<Change> restoreFormulas() {
    return restore("formulas", "用户公式备份文件", &CDataToolViewController::OnusergsRestore);
  }

  // --- charts ---

  QStringList studies() const {
    QStringList prices;
    // The price of the second point stands for the whole study, and drawStudy puts its random
    // number there.
    for (const VyrDrawTool_Data& study : m_studies.studies()) prices << QString::number(study.pointsarr[1].price);
    return prices;
  }
  std::optional<Change> drawStudy() {
    if (studies().size() > kMany) return {};
    const QString price = anyNumber();
    // A float holds five digits exactly and QString::number prints six, so the price reads back as
    // the same text.
    const VyrDrawTool_Data study{.pointsarr = {{15, 2026'01'20}, {price.toFloat(), 2026'02'20}}};
    return Change{"studies", digest(studies() << price), [this, study] { m_studies.add(study); }};
  }
  std::optional<Change> removeStudy() {
    if (studies().size() < kFew) return {};
    return Change{"studies", digest(studies().mid(1)), [this] { m_studies.remove(0); }};
  }

  // Sorted: a restored formula keeps its number until the next start.
  static QStringList formulas(const QStringList& more = {}) {
    // A planned formula comes in through `more`, so that it is sorted among the others instead of
    // standing last.
    QStringList lines = more;
    for (const QVariant& each : UserFormulas::GetUserGsArr()) {
      const QVariantMap formula = UserFormulas::GetUserGsInfo(each.toMap()["nIndexNo"].toInt()).value();
      lines << formula["acCode"].toString() + ' ' + formula["lpszDefTxt"].toString();
    }
    return lines.sort(), lines;
  }
  std::optional<Change> addFormula() {
    if (formulas().size() > kMany) return {};
    // The name has no space, which lets deleteFormula cut it off a line at the first one.
    const QString name = "F" + anyNumber() + anyNumber(), source = "A:MA(C,5)+" + anyNumber() + ';';
    return Change{"formulas", digest(formulas({name + ' ' + source})), [name, source] {
                    UserFormulas::ImportGs({{"acCode", name}, {"lpszDefTxt", source}, {"nDrawMode", 2}});
                  }};
  }
  std::optional<Change> deleteFormula() {
    if (formulas().size() < kFew) return {};
    return Change{"formulas", digest(formulas().mid(1)),
                  [name = formulas().first().section(u' ', 0, 0)] { UserFormulas::DeleteGs(name); }};
  }

  static Zbxxmx macd() { return core().GetZbxxInfo().describe(*core().GetKRumb().FindFormulaByName(0, "MACD")); }
  std::optional<Change> setParameter() {
    Zbxxmx changed = macd();
    // The result lies between 2 and 91 and differs from the old value: 12 gives 14, 89 gives 91
    // and 90 gives 2.
    changed.nParamarr[0] = float(2 + changed.GetParam(0) % 90);
    return Change{"parameters", digest({QString::number(changed.GetParam(0))}),
                  [changed] { core().GetZbxxInfo().SetZbmx(changed); }};
  }
  std::optional<Change> chooseIndicator() {
    const QStringList names{"KDJ", "RSI", "WR", "MACD"};
    // Takes the next name in the ring, so MACD leads to KDJ. A name outside the list has index -1
    // and leads to the first.
    const QString name = names[(names.indexOf(core().GetZbxxInfo().GetFxtFt2Zb_Def("BREED_SZSH")) + 1) % names.size()];
    return Change{"indicators", digest({name}), [name] { core().GetZbxxInfo().SetFxtFt2Zb_Def(name, "BREED_SZSH"); }};
  }

  static QStringList periods(const QList<PeriodRow>& rows) {
    QStringList names;
    for (const PeriodRow& row : rows) names << row.name;
    return names;
  }
  std::optional<Change> setPeriods() {
    QList<PeriodRow> rows = LoadFxtZq();
    // Moves the first period to the end: A, B, C becomes B, C, A. Only this order enters the
    // digest; the other list is saved as it was loaded.
    rows << rows.takeFirst();
    return Change{"periods", digest(periods(rows)), [rows] { SaveHqZqlb(rows), SaveZstZqlb(LoadZstZq()); }};
  }

  // --- settings, through their dialog ---

  // Of three clusters, which a kill may part: the dialog tells whether all do.
  static bool findsFastestServer() {
    EUSysConfig dialog{Callback<>()};
    dialog.showInfo();
    return control<QCheckBox>(dialog, "登录时查找最快主站").isChecked();
  }
  template <class Edit>
  static Change inSettings(const QString& kind, const QString& value, Edit edit) {
    const auto dialog = std::make_shared<EUSysConfig>(Callback<>());
    // showInfo fills the controls from the settings, so the edit has to follow it. Nothing is
    // confirmed until make presses the button.
    dialog->showInfo();
    edit(*dialog);
    return {kind, digest({value}), [dialog] { dialog->doneButtonClick(); }};
  }
  Change typeIntoSettings(const QString& kind, const QString& field) {
    const QString text = anyNumber();
    return inSettings(kind, text, [&](QWidget& dialog) { control<QLineEdit>(dialog, field).setText(text); });
  }
  std::optional<Change> setLockTime() { return typeIntoSettings("settings", "交易闲置"); }
  std::optional<Change> setProxyUser() { return typeIntoSettings("proxy", "用户名"); }
  std::optional<Change> setProxyPassword() { return typeIntoSettings("secret", "密码"); }
  std::optional<Change> chooseServers() {
    // The digest is of "0" or "1", the opposite of the present state, because the click toggles
    // the box.
    return inSettings("servers", QString::number(!findsFastestServer()),
                      [](QWidget& dialog) { control<QCheckBox>(dialog, "登录时查找最快主站").click(); });
  }

  // The plans share these draws, so one draw more or less shifts the choices after it for the same
  // seed.
  std::mt19937_64 m_dice;
  const QDir m_backups;
  DrawingStore m_studies;
};
