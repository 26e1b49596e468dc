#include "ui/quotes/lists/search_commands.h"

#include "ui/shell/core/core_object.h"
#include "ui/shell/quick_orders.h"
#include "ui/shell/shell_notices.h"

namespace {

// Neither account nor price is named: the ticket chooses them. No order book takes this for its own.
void postFlashOrder(const QString& notice, const SecurityInfo& security) {
  postQuickOrder({quickOrderSide(notice), QuickOrder::Account::either, security.setcode, security.code, security.name},
                 &security);
}

}  // namespace

std::vector<SearchCommand> searchCommandsFor(const QString& typed) {
  if (typed.size() < 2) return {};
  std::vector<SearchCommand> commands{
      {"81", "综合排名 - 上证A股", notice::kRankingShanghai},
      {"83", "综合排名 - 深证A股", notice::kRankingShenzhen},
      {"87", "综合排名 - 全部A股", notice::kRankingAll},
      {"89", "综合排名 - 北证A股", notice::kRankingBeijing},
      {"812", "综合排名 - 创业板", notice::kRankingChiNext},
      {"818", "综合排名 - 科创板", notice::kRankingStar},
      {"67", "涨幅排名 - 全部A股", notice::kListAll},
      {"69", "涨幅排名 - 北证A股", notice::kListBeijing},
      {"612", "涨幅排名 - 创业板", notice::kListChiNext},
      {"65", "涨幅排名 - 行业板块", notice::kListSectors},
      {"618", "涨幅排名 - 科创板", notice::kListStar},
      {"SDMR", "闪电买入", QLatin1String(kQuickBuyNotice), true},
      {"SDMC", "闪电卖出", QLatin1String(kQuickSellNotice), true},
  };
  std::erase_if(commands, [&](const SearchCommand& command) {
    return !command.code.startsWith(typed, Qt::CaseInsensitive) || (command.isOrder && !offersQuickOrders());
  });
  return commands;
}

void SearchCommand::run() const {
  if (!isOrder) return NotificationCenter::shared().post(notice);
  bool& isPending = VyrCore::sharedInstance().GetCustomSetting().m_bsdmmppflag;
  isPending = true;
  NotificationCenter::shared().post(notice, nullptr, {{"HOSTFLAG", "-1"}, {"PRICE", "-1"}});
  // No security is on screen: the ticket opens empty.
  if (std::exchange(isPending, false)) openEmpty();
}

void SearchCommand::openEmpty() const { postFlashOrder(notice, {}); }

void answerFlashOrder(const Notice& call, const SecurityInfo& shown) {
  if (!shown.isEmpty() && std::exchange(VyrCore::sharedInstance().GetCustomSetting().m_bsdmmppflag, false))
    postFlashOrder(call.name, shown);
}
