// `EVyrZbEditViewController`, the form "参数设置": name and usage of one formula, and its parameters with their ranges.
// Saved values hold for all charts. Both saving and cancelling close the window that it lies in.
#pragma once

#include <vector>

#include "platform/view.h"
#include "settings/default_indicators.h"

class CustonTextField;
class QVBoxLayout;
class SorvelScrollView;

// The whole number that the text begins with, or 0; moved to the nearest one within the range.
float parameterFromText(const QString& text, float least, float most);

class EVyrZbEditViewController : public View {
 public:
  explicit EVyrZbEditViewController(const tag_INDEXINFO& formula);
  ~EVyrZbEditViewController() override;

  const std::vector<CustonTextField*>& fields() const { return m_fields; }

  void OnSaveParam();    // a value out of range as the nearest bound; stays open when writing fails
  void ReturnDefault();  // in the fields only
  void OnCancelGsParam() { window()->close(); }

  void setFrame(const QRectF& frame) override;

 protected:
  void keyPressEvent(QKeyEvent* event) override;

 private:
  void addSection(const QString& title);
  void addFacts(const tag_INDEXINFO& formula);
  void addParameterTable(const tag_INDEXINFO& formula);
  void addCompactParameters(const tag_INDEXINFO& formula);
  void addUsage(const QString& text);
  CustonTextField* newField();
  float valueOf(std::size_t parameter) const;

  Zbxxmx m_zbmx;  // with the values that it opened with
  SorvelScrollView* const m_scroll;
  QWidget* const m_content;
  QVBoxLayout* const m_rows;
  std::vector<CustonTextField*> m_fields;
  bool m_hasUnwrittenValues = false;
};
