// The list of the indicator picker: sections with a title row each, and up to three formulas in every other row.
//
//   常用指标    点击副图循环切换
//   [x]  MACD 平滑异同平均 [=] |     KDJ 随机指标 [=] |
#pragma once

#include <QRectF>
#include <QStringList>
#include <optional>
#include <vector>

#include "platform/view.h"
#include "ui/charts/indicators/pane_formula.h"

class CMainCalcInterface;

enum class PickerTab { choose, edit, usual };

struct PickerFormula {
  int number = -1;
  QString name{};
  QString text{};  // name and caption
};

struct PickerRow {
  QString title{}, note{};
  std::vector<PickerFormula> formulas{};  // none in a title row
  bool isUsual = false;
};

// The usual formulas, the user's own, then the groups; `edit` has the user's own only. Names in `usual` that no formula
// has are left out, and so are the formulas that don't suit the pane and the sections that stay empty.
std::vector<PickerRow> pickerRowsOf(CMainCalcInterface& engine, PickerTab tab, PaneKind pane, const QStringList& usual);

enum class PickerCommand { choose, parameters, modify, remove, addToUsual, takeOffUsual };

// Paints the rows and tells of clicks; it is as high as they are.
class PickerList : public View {
 public:
  PickerList();

  // `current` is the name of the formula that is marked. Without `canModify` the edit tab offers deleting only.
  void setRows(std::vector<PickerRow> rows, PickerTab tab, const QString& current, bool canModify);
  const std::vector<PickerRow>& rows() const { return m_rows; }
  // Empty when the formula isn't listed.
  QRectF placeOf(const QString& name) const;

  Callback<PickerCommand, int> onCommand;  // with the formula's number

 protected:
  void draw(Canvas& canvas) override;
  void mousePressEvent(QMouseEvent* event) override;
  void mouseDoubleClickEvent(QMouseEvent*) override { m_pressed.reset(); }
  void mouseMoveEvent(QMouseEvent* event) override { hover(hitAt(locationOf(event))); }
  void mouseReleaseEvent(QMouseEvent* event) override;
  void leaveEvent(QEvent*) override { hover({}); }

 private:
  struct Hit {
    std::size_t row, slot;
    PickerCommand command;
    bool operator==(const Hit&) const = default;
  };

  QRectF rowRect(std::size_t row) const { return {0, m_tops[row], bounds().width(), m_tops[row + 1] - m_tops[row]}; }
  QRectF slotRect(std::size_t row, std::size_t slot) const;
  std::size_t rowAt(double y) const;
  std::optional<Hit> hitAt(const QPointF& point) const;
  void hover(const std::optional<Hit>& hit);
  void drawTitle(Canvas& canvas, std::size_t row) const;
  void drawFormula(Canvas& canvas, std::size_t row, std::size_t slot) const;

  std::vector<PickerRow> m_rows;
  std::vector<double> m_tops{0};  // the top of each row, then the bottom of the last
  PickerTab m_tab = PickerTab::choose;
  QString m_current;
  bool m_canModify = false;
  std::optional<Hit> m_hovered, m_pressed;
};
