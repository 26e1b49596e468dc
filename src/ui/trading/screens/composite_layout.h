// What a composite order screen shows beside its ticket, and where: pure functions of its run tag,
// "tag,trade type,host type,query tabs,lower query tabs,subscription kind".
#pragma once

#include <QRectF>
#include <QString>

struct VyrItemInfo;

// By the ending of the frame item's id: "2", "3" and "2022". The first two carry the older ticket.
enum class ScreenGeneration { second, third, newest };

struct CompositePlan {
  enum class Arrangement {
    ticketAlone,
    listAtRight,
    listBelow,
    quotesAndList,  // the side panel at the right of the ticket, the list below both
    bookAndChart,   // the order book at its right, a trend below both, and two lists beside them
  };
  Arrangement arrangement = Arrangement::quotesAndList;
  bool hasTradeStrip = false;  // the side panel in its later form
  QSizeF ticket{};
  QString tabsId{}, lowerTabsId{};  // of the frame items with the query pages
};

// `rowHeight` is that of a ticket's button.
CompositePlan compositePlan(ScreenGeneration generation, const VyrItemInfo& item, const QString& broker,
                            double rowHeight);

// A part that the arrangement lacks has an empty frame.
struct CompositeFrames {
  QRectF ticket{}, quotes{}, chart{}, tabs{}, lowerTabs{};
  QRectF besideTicket{}, belowTicket{};  // dividing lines
};

CompositeFrames compositeFrames(const CompositePlan& plan, const QSizeF& page);
