// Notices that services of the core send to the screens. They come as answers to calls that nobody made, named
// "Local:...". Those about quotes carry a record whose field "Content" holds a JSON object:
//
//   notice         "OperType"                                                  other members
//   CacheNotify    ViewRefresh, UpdateTime                                     PageID, ViewID, BatchID, UpdateTime
//   HQDataNotify   TickUpdate, ZSTUpdate, CombHQUpdate, HQINFOUpdate, QueueUpdate  Code, SetCode
#pragma once

#include <string_view>

#include "bridge/answer.h"
#include "bridge/dispatch_rules.h"
#include "bridge/notices/notice_targets.h"

namespace notice {
inline constexpr QLatin1String kWatchListSynchronised("MSG_ZXG_SYNC_RESULT");  // with the answer as a dictionary
}

// False when the answer isn't a notice of this session: then it is an ordinary answer.
bool deliverLocalNotice(NoticeTargets& targets, LocalNotices known, std::string_view name, int sessionType,
                        Answer& answer);
