// Requests to the quote server for callers without records of their own, such as web pages and plug-ins: the question
// is a dictionary, and `Answer::keyData` holds lists and dictionaries in place of the bytes. A missing key counts as 0.
//
//   bridge.GetCombHQ({{"Secu", securities}, {"WantCol", QStringList{"NOW"}}}, 0, 0, SessionType::quotes, reply);
//
// They are sent and answered like all requests (requests.h). One that can't travel as it is, with too many securities
// or a character that GBK lacks, is not sent. An answer that ends early keeps its whole entries.
#pragma once

#include <QByteArray>
#include <QVariantMap>
#include <optional>

#include "bridge/answer.h"
#include "platform/base/callback.h"

class Requests;

class QuoteCalls {
 public:
  explicit QuoteCalls(Requests& requests) : m_requests(requests) {}

  // --- many securities (quotes/quote_table.cpp) ---
  // "WantCol" and "WantCol2" list the names of marketdata/quote_fields.h. The answer is a table: a row of titles,
  // "ZQSETCODE", "ZQCODE", "ZQNAME" and the fields, then a row for each security.

  // "Secu": 1 to 80 of {"ZQCODE", "ZQSETCODE"}.
  bool GetCombHQ(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                 const SessionCallParam& callback);
  static std::optional<QByteArray> GetCombHQData(const QVariantMap& param);
  // "SetDomain", "SubCode", "ColType", "SortType", "Startxh", "WantNum", "HASBJS".
  bool GetMultiHQ(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                  const SessionCallParam& callback);
  static std::optional<QByteArray> GetMultiHQData(const QVariantMap& param);
  // For an answer to such a record that was got in another way.
  static void OnCombHQRecive(const Answer& answer, const SessionCallParam& callback);

  // --- one security (quotes/security_quote.cpp, quotes/tick_list.cpp); "ZQCODE" and "ZQSETCODE" name it ---

  // "HasHQinfo", "HasExtinfo", "HasStatinfo", "HasCwinfo", "Bspnum", "StatParam"
  //   -> "Setcode", "Code", "Name", "XSFlag", "HQInfo", "ExtInfo", "StatInfo", "CwInfo", "BspInfo"
  bool GetHQInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                 const SessionCallParam& callback);
  // "Startxh", "WantNum", "Attachinfo" -> "setcode", "code", "ldate", "num", "attachinfo", "startxh", "totalnum",
  // "array"
  bool GetTickInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                   const SessionCallParam& callback);

  // --- new issues, and the search (quotes/tick_list.cpp, quotes/symbol_search.cpp) ---

  // -> "lCurDate", "XGSG_Cfg"
  bool GetXGSG2(quint64 target, quint64 useBridge, int sessionType, const SessionCallParam& callback);
  // "GetGG" -> "SGSL", "XGSL", "ZQSL"
  bool GetXGNum(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                const SessionCallParam& callback);
  // "Code", "Offset", "WantCount", "Restrict", "FindByClass", "FindSHSZ", "FindHK", "FindQH", "FindUS" or "FindMG",
  // "FindALLOTHER", "CReserved", "UseSetCode", "SetCode", "GGFirst" -> a list of {"ZQCODE", "ZQNAME", "ZQSETCODE",
  // "TARGET"}
  bool GetSymbol(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                 const SessionCallParam& callback);
  static std::optional<QByteArray> GetSymbolData(const QVariantMap& param);

  // --- depth, minutes and bars of "ZQCODE" and "ZQSETCODE" (quotes/order_queues.cpp, quotes/bars_and_minutes.cpp) ---

  // "NUM" -> "Setcode", "Code", "MaxSeq1", "MaxSeq2", "Buy" and "Sell" of {"Price", "Volume", "HasBig", "TkNum"}
  bool GetTMGPX(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                const SessionCallParam& callback);
  // "ISBUY", "PRICE" -> "Setcode", "Code", "nTkBlockNo", "SIM_TMGTK" of {"Tk_Volume"}
  bool GetTMGTK(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                const SessionCallParam& callback);
  // "DATE", "ATTACHINFO", "GZHGTIME" -> "setcode", "code", "ldate", "fClose", "num", "list" of {"M", "N", "A", "NV"}
  bool GetZSTInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                  const SessionCallParam& callback);
  // "LINETYPE", "MULNUM", "STARTXH", "WANTNUM", "TQFLAG", "ATTACHINFO", "FLOATVOLUME", "VOLTQ", "HASLTGB" -> "setcode",
  // "code", "linetype", "num", "startxh", "list" of bars
  bool GetFXTInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                  const SessionCallParam& callback);

  // --- alerts and small lists; quotes/alerts_and_lists.cpp has their keys ---

  // Unusual movements of "Secu" or of the whole market, with label, value and colour; "ZSFLAG" for the compact form.
  bool GetDeepWarn(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                   const SessionCallParam& callback);
  // Signals of the sectors, with their leaders.
  bool GetMarketChange(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                       const SessionCallParam& callback);
  // Securities whose charts are like the values "DATAS".
  bool GetKeyLine(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                  const SessionCallParam& callback);
  // The tip of a security.
  bool GetTipInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                  const SessionCallParam& callback);
  // Its brokers' seats.
  bool GetSeatInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                   const SessionCallParam& callback);
  // The text of a block.
  bool GetXmlBlockInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                       const SessionCallParam& callback);
  // Securities that meet the conditions "items".
  bool GetQQSearchInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                       const SessionCallParam& callback);
  // Trading days that lie "day" after "basedate".
  bool GetCalcDate(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                   const SessionCallParam& callback);
  // The hot securities.
  bool GetHotInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                  const SessionCallParam& callback);
  // The securities that have options.
  bool GetOptionInfo(const QVariantMap& param, quint64 target, quint64 useBridge, int sessionType,
                     const SessionCallParam& callback);

 private:
  struct Route {
    quint64 target, useBridge;
    int sessionType;
    const SessionCallParam& callback;
  };
  // Sends a record. The caller gets what `convert`, which names the answer's record, makes of it.
  template <class Request, class Convert>
  bool ask(const Request& request, Convert convert, const Route& route);
  bool sendRecord(int function, const std::optional<QByteArray>& record, quint64 target, quint64 useBridge,
                  int sessionType, const SessionCallParam& callback);

  Requests& m_requests;
};
