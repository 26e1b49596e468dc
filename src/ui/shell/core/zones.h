// Zones: the lists of the quote pages, as a zone file describes them. The comments name the attributes.
//
//   <ProfileOfSystem>
//     <Zone ID="hs_gg_zfb" name="全部A股" Domain="6" SortColID="14" SortType="1" ColType="HQGG">
//       <StkInfo><Node Code="999999" SetCode="1" Name="上证指数"/></StkInfo>    securities of its own
//       <ShowCont><Node ColID="6" Name="现价" Width="80"/></ShowCont>           columns of its own
//     </Zone>
//   </ProfileOfSystem>
#pragma once

#include <QHash>
#include <QList>
#include <QString>

class XmlNode;

struct StkInfo {
  int nsetcode = 0;
  int ntarget = 0;
  QString code{}, name{};
};

struct ShowCont {
  int nwidth = 0;
  int ncolid = 0;
  QString name{};
};

enum class ZoneKind {
  list = 0,
  trends = 1,             // type "zst"
  leadingSectors = 2,     // "lzbk"
  connectQuota = 3,       // "hgted"
  mainlandNewIssues = 4,  // "xgrl"
  hongKongNewIssues = 5,  // "xgrl"
  options = 7,            // "ggqq"
  risersAndFallers = 8,   // "zszdjs"
  fastestSectors = 9,     // "bkzhangsu"
};

struct Zone {
  QString zoneID{};  // ID
  QString name{};    // name
  QString type{};    // type
  ZoneKind ntype = ZoneKind::list;
  int ndomainid = 0;   // Domain: the server's number of the list
  QString subcode{};   // SubCode: a sector within it
  int nhosttype = 0;   // HostType: the target of its requests
  int nsortcolid = 0;  // SortColID
  int nsorttype = 0;   // SortType: 0 unsorted, 1 falling, 2 rising
  QString coltype{};   // ColType: the name of its column set
  int nblocktype = 0;  // blocktype: not 0 when its rows are sectors
  QList<StkInfo> StkInfoList{};
  QList<ShowCont> ShowContList{};

  // How an overview shows it.
  QString showtype{};       // showtype
  QString MoreUIID{};       // the page with more of it
  int nshownum = 0;         // rows
  int noToolBar = 0;        // NoToolBar
  int nheadershowflag = 1;  // 0 without a tool bar
  int noMoreBtn = 0;        // NoMoreBtn
  int CloseFlag = 0;
  int VertFlag = 0;
  int style = 0, busedivideline = 0;  // OtherParam="style:1,UseDividerLine:1"
};

Zone zoneOf(const XmlNode& element);
// The zones of a file in config/, by ID. None, and a line in the log, when it is missing or damaged.
QHash<QString, Zone> readZones(const QString& fileName);
