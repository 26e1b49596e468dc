// What the quote panel says of a security beside its figures: how it is listed, its marks, its trading phase.
#pragma once

#include <QString>
#include <cstdint>
#include <vector>

#include "ui/charts/records/quote_snapshot.h"

// The numbers are those of "TPFLAG" in the title message. Only shares of the mainland and Hong Kong are suspended.
enum class Suspension { none = 0, allDay = 1, temporary = 2 };
Suspension suspensionOf(const EVyrSinHqInfo& quote, securities::Kind kind);

// In the order in which their icons stand.
enum class StatusMark { margin, connect, star, chiNext, registered };
bool hasMark(StatusMark mark, const EVyrSinHqInfo& quote, securities::Kind kind);
std::vector<StatusMark> statusMarks(const EVyrSinHqInfo& quote, securities::Kind kind);

// Registration, depositary receipts, profits and voting rights: "注册制 尚未盈利 表决权无差异".
QString GetSpecCDRStr(std::uint32_t specialType, securities::Kind kind);
// How a share of the equities exchange is transferred, and the same with its status: "创新-做市转让 挂牌 可协议转让".
QString GetSpecStr2(std::uint32_t transferType);
QString GetSpecStr(const EVyrSinHqInfo& quote);
// The trading phase; empty for one that the market doesn't have.
QString getOpenStatus(int market, int phase);

struct TipOptions {
  int delayMinutes = 0;          // takes the place of everything else
  bool showsReceipts = false;    // the broker's switch for `GetSpecCDRStr`; funds always show it
  bool phaseHasOwnLine = false;  // every share and fund then shows its phase there, not in the tip
};

struct ListingTip {
  QString tip{}, phase{};
};
ListingTip listingTip(const EVyrSinHqInfo& quote, securities::Kind kind, const TipOptions& options);
