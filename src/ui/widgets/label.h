// The label of all screens: a text that fits its place, a background, up to three images, and clicks.
//
//   auto* price = new NSLabelEx({0, 0, 80, 20});
//   price->setTfont(systemFont(14));
//   price->setTalignment(LabelAlign::right);
//   price->setText("12.34");
//
// A text that is too wide gets a smaller font, down to 8 points, and then an ellipsis. Many of these operations are
// called by plug-ins and editions only.
#pragma once

#include <QColor>
#include <QFont>
#include <QString>
#include <array>

#include "ui/widgets/clickable.h"

enum class LabelAlign { left, right, center, middle };                   // `middle` doesn't count the images
enum class LabelBreak { wordWrap, charWrap, clip, head, tail, center };  // where a text is shortened

// How a label looks, as plain members. A change shows with the next operation of the label, or with `myDisplay`.
struct LabelLook {
  QString textholder{};               // shown in grey while there is no text
  QColor textColor1 = Qt::black;      // red when there is none
  QColor textColor2{}, textColor3{};  // of the two parts of a name; `textColor1` when there is none
  QColor backgroundColor1 = Qt::transparent;
  LabelBreak tlineBreakMode = LabelBreak::tail;
  double m_fleftspan = 1;        // before the text
  double m_frightspan = 0;       // after a text that is aligned to the right
  bool bbiglabel = false;        // several lines
  bool btopflag = false;         // 5 points below the top instead of in the middle
  bool blistflag = false;        // a cell of a list: a text aligned to the right may use the whole width
  bool m_bsamefontflag = false;  // never a smaller font
  int m_bgpnamemode = 0;         // two parts at both ends: 1 splits at the first blank, 2 at the first "|"

  bool m_broundflag = false;  // the background is a rounded rectangle
  double m_fradius = 0;
  double m_flrinneroffset = 0, m_fudinneroffset = 0;  // how far it lies inside the label, when it has a border
  bool m_bborderlflag = false;
  QColor borderColor = Qt::transparent;
  double m_fborderwidth = 0.5;

  bool m_btext_roundrectflag = false;  // a small plate behind the text
  double m_fwidth_rt = 0, m_fheight_rt = 0, m_fradius_ft = 0;
  QColor m_backcolor_rt{};

  double m_fspan_imageedge = 2, m_fspan_imageedge2 = 2;  // beside the left and the right image
  bool m_bcenterignorimageflag = true;                   // centred texts use the whole label

  bool m_baddsubmode = false;  // minus at the left, plus at the right, the value between them
  double m_faddsubwidth = 27;
  QColor addsubbackColor = Qt::transparent;

  bool operator==(const LabelLook&) const = default;
};

class NSLabelEx : public ClickableView, public LabelLook {
 public:
  explicit NSLabelEx(const QRectF& frame = {});

  const QString& text() const { return m_text; }
  void setText(const QString& text);
  const QFont& tfont() const { return m_font; }
  void setTfont(const QFont& font);
  void setTextColor(const QColor& color);
  QColor getTextColor() const { return textColor1; }
  void setBackgroundColor(const QColor& color);
  QColor getBackgroundColor() const { return backgroundColor1; }
  LabelAlign talignment() const { return m_alignment; }
  void setTalignment(LabelAlign alignment);
  void setTextAlignment(LabelAlign alignment) { setTalignment(alignment); }
  void myDisplay() { redraw(); }

  void SetLeftSpan(double span);
  void SetRightSpan(double span);
  void SetRoundInfo(double radius, bool flag);
  void SetRoundInfo2(double radius, bool flag, double lrinner, double udinner);
  void SetBorderColor1(const QColor& color, double width);
  void SetRoundRectInfo(const QColor& color, double width, double height, double radius, bool flag);  // the plate
  // `width` is kept for each image. The zones are painted `m_faddsubwidth` wide.
  void SetAddSubMode(bool mode, double width, const QColor& color);

  // Images of "VyrController_Resource" by name. An empty name, or one that has no image, clears the place.
  void SetLeftImage(const QString& name);
  void SetLeftImage2(const QString& name, double span);       // with `m_fleftspan`
  void SetLeftImage3(const QString& name, double imagespan);  // with `m_fspan_imageedge`
  void SetRightImage(const QString& name);
  void SetRightImage3(const QString& name, double imagespan);
  void SetCenterImage(const QString& name);
  QString m_leftimagename() const { return m_images[left].name; }
  QString m_rightimagename() const { return m_images[right].name; }
  // The width that an image takes from the text, and that of both.
  double GetLeftLimit() const { return m_images[left].limit; }
  double GetRightLimit() const { return m_images[right].limit; }
  double GetExtraWidth() const;
  void processimage(bool show);

  void setFrame(const QRectF& frame) override;

  // --- clicks ---

  // Images may have actions of their own, with the image as sender. Set them after the image.
  void setAction_Left(Action action) { setImageAction(left, std::move(action)); }
  void setAction_Right(Action action) { setImageAction(right, std::move(action)); }
  void setAction_Center(Action action) { setImageAction(center, std::move(action)); }
  // Then a click on the label counts only on such an image and 5 points around it.
  bool m_bleft_userInteractionEnabled = false, m_bright_userInteractionEnabled = false,
       m_bcenter_userInteractionEnabled = false;
  bool m_benableflag = true;
  bool m_bmodalflag = false;  // the next click closes the active modal window, then performs the action
  void OnAction() override;

  QString textgs;  // for the owner; never shown

 protected:
  void prepare() override;
  void draw(Canvas& canvas) override;
  void mouseReleaseEvent(QMouseEvent* event) override;
  void changeEvent(QEvent* event) override;

  // Redraws when the look has changed since the label was last painted.
  void changed();
  QRectF textArea() const;
  Qt::Alignment levelAlignment() const;
  double m_rightImageGap = -1;  // between the right image and the text; below 0 it is `m_fleftspan`
  bool m_paintsText = true;

 private:
  enum Place { left, right, center };
  struct Image {
    VyrNSImageView* view = nullptr;
    QString name{};
    bool shown = false;
    double limit = 0;
  };
  struct Line {
    QString text{};
    QRectF frame{};
    QColor color{};
    int flags = 0;
  };

  void setImage(Place place, const QString& name);
  void setImageAction(Place place, Action action);
  void placeImage(Place place);
  void changeScheme();
  void fitFont(double room);
  void layOutText();
  void layOutName(const QRectF& area, double y, double width, double height);
  void drawBackground(Canvas& canvas) const;

  QString m_text;
  QFont m_font;
  LabelAlign m_alignment = LabelAlign::left;
  std::array<Image, 3> m_images;

  // What `prepare` found out for `draw`.
  LabelLook m_shown;
  QFont m_fitted;
  std::array<Line, 2> m_lines;
  QRectF m_plate;
};
