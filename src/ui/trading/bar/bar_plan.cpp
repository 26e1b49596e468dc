#include "ui/trading/bar/bar_plan.h"

#include "settings/broker_codes.h"
#include "trading/answer_rows.h"
#include "ui/trading/bar/bar_dates.h"

namespace {

using namespace edition;
using BarItems = std::vector<BarItem>;

BarItem barButton(BarButton tag, const QString& title) { return {BarItem::button, title, tag}; }
BarItem barCaption(const QString& title) { return {BarItem::caption, title}; }

void operator+=(BarItems& items, const BarItems& more) { items.insert(items.end(), more.begin(), more.end()); }

BarItems checkAllButtons() { return {barButton(BarButton::previous, "全选中"), barButton(BarButton::first, "全不选")}; }
BarItems daysEntry(const QString& caption) { return {barCaption(caption), {BarItem::days}, barCaption("天")}; }

// What narrows the query, left of its button.
BarItems filtersOf(const BarKind& kind) {
  BarItems items;
  if (kind.IsHasGpCodeText()) items += {barCaption("证券代码"), {BarItem::code}};
  if (kind.showType == ShowType::bankTransfers && kind.IsSelYhflag()) items += {{BarItem::bank}};
  if (kind.IsHaveGdComboBox()) items += {{BarItem::shanghaiAccount}, {BarItem::shenzhenAccount}};
  if (hasDateRow(kind))
    items += {barCaption("起始日期"), {BarItem::startDate}, barCaption("终止日期"), {BarItem::endDate}};
  if (kind.IsHasBzComboBox()) items += {barCaption("币种: "), {BarItem::currency}};
  return items;
}

BarItem refreshButtonOf(const BarKind& kind) {
  const DateRule rule = dateRuleOf(kind.showType);
  const bool asks = rule == DateRule::withCurrency
                        ? kind.IsLscxFlag
                        : rule != DateRule::none || kind.isAmong({107, 254, 259, ShowType::subscription});
  return barButton(BarButton::refresh, asks ? QString("查询") : "刷新");
}

BarItems batchListButtons(const BarKind& kind) {
  const bool hasTip = kind.showType == ShowType::batchExtension;
  BarItems items;
  if (kind.m_bbotflag) {
    items = {barCaption("点击选择要导入的Excel文件: "), barButton(BarButton::chooseFile, "选择文件"),
             barButton(BarButton::exportList, "导出"), barButton(BarButton::extendAll, "批量展期")};
    if (hasTip) items += {{BarItem::tip, "EXCEL文件导入导出功能请更新至2.4及以上版本使用。"}};
    return items;
  }
  items = {barCaption("批量处理列表 "), barButton(BarButton::add, "添加 >>")};
  if (hasTip) items += {{BarItem::tip, "不填写展期日期表示按约定合约原期限申请展期,展期日期格式示例20200101。"}};
  return items;
}

BarItems buttonsOf(const BarKind& kind) {
  using enum BarButton;
  const BarItem query = refreshButtonOf(kind);
  BarItems items{query};
  switch (kind.showType) {
    case ShowType::positions:
      if (kind.m_bgn_xgcbj) items += {barButton(next, "修改成本价")};
      return items;
    case ShowType::underlyingSecurities:
      if (kind.broker == VETU) items += {barButton(next, "查全部")};
      return items;
    case ShowType::repaymentPriority:
      return {barButton(next, "保存优先级调整"), barButton(previous, "全部清空"), barButton(first, "顺序优先级设置"),
              query};
    case ShowType::marketChoice:
      if (isOneOf(kind.broker, {VUKA, VOSU})) return items;
      return {barButton(next, "上海市场"), barButton(previous, "深圳市场"), barButton(first, "股转市场"), query};
    case ShowType::contractChoice: return {{BarItem::tip, "请双击您要指定的合约"}, barButton(next, "确定"), query};
    case ShowType::batchExtension:
    case ShowType::batchAutoExtension: return batchListButtons(kind);
    case ShowType::extensionRequest:
      items = {barButton(next, "展期")};
      items += checkAllButtons();
      items += {query,
                {BarItem::extendTo, "展期至"},
                {BarItem::endDate},
                {BarItem::tip, "不选择展期结束日期表示按约定合约原期限申请展期"},
                {BarItem::autoExtension}};
      items += daysEntry("自动展期天数");
      items += {barButton(setAutoExtension, "设置自动展期标志")};
      return items;
    case ShowType::extension:
    case ShowType::extensionByDate:
      if (kind.broker == VOBE) items += daysEntry("展期天数");
      items += {barButton(next, "展期申请")};
      break;
    case ShowType::subscription:
      if (kind.broker == VUKA)
        return {query, barButton(previous, "全选"), barButton(first, "重置"), barButton(next, "批量申购")};
      items += {barButton(next, "一键申购")};
      break;
    default:
      if (!kind.IsHasCdBut()) return items;
      items += {barButton(cancel, "撤单")};
  }
  items += checkAllButtons();
  return items;
}

}  // namespace

bool BarKind::isAmong(std::initializer_list<int> types) const { return std::ranges::count(types, showType) > 0; }

bool BarKind::IsHasCdBut() const { return isAmong({7, 120, 138, 170, 200, 202, 209, 219}); }

bool BarKind::IsHasExportButton() const {
  return !isAmong({ShowType::repaymentPriority, ShowType::interest, ShowType::subscription});
}

bool BarKind::IsHasBzComboBox() const {
  if (showType == ShowType::bankTransfers) return broker == VOLK;
  if (!IsLscxFlag || !isAmong({60, 108, 142, 144, ShowType::statement})) return false;
  if (IsGGTFlag && isAmong({142, 144})) return false;
  return isOneOf(broker, {VUTE, VOMI, VUJI, VIBU, VOLK, VUKA}) || (broker == VOBE && showType == ShowType::statement) ||
         (broker == VETU && showType == 60) || (broker == VOSU && isAmong({60, 142}));
}

bool BarKind::IsSelYhflag() const { return !isOneOf(broker, {VETU, VUMO, VUTE, VOMI, VUGE, VUKA}); }

bool BarKind::IsHaveGdComboBox() const { return broker == VUKA && showType == ShowType::subscription; }

bool BarKind::IsHasGpCodeText() const {
  return isAmong({254, 259}) || (showType == ShowType::underlyingSecurities && broker != VUJI) ||
         (showType == ShowType::extension && broker == VETU);
}

std::vector<BarItem> barPlan(const BarKind& kind) {
  if (kind.m_bbotflag)
    return kind.isAmong({ShowType::batchExtension, ShowType::batchAutoExtension}) ? buttonsOf(kind) : BarItems();
  BarItems items = filtersOf(kind);
  items += buttonsOf(kind);
  if (kind.IsHasExportButton()) items += {barButton(BarButton::exportList, "导出")};
  items += {{BarItem::count}};
  return items;
}

std::vector<BarCurrency> barCurrencies(const BarKind& kind) {
  return {{"所有币种", kind.broker == VETU ? -1 : CurrencyCode::all},
          {"人民币", CurrencyCode::yuan},
          {"美元", CurrencyCode::dollar},
          {"港币", CurrencyCode::hongKongDollar}};
}

int defaultBarCurrency(const BarKind& kind) {
  const bool onlyYuan = kind.m_nhostype == HostType::credit && !isOneOf(kind.broker, {VETU, VUKA});
  return onlyYuan ? CurrencyCode::yuan : barCurrencies(kind).front().code;
}
