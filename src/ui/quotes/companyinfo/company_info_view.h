// The texts about a company (F10): tabs with the titles of the sections, and below them the text of the chosen one. It
// asks only while it is on screen, and only the answer for the present security and section is shown.
#pragma once

#include <vector>

#include "marketdata/company_texts.h"
#include "ui/shell/page/page.h"
#include "ui/shell/page/panel_life.h"

class CustonTextView;
class SorvelScrollView;

using F10Title_Unit = marketdata::CompanySection;

// Of the tables that the server draws with characters only the horizontal lines stay.
QString withPlainTables(QString text);

class EUF10 : public View {
 public:
  static constexpr int kMostTabs = 16;

  EUF10();

  void getF10Data(const SecurityInfo& security);  // begins with its first section
  void dealSelectedTitleChange(int index);
  void setOnScreen(bool isOnScreen) { m_life.setOnScreen(isOnScreen); }
  void changeScheme();

  int tabCount() const { return std::min(int(titleValue.size()), kMostTabs); }
  QRectF tabFrame(int index) const;
  int selectIndex() const { return m_selected; }
  QString textValue() const;  // what the text area shows

  void setFrame(const QRectF& frame) override;

 protected:
  void draw(Canvas& canvas) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;

 private:
  // A long section comes in several answers.
  struct Reading {
    QString text{};
    int bytes = 0;
    bool isComplete = false;
  };

  void askWhatIsMissing();  // also what came only in part
  void askForText();
  void OnGetF10CFG(const Answer& answer);
  void OnGetF10Txt(const Answer& answer);
  void showText(const QString& text);
  void showFailure(const Answer& answer);
  void layoutTitle();
  int tabAt(const QPointF& point) const;  // or -1

  PanelLife m_life{Callback<>(this, &EUF10::askWhatIsMissing), [] { return 0.0; }};
  std::vector<F10Title_Unit> titleValue;
  bool m_areTitlesCut = false;
  int m_selected = 0;
  Reading m_reading;
  CustonTextView* textView;
  SorvelScrollView* scrollView;
};

class VyrF10ViewController : public Page {
 public:
  using Page::Page;

  void InitWithGGInfos(const SecurityInfo& security) override;  // an empty one changes nothing
  void changeScheme() override;
  EUF10& f10() { return static_cast<EUF10&>(*view()); }

 protected:
  std::unique_ptr<View> loadView() override { return std::make_unique<EUF10>(); }
  void viewDidAppear() override { f10().setOnScreen(true); }
  void viewDidDisappear() override { f10().setOnScreen(false); }
};
