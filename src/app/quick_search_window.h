// The window "键盘精灵": the quick search at the lower right of the main window.
#pragma once

#include <QObject>
#include <QPointer>
#include <memory>

#include "platform/weak.h"

class CalmothEx;
class VyrZXGAddView;

class QuickSearchWindow : public QObject, public Receiver {
 public:
  // It also opens on `notice::kQuickSearch`. Window and panel are made on first use.
  explicit QuickSearchWindow(QWidget* mainWindow);
  ~QuickSearchWindow() override;

  // Shows it with these characters, to fill a list when it `adds`, else to open a security. Its marks add to `group`,
  // or while that is empty to the group that they had.
  void PopKeyGuy(bool adds, const QString& group, const QString& characters);
  void SetKeyGuyGroup(const QString& group);
  void ChangeKeyGuyScheme();
  void CloseKeyGuy();

  VyrZXGAddView* panel() const { return m_keyguy; }  // null before its first use

 private:
  void makeWindow();
  void place();

  const QPointer<QWidget> m_mainWindow;
  QPointer<QWidget> m_windowBefore;  // which had the keys when it opened
  std::unique_ptr<CalmothEx> m_window;
  VyrZXGAddView* m_keyguy = nullptr;
  QString m_group;
};
