/*
 * Picks the shareholder account for an order and reads what it can sell. GetDomainFromCode turns a
 * code into a market and GetScNoZS_FromCode turns that into an account category, for which
 * AutoChangeGddm looks up an account in the session. AutoResetGd instead picks from the list that
 * the board offers, and forSecurity falls back on it. Once the positions have been answered,
 * holder finds the account that has shares to sell and GetKmsl their number. The functions store
 * nothing, so the caller must keep the result.
 */
#include "trading/ordering/lookup/account_choice.h"

#include "securities/account_kinds.h"
#include "trading/ordering/lookup/lookup_fields.h"
#include "trading/trade_fields.h"

namespace {

constexpr int kNoCategory = -1;

bool isListedCode(const QString& code, const QString& list) { return list.split(u' ').contains(code); }

// Entries must be parted by exactly one space: split keeps empty parts, and a code starts with an
// empty string too, so a doubled space would make this true for ordinary codes.
bool hasListedBeginning(const QString& code, const QString& list) {
  return std::ranges::any_of(list.split(u' '), [&](const QString& first) { return code.startsWith(first); });
}

template <class Test>
std::optional<GDInfo> firstShareholder(const QList<GDInfo>& accounts, Test fits) {
  const auto found = std::ranges::find_if(accounts, fits);
  return found == accounts.end() ? std::nullopt : std::optional(*found);
}

// At this broker, a board's functions may use only that board's accounts.
bool keepsToBoardAccounts(const TicketKind& kind) {
  return !kind.isOlder() && kind.atBroker(edition::VETU) && (kind.IsXsbGn() || (kind.IsBjsGn() && kind.isBlockTrade()));
}

// Call it for Hong Kong connect tickets: whatever isn't Shanghai connect counts as Shenzhen
// connect.
int connectCategoryOf(const TicketKind& kind) {
  return kind.isShanghaiConnect() ? AccountCategory::shanghaiConnect : AccountCategory::shenzhenConnect;
}

// Nothing for the boards that any account may trade.
std::optional<QList<GDInfo>> accountsOfBoard(const AccountChoice& choice) {
  const TicketKind& kind = choice.kind;
  if (kind.isConnect()) return choice.session.GetGdInfosZhlb(kind.host, connectCategoryOf(kind));
  if (choice.security.isNeeq || kind.IsXsbGn()) return choice.session.GetGdInfosXsbflag(kind.host, true);
  if (choice.security.isBeijing || kind.IsBjsGn()) return choice.session.GetGdInfosBjsflag(kind.host, true);
  return std::nullopt;
}

// The accounts of the board go first, then those for A shares.
std::optional<GDInfo> likeliestShareholder(const AccountChoice& choice, const QList<GDInfo>& accounts) {
  const TicketKind& kind = choice.kind;
  const bool forBeijing = !kind.isOlder() && choice.security.isBeijing;
  const bool forNeeq = forBeijing || (kind.isBlockTrade() && kind.IsXsbGn());
  // The rank is the place of the first test that fits, or 4 for none. For a Beijing security a
  // Beijing account gets 0, a Shenzhen A account 2 and a Shanghai A account 3; among equals the
  // earlier in the list wins.
  const auto rank = [&](const GDInfo& account) {
    const bool fits[] = {forBeijing && account.zhlb == AccountCategory::beijing,
                         forNeeq && securities::isEquitiesExchangeAccount(account.zhlb),
                         account.zhlb == AccountCategory::shenzhenA, account.zhlb == AccountCategory::shanghaiA};
    return std::ranges::find(fits, true) - std::begin(fits);
  };
  // The minimum of an empty list can't be dereferenced.
  if (accounts.isEmpty()) return std::nullopt;
  return *std::ranges::min_element(accounts, {}, rank);
}

bool fitsHolding(const QString& listed, const QString& given) {
  return listed.isEmpty() || listed == u"－" || given.isEmpty() || listed == given;
}

}  // namespace

int GetDomainFromCode(const MarketStructures& structures, const QString& code, int hint) {
  using namespace securities;
  const std::optional<ScStrucInfo> structure = structures.GetScStructInfo(code, hint);
  // Only a structure for exactly this code settles the market here. One found under another code
  // has to wait until the listed exceptions below have been tried.
  if (structure && structure->zqdm == code) return structure->setcode;
  if (code.startsWith(u"92") || (hint == kBeijing && hasListedBeginning(code, "43 83 81 87 889"))) return kBeijing;
  // The tests run from the exact to the broad, so their order matters: 000696 must be caught here,
  // before the beginning 000 sends it to Shenzhen.
  if (isListedCode(code, "000696 000896 009704 009905 009908 100009 100087 100220 100016 100177 100716"))
    return kShanghai;
  if (code.startsWith(u"000") || isListedCode(code,
                                              "100115 126301 100203 100210 100213 100214 100215 100301 100303 120002 "
                                              "120003 120004 111016 111015 111017 111018 111019"))
    return kShenzhen;
  if (structure) return structure->setcode;
  // Here the hint decides: 120100 with the hint Shenzhen stays there, while without a hint the
  // next test makes it Shanghai.
  if ((hint == kShenzhen || hint == kShanghai) && code.startsWith(u"120")) return hint;
  if (hasListedBeginning(code, "100 009 010 120 01 02 500 600 900 201 129 181 737 747 799 704 733 816 830 11 19"))
    return kShanghai;
  if (hasListedBeginning(code, "184 188 200 00 101 125 080 131 160 161 42")) return kShenzhen;
  // What is left of 0 and 1 goes to Beijing, such as 030001. The last line catches the rest, so
  // even an empty code gets a market and the caller isn't told that it was a guess.
  if (hasListedBeginning(code, "0 1")) return kBeijing;
  return hasListedBeginning(code, "3 4") ? kShenzhen : kShanghai;
}

int GetScNoZS_FromCode(const MarketStructures& structures, const TicketKind& kind, const QString& code, int hint) {
  using namespace AccountCategory;
  // Hong Kong connect ignores the market: by its digits, 00700 would be taken for a Shenzhen share.
  if (kind.isConnect()) return connectCategoryOf(kind);
  // Unlike in GetDomainFromCode, the structure's own code isn't compared here.
  if (const auto structure = structures.GetScStructInfo(code, hint)) return structure->nzhlb;
  // Without a structure, 830001 and no hint give Shanghai by the beginning 830, and then neeqYuan
  // by 83. With the hint Beijing the same code gives Beijing, which has no case here, and so
  // kNoCategory.
  switch (GetDomainFromCode(structures, code, hint)) {
    case securities::kShanghai:
      return code.startsWith(u'9') ? shanghaiB : hasListedBeginning(code, "83 87 88") ? neeqYuan : shanghaiA;
    case securities::kShenzhen:
      if (!code.startsWith(u'4')) return code.startsWith(u'2') ? shenzhenB : shenzhenA;
      return code.startsWith(u"42") ? neeqDollar : code.startsWith(u"41") ? neeqHongKongDollar : neeqYuan;
    default: return kNoCategory;
  }
}

// The funds account and the seat aren't compared, so two entries that differ only in these count
// as the same.
bool isSameShareholder(const GDInfo& one, const GDInfo& other) {
  return one.gddm == other.gddm && one.zhlb == other.zhlb && one.xyjyflag == other.xyjyflag;
}

bool servesMarket(const TicketKind& kind, const GDInfo& account, int market) {
  if (kind.isConnect()) return account.zhlb == connectCategoryOf(kind);
  return securities::marketOfAccount(account.zhlb) == market ||
         (market == securities::kBeijing && securities::isBeijingAccount(account.zhlb));
}

QString GetGdDesc(const TicketKind& kind, const TicketSecurity& security, const GDInfo& account) {
  const bool inBeijing = security.isBeijing || (keepsToBoardAccounts(kind) && kind.IsBjsGn());
  return inBeijing ? account.GetGdDescribe3(true) : account.GetGdDescribe2(kind.isConnect());
}

QList<GDInfo> AccountChoice::GetMMGdInfos() const {
  // A board's list is final even when it is empty, whereas an empty list for bonds gives way to
  // the general one.
  if (const auto ofBoard = accountsOfBoard(*this)) return *ofBoard;
  const QList<GDInfo> ofBonds = kind.isBond() ? session.GetGdInfosSzzqflag(kind.host, true) : QList<GDInfo>();
  return ofBonds.isEmpty() ? session.GetGdInfosGgtflag(kind.host, false) : ofBonds;
}

std::optional<GDInfo> AccountChoice::AutoResetGd(const std::optional<GDInfo>& current) const {
  const QList<GDInfo> offered = GetMMGdInfos();
  if (offered.isEmpty()) return std::nullopt;
  const auto isOfSide = [&](const GDInfo& account) { return account.xyjyflag == int(kind.isCredit()); };
  // Searches the offered list for the current account, so that the result is the list's present
  // entry and not the caller's older copy.
  const auto kept =
      firstShareholder(offered, [&](const GDInfo& each) { return current && isSameShareholder(each, *current); });

  QList<GDInfo> ofSide = offered;
  ofSide.removeIf(std::not_fn(isOfSide));
  if (sureMarket >= 0) {
    // A sure market overrules the current account if that is of the wrong side or can't serve the
    // market. If no offered account belongs to the market, the choice goes on below as if the
    // market were unknown.
    if (kept && isOfSide(*kept) && servesMarket(kind, *kept, sureMarket)) return kept;
    QList<GDInfo> ofMarket = ofSide;
    ofMarket.removeIf([&](const GDInfo& each) { return securities::marketOfAccount(each.zhlb) != sureMarket; });
    if (!ofMarket.isEmpty()) return likeliestShareholder(*this, ofMarket);
  }
  // Here the current account stays even if it is of the other side. The first offered one is the
  // last resort, when the list has none of the ticket's side.
  return kept ? kept : likeliestShareholder(*this, ofSide).value_or(offered.first());
}

std::optional<GDInfo> AccountChoice::AutoChangeGddm(const std::optional<GDInfo>& current) const {
  if (keepsToBoardAccounts(kind)) return current;
  const int category = GetScNoZS_FromCode(structures, kind, security.code, security.market);
  const bool isSure = security.market >= 0 && security.market == sureMarket;
  if (category == kNoCategory && !isSure) return current;
  // Keeps the user's pick among several accounts of the same category; the lookup below would
  // replace it.
  if (current && current->zhlb == category && current->xyjyflag == int(kind.isCredit())) return current;

  // Without a category the market must be sure to get here, and the session is then asked by
  // market.
  const auto found =
      category == kNoCategory ? session.GetGddm3(security.market, kind.host) : session.GetGddm2(category, kind.host);
  // An order is paid from the funds account of its shareholder account, so prefer one under the funds account that the
  // user chose.
  const QList<GDInfo> own = session.GetGdInfos(kind.host);
  if (!found || own.contains(*found)) return found;
  return firstShareholder(own, [&](const GDInfo& each) { return each.zhlb == found->zhlb; }).value_or(*found);
}

std::optional<GDInfo> AccountChoice::forSecurity(const std::optional<GDInfo>& current) const {
  const auto changed = AutoChangeGddm(current);
  // The digits alone may point to another market than the one that the servers have named.
  if (changed && (sureMarket < 0 || servesMarket(kind, *changed, sureMarket))) return changed;
  // Hands on the changed account and not the former one: if nothing was found, there is no account
  // to keep and the likeliest is taken.
  return AutoResetGd(changed);
}

std::optional<GDInfo> AccountChoice::holder(const ParseRecv& positions, const std::optional<GDInfo>& current) const {
  const QString code = GetGfGddm(positions, security.code, current ? current->gddm : QString());
  if (code.isEmpty() || (current && current->gddm == code)) return current;
  // The same code on another market is another security.
  const auto found = firstShareholder(
      kind.isOlder() ? session.allShareholders(kind.host) : GetMMGdInfos(),
      [&](const GDInfo& each) { return each.gddm == code && servesMarket(kind, each, security.market); });
  // A holder that isn't among the searched accounts changes nothing.
  return found ? found : current;
}

QString GetGfGddm(const ParseRecv& positions, const QString& code, const QString& preferred) {
  QStringList holders;
  for (LookupRow row{positions}; row.row < positions.nrownum(); ++row.row)
    if (row.text(TradeField::code) == code && row.quantity(LookupField::sellable) > 0)
      holders << row.text(TradeField::shareholder);
  // With the holders A and B, the preferred B gives B, while a preferred C gives A, the first in
  // the answer. An empty list gives an empty string.
  return !preferred.isEmpty() && holders.contains(preferred) ? preferred : holders.value(0);
}

// The first row that fits gives the number; further rows aren't added to it.
qint64 GetKmsl(const ParseRecv& positions, const QString& code, const GDInfo& account, const QString& seat) {
  for (LookupRow row{positions}; row.row < positions.nrownum(); ++row.row)
    if (row.text(TradeField::code) == code && row.text(TradeField::shareholder) == account.gddm &&
        fitsHolding(row.text(TradeField::fundsAccount), account.zjzh) && fitsHolding(row.text(TradeField::seat), seat))
      return row.quantity(LookupField::sellable);
  return 0;
}

QList<GDInfo> offeredOrdinaryAccounts(const TicketKind& kind, const QList<GDInfo>& ordinary,
                                      const std::optional<GDInfo>& creditAccount) {
  QList<GDInfo> offered = ordinary;
  if (kind.atBroker(edition::VUJI))
    offered.removeIf([&](const GDInfo& each) { return each.zhlb != creditAccount.value_or(GDInfo()).zhlb; });
  return offered;
}

std::optional<GDInfo> ordinaryAccountFor(const QList<GDInfo>& ordinary, const std::optional<GDInfo>& creditAccount) {
  // Without a credit account no entry passes the test, so the result is empty.
  return firstShareholder(ordinary,
                          [&](const GDInfo& each) { return creditAccount && each.zhlb == creditAccount->zhlb; });
}
