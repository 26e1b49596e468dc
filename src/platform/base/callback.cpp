/*
 * Ends a callback's state on the main thread: another thread queues the last reference there;
 * without an application it ends at once.
 */
#include "platform/base/callback.h"

#include <QCoreApplication>
#include <QThread>

void DropOnMainThread::operator()(const CallbackState* state) const {
  std::shared_ptr<const CallbackState> last(state);
  QCoreApplication* application = QCoreApplication::instance();
  if (application && application->thread() != QThread::currentThread())
    QMetaObject::invokeMethod(
        application, [last = std::move(last)] {}, Qt::QueuedConnection);
}
