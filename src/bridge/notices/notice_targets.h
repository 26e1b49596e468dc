// The receivers of the core's unsolicited messages: pushes of the servers, progress of upgrades and synchronisations,
// changes of the quotes that a page shows. One receiver for each kind, held weakly; all are called on the main thread.
//
//   class QuotePage : public ViewController, public HQCacheNotifyProtocol { void OnTickUpdate(...) override; ... };
//   bridge.RegHQCacheNotify({{.notify = this}, pageId});
#pragma once

#include <QString>
#include <QVariantMap>
#include <array>
#include <optional>

#include "bridge/answer.h"
#include "platform/base/callback.h"
#include "platform/weak.h"

// The page, the view and the batch to which a quote request belongs.
struct HQCacheReqParam {
  quint64 pageID = 0;
  quint64 viewID = 0;
  quint64 batchID = 0;
};

// --- receiver interfaces; override only the operations that you need ---

struct PushNotifyProtocol {
  virtual void OnPushNotify(const Push&, const QVariant& /*param*/) {}

 protected:
  ~PushNotifyProtocol() = default;
};

// An answer's `values` have the session under "KEY_SESSIONID".
struct UpdateNotifyProtocol {
  virtual void OnStart(const Answer&, const QVariant& /*param*/) {}
  virtual void OnProcess(const Answer&, const QVariant& /*param*/) {}
  virtual void OnUpdateDone(const Answer&, const QVariant& /*param*/) {}

 protected:
  ~UpdateNotifyProtocol() = default;
};

struct SelfStockNotifyProtocol {
  virtual void OnSelfStockDone(const Answer&, const QVariant& /*param*/) {}

 protected:
  ~SelfStockNotifyProtocol() = default;
};

struct HQCacheNotifyProtocol {
  virtual void OnHQViewRefresh(const HQCacheReqParam&, const QVariant& /*param*/) {}
  virtual void OnHQUpdateTime(const QVariant& /*time*/, int /*pageId*/, const QVariant& /*param*/) {}
  virtual void OnTickUpdate(const QString& /*code*/, int /*setcode*/, const QVariant& /*param*/) {}
  virtual void OnZSTUpdate(const QString& /*code*/, int /*setcode*/, const QVariant& /*param*/) {}
  virtual void OnCombHQUpdate(const QString& /*code*/, int /*setcode*/, const QVariant& /*param*/) {}
  virtual void OnHQInfoUpdate(const QString& /*code*/, int /*setcode*/, const QVariant& /*param*/) {}
  virtual void OnQueueUpdate(const QString& /*code*/, int /*setcode*/, const QVariant& /*param*/) {}

 protected:
  ~HQCacheNotifyProtocol() = default;
};

struct SessionMsgNotifyProtocol {
  virtual void OnSessionMsgLevel2ConnectOK(const QVariant& /*param*/) {}

 protected:
  ~SessionMsgNotifyProtocol() = default;
};

struct IOCtrlNotifyProtocol {
  virtual void OnIOCtrlNotify(int /*kind*/, const QString& /*text*/) {}  // 100: the self-selected lists changed
  virtual void OnShowToast(const QString& /*text*/) {}

 protected:
  ~IOCtrlNotifyProtocol() = default;
};

// --- registrations: a receiver, and the values that are passed back to it ---

template <class Protocol>
struct NotifyParam {
  Weak<Protocol> notify{};
  QVariant Param{};
};
using PushNotifyParam = NotifyParam<PushNotifyProtocol>;
using UpdateNotifyParam = NotifyParam<UpdateNotifyProtocol>;
using SelfStockNotifyParam = NotifyParam<SelfStockNotifyProtocol>;
using SessionMsgNotifyParam = NotifyParam<SessionMsgNotifyProtocol>;
struct HQCacheNotifyParam : NotifyParam<HQCacheNotifyProtocol> {
  quint64 pageID = 0;  // the page whose refreshes are wanted
};

// A feed of Shenzhen's quotes from a cloud. What it doesn't do itself it leaves to the bridge by answering nothing.
struct VyrSZCloudeSDKProtocol {
  virtual void DelegateCall(const QVariantMap& /*request*/) {}
  virtual std::optional<bool> DelegateHQStream(const QString& /*name*/, const QByteArray& /*data*/, int /*sessionType*/,
                                               const SessionCallParam&) {
    return std::nullopt;
  }
  virtual bool DelegateHQPBJson(const QString& /*name*/, const QString& /*json*/, int /*sessionType*/,
                                const SessionCallParam&) {
    return false;
  }
  virtual bool DelegateHQStreamSubscribeStock(const QString& /*code*/, qint64 /*setcode*/, quint64 /*target*/,
                                              int /*sessionType*/, const SessionCallParam&) {
    return false;
  }
  virtual bool DelegateHQStreamUnSubscribeStock(const QString& /*code*/, qint64 /*setcode*/, quint64 /*target*/,
                                                int /*sessionType*/, const SessionCallParam&) {
    return false;
  }
  virtual void DelegateHQStreamSetNotify(const PushNotifyParam&) {}

 protected:
  ~VyrSZCloudeSDKProtocol() = default;
};

// Whose pushes they are.
enum class PushSource { none, quotes, quoteStream, tql, futures, service, secondService };

struct NoticeTargets {
  std::array<PushNotifyParam, 7> pushes{};  // by PushSource
  UpdateNotifyParam update{};
  SelfStockNotifyParam selfStock{};
  HQCacheNotifyParam quotes{};
  SessionMsgNotifyParam sessionMessages{};
  Weak<IOCtrlNotifyProtocol> core{};
  Weak<VyrSZCloudeSDKProtocol> cloudFeed{};
};
