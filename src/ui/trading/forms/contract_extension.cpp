/*
 * Makes the order button ask for an extension of the contracts picked in the list. The days come
 * from the quantity field, and nothing is sent before the user confirms.
 */
#include "ui/trading/forms/contract_extension.h"

#include "platform/base/values.h"
#include "ui/trading/forms/ticket_base.h"

bool ContractExtension::takesOrderButton() {
  hyzqdoBuySell();
  return true;
}

void ContractExtension::hyzqdoBuySell() {
  const bool namesDays = m_ticket.kind().IsZqTsFlag();
  const int days = intOf(m_ticket.field(TicketItem::quantity).text());
  // Where the kind names no days, the field isn't checked or mentioned in the question.
  const QString fault = namesDays ? faultOfExtension(days) : QString();
  if (!fault.isEmpty())
    return m_ticket.services().tell(fault, {this, [this] { m_ticket.focus(TicketItem::quantity); }});
  const PreparedExtension extension = send(m_ticket.queryList(), &WtTradeDelegate::prepareExtension, days);
  if (extension.isUnderWay)
    return m_ticket.services().tell("上一次展期申请还没有答复,这一次没有发出,请等答复后再申请!");
  if (extension.contracts == 0) return m_ticket.services().tell("请在右侧的列表中选择要展期的合约!");
  const QString period = namesDays ? QString("\r展期天数: %1天").arg(days) : QString();
  m_ticket.services().ask({.text = QString("共有%1笔合约需要申请延期,请确认!").arg(extension.contracts) + period,
                           .buttons = {"确定", "取消"}},
                          {this, [extension](int button) {
                             // Button 0 is 确定. The captured copy sends the request that was
                             // prepared before the question.
                             if (button == 0) extension.send();
                           }});
}
