/*
 * Sorts securities into kinds by market number and the first characters of the code. The three
 * mainland exchanges have functions of their own, while other markets are looked up in a table
 * built at compile time. `kindOf` is the general answer; `olderKindOf` narrows its result, and
 * `bondKindOf` and `coreKindOf` draw the borders differently, above all for bonds. A code may
 * therefore have different kinds depending on which one is asked, and a change to a shared prefix
 * test reaches several of them.
 */
#include "securities/security_kinds.h"

#include <array>

#include "securities/code_tests.h"
#include "securities/market_numbers.h"

namespace securities {
namespace {

using enum Kind;

// Indexed by the value of the kind, so the order must be that of the enumeration. A new kind needs
// its word at the same place.
constexpr std::string_view words[] = {
    "NONE", "AGG",      "BGG",     "KCB",     "CYB",    "BZAG",    "JYSJJ",    "JYSZS", "HYBKZS", "BKZS",
    "ZQHG", "KZZ",      "ZQOTHER", "ABOTHER", "SBGG",   "SBZS",    "HKGG",     "HKQZ",  "HKZS",   "GGT",
    "MGGG", "SIMPLEMG", "DEGG",    "MAINQH",  "QHZS",   "OTHERQH", "SIMPLEQH", "QQGG",  "FEGG",   "FOREZS",
    "HGZB", "FUND",     "BFUND",   "SMFUND",  "QSFUND", "QSBFUND", "SIMPLE",   "ABGG"};
static_assert(std::size(words) == static_cast<std::size_t>(ABGG) + 1);
// Two samples from the middle catch swapped or shifted rows that leave the size unchanged.
static_assert(words[static_cast<int>(MAINQH)] == "MAINQH" && words[static_cast<int>(SIMPLE)] == "SIMPLE");

// Markets whose every security is of one kind.
constexpr auto marketKinds = [] {
  // Has room for 0 to 102, the highest number set below. Markets that aren't set keep the value 0,
  // whose word is "NONE".
  std::array<Kind, 103> kinds{};
  const auto set = [&](Kind kind, std::initializer_list<std::size_t> markets) {
    for (const std::size_t market : markets) kinds[market] = kind;
  };
  set(QQGG, {4, 5, 6, 7, 8, 9});
  set(FEGG, {10, 11, 101});
  set(FOREZS, {12});
  set(OTHERQH, {13, 14, 15, 16, 17, 18, 19, 20, 39, 50, 76});
  set(HKGG, {22, 31, 43, 48, 49, 71});
  set(HKZS, {27});
  set(MAINQH, {28, 29, 30, 47, 60});  // but for those that stand for a variety
  set(HKQZ, {32});
  set(FUND, {33});
  set(BFUND, {34});
  set(SIMPLE, {37, 62, 102});  // 37 but for its indexes
  set(HGZB, {38});
  set(SIMPLEMG, {40, 41});
  set(QHZS, {42});
  set(SBGG, {44});  // but for its indexes
  set(SIMPLEQH, {46});
  set(SMFUND, {56});
  set(QSFUND, {57});
  set(QSBFUND, {58});
  set(BKZS, {70});
  set(DEGG, {73});
  set(MGGG, {74});
  return kinds;
}();

Kind otherMarkets(int market, std::string_view code, bool thirdBoardIndexes) {
  if (market == -2) return HKGG;
  if (market == -1) return ABOTHER;
  // Has to precede the lookup, as any number may arrive here.
  if (market < 0 || market >= static_cast<int>(marketKinds.size())) return NONE;
  const Kind kind = marketKinds[static_cast<std::size_t>(market)];
  if (kind == MAINQH && isFuturesIndex(code)) return QHZS;
  // Without the flag such an index keeps the kind of its market: SIMPLE for 37, SBGG for 44.
  if ((market == 37 || market == kEquitiesExchange) && thirdBoardIndexes && isThirdBoardIndex(code)) return SBZS;
  return kind;
}

bool isShenzhenFund(std::string_view code) { return startsWithAny(code, {"15", "16", "17", "18"}); }
bool isStarCode(std::string_view code) {
  return startsWithAny(code, {"688", "689", "787", "789", "795", "796", "785", "706"});
}
bool isIndustry(std::string_view code) { return startsWithAny(code, {"8803", "8804"}); }
// Of the codes with "11", 113 and 118 pass, while 112, 114 and 115 don't.
bool isShanghaiConvertible(std::string_view code) {
  const char third = characterAt(code, 2);
  return code.starts_with("132") || (code.starts_with("11") && third != '2' && third != '4' && third != '5');
}

Kind shenzhenKind(std::string_view code) {
  if (isShenzhenFund(code)) return JYSJJ;
  if (code.starts_with("39")) return JYSZS;
  if (code.starts_with("131")) return ZQHG;
  if (code.starts_with("30")) return CYB;
  if (code.starts_with("00")) return AGG;
  if (code.starts_with("20")) return BGG;
  return ABOTHER;
}

// The order matters: 880301 is an industry and must be caught before the general "880", and 688001
// must be caught as STAR before the general "6".
Kind shanghaiKind(std::string_view code) {
  if (code.starts_with("5")) return JYSJJ;
  if (isIndustry(code) || code.starts_with("881")) return HYBKZS;
  if (code.starts_with("880")) return BKZS;
  if (code.starts_with("204")) return ZQHG;
  if (isShanghaiConvertible(code)) return ABOTHER;
  if (isShanghaiIndexNumber(code)) return JYSZS;
  if (isStarCode(code)) return KCB;
  if (code.starts_with("6")) return AGG;
  if (code.starts_with("900")) return BGG;
  return ABOTHER;
}

Kind beijingKind(std::string_view code) { return isBeijingIndex(code) ? JYSZS : isBeijingShare(code) ? BZAG : ABOTHER; }

// Splits the bonds that `shenzhenKind` leaves in ABOTHER. Codes with 131 stay ZQHG although "13"
// is in the list, because only ABOTHER is replaced.
Kind shenzhenCoreKind(std::string_view code) {
  if (code.starts_with("12")) return KZZ;
  const Kind kind = shenzhenKind(code);
  return kind == ABOTHER && startsWithAny(code, {"10", "11", "13", "14", "19"}) ? ZQOTHER : kind;
}

// Unlike `shanghaiKind`, this names bonds, keeps 58 out of the funds and counts only 688 and 689
// as STAR. Index numbers are taken out before the last line, which would make bonds of those with
// a leading 0 or 1.
Kind shanghaiCoreKind(std::string_view code) {
  if (code.starts_with("5")) return code.starts_with("58") ? ABOTHER : JYSJJ;
  if (isIndustry(code)) return HYBKZS;
  if (code.starts_with("880")) return BKZS;
  if (code.starts_with("204")) return ZQHG;
  if (isShanghaiConvertible(code)) return KZZ;
  if (isShanghaiIndexNumber(code)) return JYSZS;
  if (startsWithAny(code, {"688", "689"})) return KCB;
  if (code.starts_with("6")) return AGG;
  if (code.starts_with("900")) return BGG;
  return startsWithAny(code, {"0", "1"}) ? ZQOTHER : ABOTHER;
}

// The market isn't given: five characters are a Hong Kong code, six one of the mainland.
Kind kindWithoutMarket(std::string_view code) {
  if (code.size() == 5) return HKGG;
  if (code.size() != 6) return ABOTHER;
  // ChiNext and STAR aren't told apart here: 300001 and 688001 both give AGG.
  if (startsWithAny(code, {"00", "30", "6"})) return AGG;
  return startsWithAny(code, {"20", "900"}) ? BGG : ABOTHER;
}

}  // namespace

std::string_view kindWord(Kind kind) { return words[static_cast<std::size_t>(kind)]; }

// An unknown word gives NONE, the same as the word "NONE" itself.
Kind kindByWord(std::string_view word) {
  for (std::size_t kind = 0; kind < std::size(words); ++kind)
    if (words[kind] == word) return static_cast<Kind>(kind);
  return NONE;
}

Kind kindOf(int market, std::string_view code, bool thirdBoardIndexes) {
  if (code.empty()) return NONE;
  switch (market) {
    case kShenzhen: return shenzhenKind(code);
    case kShanghai: return shanghaiKind(code);
    case kBeijing: return beijingKind(code);
    default: return otherMarkets(market, code, thirdBoardIndexes);
  }
}

// Folds the newer boards back: ChiNext becomes AGG and Beijing has no kind at all. In Shanghai 787
// and 789 remain KCB, but the other STAR codes outside 688 and 689 become ABOTHER.
Kind olderKindOf(int market, std::string_view code, bool thirdBoardIndexes) {
  if (market == kBeijing) return NONE;
  const Kind kind = kindOf(market, code, thirdBoardIndexes);
  if (market == kShenzhen) return kind == CYB ? AGG : kind;
  if (market != kShanghai) return kind;
  // Tests the code, not the kind, because `kindOf` has already put 58 among the funds and 881
  // among the industries.
  if (startsWithAny(code, {"58", "881"})) return ABOTHER;
  return kind == KCB && startsWithAny(code, {"795", "796", "785", "706"}) ? ABOTHER : kind;
}

// Gives NONE for what isn't a bond or repurchase, except that Beijing shares come back as BZAG.
// The price cage relies on KZZ from here to choose ticks of 0.001.
Kind bondKindOf(int market, std::string_view code) {
  if (code.empty()) return NONE;
  if (market == kBeijing) return isBeijingIndex(code) ? NONE : isBeijingShare(code) ? BZAG : ZQOTHER;
  if (market == kShenzhen) {
    if (code.starts_with("131")) return ZQHG;
    // 123 and 127 are KZZ, 120 is NONE; `coreKindOf` makes KZZ of them all.
    if (code.starts_with("12")) return characterAt(code, 2) > '2' ? KZZ : NONE;
    return startsWithAny(code, {"10", "11", "13", "14", "19"}) ? ZQOTHER : NONE;
  }
  if (market != kShanghai) return NONE;
  if (code.starts_with("204")) return ZQHG;
  if (isShanghaiConvertible(code)) return KZZ;
  return !isShanghaiIndexNumber(code) && startsWithAny(code, {"0", "1"}) ? ZQOTHER : NONE;
}

// Differs from `kindOf` beyond the bonds: market -1 is judged by the length of the code, Hong Kong
// connect has its own kind GGT instead of HKGG, and third-board indexes are always recognised.
Kind coreKindOf(int market, std::string_view code) {
  switch (market) {
    case -1: return kindWithoutMarket(code);
    case kShenzhen: return shenzhenCoreKind(code);
    case kShanghai: return shanghaiCoreKind(code);
    case kBeijing: return beijingKind(code);
    case 69: return SIMPLE;
    case kHongKongConnect: return GGT;
    default: return otherMarkets(market, code, true);
  }
}

// One step is enough, since no kind returned here is folded further. KCB and BZAG are not part of
// ABGG and give NONE.
Kind KindFolds::target(Kind kind) {
  switch (kind) {
    case GGT: return HKGG;
    case KZZ:
    case ZQOTHER: return ABOTHER;
    case AGG:
    case BGG:
    case CYB: return ABGG;
    default: return NONE;
  }
}

}  // namespace securities
