#include "ui/shell/core/quote_list_fetch.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QUrl>

#include "bridge/answer_record.h"
#include "bridge/session_bridge.h"
#include "marketdata/base_quote.h"
#include "platform/base/values.h"
#include "ui/shell/core/core_object.h"

namespace {

using marketdata::QuoteField;
using marketdata::QuoteRow;

struct ListColumn {
  enum Form { price, whole, hundredths, percent };
  QList<int> numbers;
  Form form;
  std::vector<QuoteField> fields;
  double (*value)(const QuoteRow&) = nullptr;  // null: the value of the first field
};

double lastOrClose(const QuoteRow& row) {
  return row.value(row.value(QuoteField::last) > 0.00001 ? QuoteField::last : QuoteField::previousClose);
}

double changeOfRow(const QuoteRow& row) {
  const double close = row.value(QuoteField::previousClose);
  return close > 0.000001 ? lastOrClose(row) - close : 0;
}

double percentOfClose(const QuoteRow& row, double difference) {
  const double close = row.value(QuoteField::previousClose);
  return close > 0.000001 ? difference * 100 / close : 0;
}

const ListColumn* listColumn(int number) {
  using enum QuoteField;
  using enum ListColumn::Form;
  static const ListColumn columns[] = {
      {{2, 173}, price, {previousClose}},
      {{3}, price, {open}},
      {{4}, price, {high}},
      {{5}, price, {low}},
      {{6, 168, 171, 172}, price, {last, previousClose}, lastOrClose},
      {{9}, whole, {volume}},
      {{10}, hundredths, {amount}},
      {{11}, whole, {lastVolume}},
      {{12}, price, {last, previousClose}, changeOfRow},
      {{14}, percent, {last, previousClose}, [](const QuoteRow& row) { return percentOfClose(row, changeOfRow(row)); }},
      {{15},
       percent,
       {high, low, previousClose},
       [](const QuoteRow& row) {
         return row.value(low) > 0.000001 ? percentOfClose(row, row.value(high) - row.value(low)) : 0;
       }},
      {{17}, hundredths, {priceEarnings}},
      {{19}, whole, {soldAtBid}},
      {{20}, whole, {boughtAtAsk}},
      {{23, 1001}, whole, {bidVolume}},
      {{24, 1002}, whole, {askVolume}},
      {{25}, price, {bid}},
      {{26}, price, {ask}},
      {{35}, hundredths, {volumeRatio}},
      {{36}, percent, {turnoverRate}},
      {{37}, hundredths, {floatCapital}},
      {{38},
       hundredths,
       {floatCapital, last, previousClose},
       [](const QuoteRow& row) { return row.value(floatCapital) * lastOrClose(row); }},
      {{39}, hundredths, {totalValue}},
      {{46, 89, 100}, hundredths, {settlement}},
      {{52}, hundredths, {totalCapital}},
      {{83}, hundredths, {earningsPerShare}},
      {{85, 110}, hundredths, {netAssetsPerShare}},
      {{107},
       whole,
       {openInterest, previousOpenInterest},
       [](const QuoteRow& row) { return row.value(openInterest) - row.value(previousOpenInterest); }},
      {{169, 170}, price, {lead}},
      {{1003}, whole, {industry}},
      {{1004}, percent, {industryChange}},
  };
  const auto found =
      std::ranges::find_if(columns, [&](const ListColumn& column) { return column.numbers.contains(number); });
  return found == std::end(columns) ? nullptr : found;
}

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
  for (const int number : numbers) titles << QString::number(number), columns.push_back(listColumn(number));
  const auto record = recordOf<marketdata::BaseQuoteAnswer>(answer).value_or(marketdata::BaseQuoteAnswer());
  QJsonArray rows;
  for (const QuoteRow& quote : record.rows) {
    QJsonArray row{quote.security.market, QString::fromStdString(quote.security.code),
                   QString::fromStdString(quote.name)};
    for (const ListColumn* column : columns) row.append(column ? columnText(*column, quote) : QString());
    rows.append(row);
  }
  return QString(R"({"ColID":"[%1]","StkInfo":%2})")
      .arg(titles.join(u','), QString::fromUtf8(QJsonDocument(rows).toJson(QJsonDocument::Compact)));
}

bool FetchHqInfo2(const QString& request, const Callback<const QString&>& destination) {
  using marketdata::BaseQuoteRequest;
  const QVariantMap asked =
      QJsonDocument::fromJson(QByteArray::fromPercentEncoding(request.toUtf8())).toVariant().toMap();
  QList<int> columns;
  marketdata::QuoteFields fields{QuoteField::decimals};
  for (const QVariant& number : asked["ColID"].toList()) {
    columns << intOf(number);
    if (const ListColumn* column = listColumn(columns.last()))
      for (const QuoteField field : column->fields) fields.add(field);
  }

  std::map<int, std::vector<BaseQuoteRequest>> batchesByTarget;
  for (const QVariant& entry : asked["StkInfo"].toList()) {
    const int market = std::max(intOf(entry.toList().value(0)), -1);
    std::vector<BaseQuoteRequest>& batches = batchesByTarget[securities::quoteTarget(market)];
    if (batches.empty() || batches.back().securities.size() == BaseQuoteRequest::mostSecurities)
      batches.push_back({.fields = fields});
    batches.back().securities.push_back({market, textOf(entry.toList().value(1)).toStdString()});
  }

  VyrCore& core = VyrCore::sharedInstance();
  const SessionCallParam reply(&core, [destination, columns](const Answer& answer) {
    if (answer.usable()) destination(quoteListResult(answer, columns));
  });
  for (const auto& [target, batches] : batchesByTarget)
    for (const BaseQuoteRequest& batch : batches)
      if (const auto record = marketdata::write(batch); record && core.GetSessionMgr())
        core.GetSessionMgr()->CallRedirectJob(batch.function, quint64(target), 0, QByteArray::fromStdString(*record),
                                              SessionType::quotes, reply);
  return !batchesByTarget.empty();
}
