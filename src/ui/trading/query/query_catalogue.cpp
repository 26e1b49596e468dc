#include "ui/trading/query/query_catalogue.h"

#include "trading/trade_fields.h"
#include "ui/trading/query/query_draft.h"

TradeQuery tradeQuery(int queryIndex, const QuerySetup& list, const QueryInput& input) {
  QueryDraft draft{list, input};
  const bool namesPosition = draft.isFor({edition::VIBU}) && !input.position.isEmpty();
  const QString laterPage = namesPosition ? input.position : QString::number(input.startIndex);
  draft.set(TradeField::paging, input.startIndex == 0 ? QString("P") : laterPage);

  for (const auto part : {boardQuery, cashQuery, creditQuery}) {
    std::optional<TradeQuery> query = part(queryIndex, draft);
    if (!query) continue;
    if (query->function == 0 || input.menuFeatureID.isEmpty()) return *query;

    constexpr int fundsFunction = 104;
    const QString ofFunds = list.m_nhostype == HostType::ordinary ? QString("PC.Stock.zjgf") : "PC.Credit.zjgf";
    draft.feature(draft.isFor({edition::VUKA}) && query->function == fundsFunction ? ofFunds : input.menuFeatureID);
    return draft.call(query->function);
  }
  return {};
}
