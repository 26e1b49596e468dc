// The kind of a security, told by its market number and its code alone. Screens, columns, menus and formulas are
// chosen by these words; configuration files and plug-ins know them too.
#pragma once

#include <cstdint>
#include <string_view>

namespace securities {

enum class Kind : std::uint8_t {
  NONE,
  AGG,
  BGG,
  KCB,
  CYB,
  BZAG,  // A and B shares of the main boards, STAR, ChiNext, Beijing
  JYSJJ,
  JYSZS,
  HYBKZS,
  BKZS,  // exchange funds, indexes, industries, other sectors
  ZQHG,
  KZZ,
  ZQOTHER,
  ABOTHER,  // repurchases, convertible bonds, other bonds, anything else on the mainland
  SBGG,
  SBZS,  // shares and indexes of the equities exchange
  HKGG,
  HKQZ,
  HKZS,
  GGT,  // Hong Kong: shares, warrants, indexes, connect
  MGGG,
  SIMPLEMG,
  DEGG,  // other countries
  MAINQH,
  QHZS,
  OTHERQH,
  SIMPLEQH,  // futures
  QQGG,      // options
  FEGG,
  FOREZS,
  HGZB,  // currencies, global indexes, economic figures
  FUND,
  BFUND,
  SMFUND,
  QSFUND,
  QSBFUND,
  SIMPLE,
  ABGG,  // only as a result of `KindFolds`
};

std::string_view kindWord(Kind kind);
// NONE for a word that isn't one.
Kind kindByWord(std::string_view word);

// The classification that all screens use. `thirdBoardIndexes`: the broker's setting "HQ"/"HQGGSUPGZZS" is above 0;
// only markets 37 and 44 depend on it.
Kind kindOf(int market, std::string_view code, bool thirdBoardIndexes = false);
// An older classification that some screens still use (`VyrCore::GetBreedTypeStr`): no ChiNext, no Beijing.
Kind olderKindOf(int market, std::string_view code, bool thirdBoardIndexes = false);
// ZQHG, KZZ, ZQOTHER, BZAG or NONE (`VyrCore::GetZqTypeStr4`).
Kind bondKindOf(int market, std::string_view code);
// The classification for plug-ins and the cloud feed; it knows bonds, and codes without a market.
Kind coreKindOf(int market, std::string_view code);

// Folds narrow kinds into broader ones, such as AGG, BGG and CYB into ABGG. Each fold can be switched off by
// "config/breedtypemap.ini".
class KindFolds {
 public:
  // `isOff` tells of a word whether section [TYPE] has the value 1 for it.
  template <class IsOff>
  void load(IsOff&& isOff) {
    off_ = 0;
    for (std::uint64_t kind = 0; kind <= static_cast<std::uint64_t>(Kind::ABGG); ++kind)
      if (target(static_cast<Kind>(kind)) != Kind::NONE && isOff(kindWord(static_cast<Kind>(kind))))
        off_ |= 1ull << kind;
  }
  Kind folded(Kind kind) const {
    const bool off = (off_ >> static_cast<int>(kind) & 1) != 0;
    return off || target(kind) == Kind::NONE ? kind : target(kind);
  }

 private:
  static Kind target(Kind kind);
  std::uint64_t off_ = 0;
};

}  // namespace securities
