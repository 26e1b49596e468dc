/*
 * Builds pages out of stock lists: up to nine under titles, one list of sectors with the members
 * of the chosen one, or a list with a chart. viewDidAppear() runs build(), changeScheme() and
 * layOut() once and attaches the lists last; a security that InitWithGGInfos() gets before that
 * waits in m_toSelect. Messages from a list arrive in OnPushVC(), which first updates the part
 * beside it and then passes them up.
 */
#include "ui/quotes/lists/multi_list_page.h"

#include "settings/screen_texts.h"
#include "settings/user_settings.h"
#include "ui/shell/frame/page_factory.h"
#include "ui/theme/colour_set.h"
#include "ui/theme/size_set.h"
#include "ui/widgets/label.h"

namespace {

constexpr int kMostLists = 9;

bool hasSectorRows(const Zone& zone) {
  return zone.nblocktype != 0 || zone.ntype == ZoneKind::leadingSectors || zone.ntype == ZoneKind::fastestSectors;
}

void placeSideBySide(View& left, View& right, const QSizeF& page, double leftShare) {
  // Rounded, so that the gap falls on whole points: 1001 wide with a share of 0.55 gives the left
  // view 551, the gap 1 and the right view 449.
  const double edge = std::round(page.width() * leftShare);
  left.setFrame({0, 0, edge, page.height()});
  right.setFrame({edge + 1, 0, std::max(0.0, page.width() - edge - 1), page.height()});
}

}  // namespace

std::vector<QRectF> listFrames(int count, const QSizeF& page) {
  const int columns = count <= 1 ? 1 : count <= 4 ? 2 : 3, rows = (count + columns - 1) / columns;
  std::vector<QRectF> frames;
  for (int i = 0; i < count; ++i) {
    // The added 1 stands for a gap after the last column, so the columns come out equal: two in a
    // width of 301 get 150 each and start at 0 and 151.
    const double width = (page.width() + 1) / columns, height = (page.height() + 1) / rows;
    frames.emplace_back(i % columns * width, i / columns * height, std::max(0.0, width - 1), std::max(0.0, height - 1));
  }
  return frames;
}

// --- lists side by side ---

std::unique_ptr<View> VyrMGViewController::loadView() {
  auto view = std::make_unique<VyrNSView>();
  view->m_delegate = this;
  return view;
}

void VyrMGViewController::viewDidAppear() {
  if (!m_lists.empty()) return;
  build();
  changeScheme();
  layOut(view()->frame().size());
  // Added after the layout, so that each list requests as many rows as it has room for.
  for (const auto& list : m_lists) view()->addSubview(list->view());
  if (const auto security = std::exchange(m_toSelect, std::nullopt)) InitWithGGInfos(*security);
}

VyrMultiStockViewController& VyrMGViewController::addList(const QString& zoneId) {
  auto list = std::make_unique<VyrMultiStockViewController>(
      zoneId.isEmpty() ? VyrItemInfo{} : VyrItemInfo{.runTag = m_item.runTag, .zones = {zoneId}});
  list->vcdelegate = this;
  list->parentvc = this;
  list->m_bgggnflag = m_bgggnflag;
  list->m_bzhsortflag = m_bzhsortflag;
  list->m_bdwkpflag = m_bdwkpflag;
  // The reference stays valid while m_lists grows, since the vector holds pointers.
  return *m_lists.emplace_back(std::move(list));
}

void VyrMGViewController::build() {
  for (const QString& zoneId : m_item.zones)
    if (std::ssize(m_lists) < kMostLists && GetZone(zoneId)) addList(zoneId);
  if (m_lists.empty()) addList({});  // an empty list, which shows "no data"
  // Counted before the list of members is added: a page has a title for each list or none at all,
  // which layOut() relies on for its index.
  if (m_lists.size() > 1) {
    for (const auto& list : m_lists) {
      NSLabelEx* title = m_titles.emplace_back(new NSLabelEx);
      title->setText(VyrUtil::F(list->zone().name));
      title->SetLeftSpan(8);
      view()->addSubview(title);
    }
  } else if (hasSectorRows(m_lists[0]->zone()) && !m_bgggnflag && !m_bzhsortflag) {
    m_hasMembers = true;
    addList({});
  }
}

void VyrMGViewController::layOut(const QSizeF& size) {
  if (m_hasMembers) return placeSideBySide(*m_lists[0]->view(), *m_lists[1]->view(), size, 0.55);
  const double strip = m_titles.empty() ? 0 : VyrSizeSet::sharedInstance().GetSize("SCLABEL", "Height");
  const std::vector<QRectF> frames = listFrames(int(m_lists.size()), size);
  for (size_t i = 0; i < frames.size(); ++i) {
    if (strip > 0) m_titles[i]->setFrame(QRectF(frames[i].topLeft(), QSizeF(frames[i].width(), strip)));
    // A strip higher than its frame is cut, so a list gets no negative height: with a strip of 24,
    // a frame of 10 leaves 0.
    m_lists[i]->view()->setFrame(frames[i].adjusted(0, std::min(strip, frames[i].height()), 0, 0));
  }
}

void VyrMGViewController::showMembers() {
  const std::optional<StockKey> sector = m_lists[0]->tableView().chosenStock();
  // Messages from either list lead here, so an unchanged sector must not load again. Without a
  // choice m_sector becomes empty while the old members stay.
  if (std::exchange(m_sector, sector) == sector || !sector) return;
  // This zone has no ID and no securities, so VyrMultiStockDataSource takes it as a server's list
  // if the domain isn't 0. A negative domain becomes 0 and gives a list without securities.
  m_lists[1]->SetZone({.ndomainid = std::max(0, CustomSetting::GetCfgDomain(sector->code, sector->setcode)),
                       .nhosttype = m_lists[0]->zone().nhosttype,
                       .nsortcolid = ColumnId::percent,
                       .nsorttype = int(SortType::descending),
                       .coltype = "HQGG"});
}

void VyrMGViewController::OnPushVC(const PageMessage& message) {
  if (m_hasMembers) showMembers();
  ConvergeMsg(this, vcdelegate, message);
}

void VyrMGViewController::InitWithGGInfos(const SecurityInfo& security) {
  // A tab container that knows no security yet gives an empty one, and the list marks the stock page's.
  if (m_lists.empty()) m_toSelect = security.isEmpty() ? std::nullopt : std::optional(security);
  for (const auto& list : m_lists) list->InitWithGGInfos(security);
  // Marking a row sends no message, so OnPushVC() won't load the members for it.
  if (m_hasMembers) showMembers();
}

bool VyrMGViewController::SwithViewWithZoneID(const QString& zoneId) {
  if (m_item.zones.value(0) != zoneId) return false;
  if (!m_lists.empty()) m_lists[0]->SetZone(m_lists[0]->zone());
  return true;
}

void VyrMGViewController::RefreshView() {
  // A list that still waits for its answer is left alone, so that a slow one can arrive before the
  // next refresh.
  for (const auto& list : m_lists)
    if (!list->source().isFetching()) list->RefreshView();
}

void VyrMGViewController::changeScheme() {
  if (!isViewLoaded()) return;
  const VyrColorSet& colors = VyrColorSet::sharedInstance();
  view()->setBackground(colors.GetColor("TOPBAR", "SpanColor"));
  for (NSLabelEx* title : m_titles) {
    title->setTfont(VyrSizeSet::sharedInstance().GetBoldFont("SCLABEL", "Font"));
    title->setTextColor(colors.GetColor("SCGridHead", "TxtColor"));
    title->setBackgroundColor(colors.GetColor("GGBAR", "BackColor"));
  }
  for (const auto& list : m_lists) list->changeScheme();
}

// --- a list and a chart ---

void VyrObserveViewController::build() {
  // Doesn't call the base's build(), so there is one list, even for an unknown zone, without
  // titles or members.
  addList(m_item.zones.value(0));
  m_chart = CreateViewController({.itemID = "FSFX", .type = "FSFX"});
  if (!m_chart) return;
  m_chart->parentvc = this;
  view()->addSubview(m_chart->view());
  m_chart->SWitchGg_F5();  // to the daily bars, since the panel beside the lists begins with the trend
}

void VyrObserveViewController::layOut(const QSizeF& size) {
  if (m_chart)
    placeSideBySide(*lists()[0]->view(), *m_chart->view(), size, 0.45);
  else
    VyrMGViewController::layOut(size);
}

void VyrObserveViewController::OnPushVC(const PageMessage& message) {
  if (m_chart && messageType(message) == MessageType::security) m_chart->InitWithGGInfos(securityOf(message));
  VyrMGViewController::OnPushVC(message);
}

void VyrObserveViewController::changeScheme() {
  VyrMGViewController::changeScheme();
  // On the first appearance this runs after build(), so the chart gets its colours there.
  if (m_chart) m_chart->changeScheme();
}
