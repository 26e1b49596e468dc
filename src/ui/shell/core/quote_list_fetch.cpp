/*
 * Turns a JSON request for securities and columns into base-quote requests, and each answer back
 * into a JSON table. One static table links a column number to the quote fields it needs, its text
 * form and, for some, a calculation. FetchHqInfo2 reads from it which fields to ask for, and
 * quoteListResult reads how to show them, so the two can't drift apart. Securities are grouped by
 * server and cut into batches; each usable answer reaches the destination by itself, with the
 * columns in the order of the request.
 */
#include "ui/shell/core/quote_list_fetch.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QUrl>

#include "bridge/answer_record.h"
#include "bridge/session_bridge.h"
#include "marketdata/base_quote.h"
#include "marketdata/quote_columns.h"
#include "platform/base/values.h"
#include "ui/shell/core/core_object.h"

namespace {

namespace Column = marketdata::ColumnId;
using marketdata::QuoteField;
using marketdata::QuoteRow;

// `fields` must name each field that `value` reads: FetchHqInfo2 asks the server just for these
// and the decimals. Without `value`, the first field alone is shown.
struct ListColumn {
  enum Form { price, whole, hundredths, percent };
  QList<int> numbers;
  Form form;
  std::vector<QuoteField> fields;
  double (*value)(const QuoteRow&) = nullptr;  // null: the value of the first field
};

// Before the first trade the last price is 0, and the previous close stands in. With last 0 and
// close 10 the result is 10, so the change comes out as 0 and not as -10.
double lastOrClose(const QuoteRow& row) {
  return row.value(row.value(QuoteField::last) > 0.00001 ? QuoteField::last : QuoteField::previousClose);
}

// Without a previous close the change is 0, not the whole price. Last 10.5 and close 10 give 0.5.
double changeOfRow(const QuoteRow& row) {
  const double close = row.value(QuoteField::previousClose);
  return close > 0.000001 ? lastOrClose(row) - close : 0;
}

// The test keeps a row without a previous close from dividing by 0. A difference of 0.5 on a close
// of 10 gives 5.
double percentOfClose(const QuoteRow& row, double difference) {
  const double close = row.value(QuoteField::previousClose);
  return close > 0.000001 ? difference * 100 / close : 0;
}

// Null for an unknown number. The pointer leads into a static table, so callers may keep it.
const ListColumn* listColumn(int number) {
  using enum QuoteField;
  using enum ListColumn::Form;
  // A row here is all that a new column needs, both for the request and for the text. If a number
  // stood in two rows, the first would win.
  static const ListColumn columns[] = {
      {{Column::previousClose, Column::previousValue}, price, {previousClose}},
      {{Column::open}, price, {open}},
      {{Column::high}, price, {high}},
      {{Column::low}, price, {low}},
      {{Column::last, Column::fundPrice, Column::fundYield, Column::fundWeeklyYield},
       price,
       {last, previousClose},
       lastOrClose},
      {{Column::volume}, whole, {volume}},
      {{Column::amount}, hundredths, {amount}},
      {{Column::lastVolume}, whole, {lastVolume}},
      {{Column::change}, price, {last, previousClose}, changeOfRow},
      {{Column::percent},
       percent,
       {last, previousClose},
       [](const QuoteRow& row) { return percentOfClose(row, changeOfRow(row)); }},
      {{Column::amplitude},
       percent,
       {high, low, previousClose},
       [](const QuoteRow& row) {
         // A low of 0 means that there is no range yet. High 10.5, low 10 and close 10 give 5.
         return row.value(low) > 0.000001 ? percentOfClose(row, row.value(high) - row.value(low)) : 0;
       }},
      {{Column::priceEarnings}, hundredths, {priceEarnings}},
      {{Column::soldAtBid}, whole, {soldAtBid}},
      {{Column::boughtAtAsk}, whole, {boughtAtAsk}},
      {{Column::bidVolume, Column::risingMembers}, whole, {bidVolume}},
      {{Column::askVolume, Column::fallingMembers}, whole, {askVolume}},
      {{Column::bid}, price, {bid}},
      {{Column::ask}, price, {ask}},
      {{Column::volumeRatio}, hundredths, {volumeRatio}},
      {{Column::turnoverRate}, percent, {turnoverRate}},
      {{Column::floatCapital}, hundredths, {floatCapital}},
      {{Column::floatValue},
       hundredths,
       {floatCapital, last, previousClose},
       [](const QuoteRow& row) { return row.value(floatCapital) * lastOrClose(row); }},
      {{Column::totalValue}, hundredths, {totalValue}},
      // To the pages that ask here, the number of the rise speed means the settlement price, too.
      {{Column::riseSpeed, Column::settlement, Column::previousSettlement}, hundredths, {settlement}},
      {{Column::totalCapital}, hundredths, {totalCapital}},
      {{Column::earningsPerShare}, hundredths, {earningsPerShare}},
      {{Column::netAssetsPerShare, Column::priceToBook}, hundredths, {netAssetsPerShare}},
      {{Column::openInterestChange},
       whole,
       {openInterest, previousOpenInterest},
       [](const QuoteRow& row) { return row.value(openInterest) - row.value(previousOpenInterest); }},
      {{Column::fundNetValue, Column::fundTotalValue}, price, {lead}},
      {{Column::industry}, whole, {industry}},
      {{Column::industryChange}, percent, {industryChange}},
  };
  const auto found =
      std::ranges::find_if(columns, [&](const ListColumn& column) { return column.numbers.contains(number); });
  return found == std::end(columns) ? nullptr : found;
}

// Prices take the decimals of their own security, so one column can mix "10.00" and "1.250";
// percentages have two and the sign, as in "5.00%".
QString columnText(const ListColumn& column, const QuoteRow& row) {
  const int decimals = column.form == ListColumn::price ? row.decimals() : column.form == ListColumn::whole ? 0 : 2;
  const QString text =
      QString::number(column.value ? column.value(row) : row.value(column.fields.front()), 'f', decimals);
  return column.form == ListColumn::percent ? text + u'%' : text;
}

}  // namespace

QString quoteListResult(const Answer& answer, const QList<int>& numbers) {
  QStringList titles;
  std::vector<const ListColumn*> columns;
  // An unknown number leaves a null pointer in its place, so titles and values stay aligned.
  for (const int number : numbers) {
    titles << QString::number(number);
    columns.push_back(listColumn(number));
  }
  // An answer without such a record counts as one without rows, and "StkInfo" becomes an empty
  // list.
  const auto record = recordOf<marketdata::BaseQuoteAnswer>(answer).value_or(marketdata::BaseQuoteAnswer());
  QJsonArray rows;
  for (const QuoteRow& quote : record.rows) {
    QJsonArray row{quote.security.market, QString::fromStdString(quote.security.code),
                   QString::fromStdString(quote.name)};
    for (const ListColumn* column : columns) row.append(column ? columnText(*column, quote) : QString());
    rows.append(row);
  }
  // A single call of arg fills both places, so a "%1" inside a security's name isn't taken for a
  // placeholder.
  return QString(R"({"ColID":"[%1]","StkInfo":%2})").arg(titles.join(u','), compactJson(QJsonDocument(rows)));
}

bool FetchHqInfo2(const QString& request, const Callback<const QString&>& destination) {
  using marketdata::BaseQuoteRequest;
  // Text that isn't a JSON object ends as an empty map: nothing is sent and the result is false.
  const QVariantMap asked =
      QJsonDocument::fromJson(QByteArray::fromPercentEncoding(request.toUtf8())).toVariant().toMap();
  QList<int> columns;
  // The decimals are asked for whatever the columns are, since columnText needs them for prices.
  marketdata::QuoteFields fields{QuoteField::decimals};
  for (const QVariant& number : asked["ColID"].toList()) {
    columns << intOf(number);
    if (const ListColumn* column = listColumn(columns.last()))
      for (const QuoteField field : column->fields) fields.add(field);
  }

  std::map<int, std::vector<BaseQuoteRequest>> batchesByTarget;
  for (const QVariant& entry : asked["StkInfo"].toList()) {
    // Any market below -1 becomes -1.
    const int market = std::max(intOf(entry.toList().value(0)), -1);
    std::vector<BaseQuoteRequest>& batches = batchesByTarget[securities::quoteTarget(market)];
    // A new batch starts when the server has none or its last one is full: 200 securities of one
    // server make 80, 80 and 40.
    if (batches.empty() || batches.back().securities.size() == BaseQuoteRequest::mostSecurities)
      batches.push_back({.fields = fields});
    batches.back().securities.push_back({market, textOf(entry.toList().value(1)).toStdString()});
  }

  VyrCore& core = VyrCore::sharedInstance();
  // The lambda runs after this function has returned, so it holds copies of the destination and
  // the columns. All batches share it; an unusable answer is dropped without a call.
  const SessionCallParam reply(&core, [destination, columns](const Answer& answer) {
    if (answer.usable()) destination(quoteListResult(answer, columns));
  });
  // A batch that can't be written as a record is passed over, and the others still go out.
  for (const auto& [target, batches] : batchesByTarget)
    for (const BaseQuoteRequest& batch : batches)
      if (const auto record = marketdata::write(batch); record && core.GetSessionMgr())
        core.GetSessionMgr()->CallRedirectJob(batch.function, quint64(target), 0, QByteArray::fromStdString(*record),
                                              SessionType::quotes, reply);
  return !batchesByTarget.empty();
}
