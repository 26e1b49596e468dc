#include "ui/charts/indicators/pane_legend.h"

#include <QStringList>

#include "securities/index_codes.h"
#include "settings/screen_texts.h"
#include "settings/user_settings.h"
#include "ui/charts/indicators/pane_formula.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/theme/skin_images.h"
#include "ui/theme/ui_colours.h"
#include "ui/widgets/number_texts.h"

namespace {

constexpr int kMostLegendValues = 16, kLongestLineName = 7, kLegendFontSize = 12;
constexpr QStringView kAverageLine = u"均价";  // of the formula of the trend's prices
constexpr int kLastShortTitle = 2;             // the last pane whose title the compact legends shorten
constexpr double kLegendGap = 5, kNarrowestTitle = 48, kCompactTitleWidth = 80, kArrowOnlyWidth = 13;

QString parameterText(float value) { return QString::number(value, 'g', 7); }

// Volumes and money of the user's own formulas can be read only in 万 and 亿.
QString valueText(float value, const PaneLook& look) {
  if (std::abs(value) < 1e6f) return computedText(value, look.valueDecimals());
  return (value < 0 ? QString("-") : QString()) + FormatWanYi(std::abs(value));
}

// Builds one legend.
class LegendWriter {
 public:
  LegendWriter(ChartKind chart, int pane, const IndicatorOutput& output, const LegendPlace& place, const PaneLook& look)
      : m_isTrend(chart == ChartKind::trend),
        m_pane(pane),
        m_output(output),
        m_place(place),
        m_look(look),
        m_settings(look.settings),
        m_isCompact(look.settings.bvobeflag) {}

  ChartLabels write(int bar) {
    const bool isCompactPricePane = m_isCompact && m_pane == kPricePane;
    if (m_isTrend && isCompactPricePane) return {};
    if (!isCompactPricePane) addTitle();
    if (m_output.lines.empty())
      add(VyrUtil::F("公式有错误，请在指标编辑中编译"), m_look.titleColours.GGHQ4_LabTxtColor);
    const int shown = bar < 0 || bar >= m_output.bars ? m_output.bars - 1 : bar;
    if (shown < 0) return std::move(m_labels);
    if (m_place.isPlain)
      addPlainValues(shown);
    else if (m_isTrend || m_place.isLandscape || !m_settings.m_bzblaytx)
      addValues(shown);
    return std::move(m_labels);
  }

 private:
  // "MA5 : 12.34" for each line, in place of a title.
  bool namesAveragesByLength() const { return !m_isTrend && m_output.isAverages() && m_settings.m_nmamode == 1; }
  bool isMinuteVolume() const { return m_isTrend && m_pane == kFirstLowerPane && m_output.isVolume(); }
  // An edition whose trend chart always shows average price and volume.
  bool hasFixedTitle() const { return m_isTrend && m_settings.m_bxcssxsflag && m_pane <= kFirstLowerPane; }

  // Of an index the servers send the same index without weights.
  QString averageName() const {
    return VyrUtil::F(m_look.facts.quote().zsflag ? QString("不加权") : kAverageLine.toString());
  }

  // --- title ---

  QString titleText() const {
    if (hasFixedTitle() && m_pane == kPricePane) return averageName();
    if (isMinuteVolume() && m_isCompact) return VyrUtil::F("成交量");
    if (isMinuteVolume() && securities::isIndex(m_look.facts.security().kind)) return VyrUtil::F("分时成交额");
    if (isMinuteVolume()) return hasFixedTitle() ? VyrUtil::F("现量") : VyrUtil::F("分时成交量");
    if (namesAveragesByLength()) return {};
    std::span parameters(m_output.parameters);
    while (m_output.isAverages() && parameters.size() > 1 && parameters.back() <= 0)
      parameters = parameters.first(parameters.size() - 1);
    if (parameters.empty() || (m_isCompact && m_pane <= kLastShortTitle)) return m_output.name;
    QStringList texts;
    for (const float value : parameters) texts << parameterText(value);
    return m_output.name + '(' + texts.join(',') + ')';
  }

  void addTitle() {
    ChartLabel title{.text = titleText(), .colour = m_look.titleColours.GGHQ4_LabTxtColor, .fontSize = kLegendFontSize};
    const double width = std::max(kNarrowestTitle, labelWidth(title.text, title.fontSize) + 2);
    title.frame = {m_x, m_place.row.top(), namesAveragesByLength() ? 0 : width, m_place.row.height()};
    if (hasFixedTitle())
      title.colour = m_look.titleColours.GGKPanKou_VolumeColor;
    else if (m_place.onTitle)
      makeButtonOf(title);
    if (title.frame.width() == 0 || title.frame.right() > m_place.row.right()) return;
    m_x = title.frame.right() + kLegendGap;
    m_labels.push_back(std::move(title));
  }

  void makeButtonOf(ChartLabel& title) const {
    title.action = m_place.onTitle;
    if (m_settings.m_bzstFxtBtn_DropView) {
      const char* arrow = VyrUtil::GetSkinScheme() == 0 ? "tripdown_p" : "tripdown";
      title.leftImage = VyrUtil::GetVyrSkinImg2("VyrController_Resource", arrow);
      const double arrowWidth = title.leftImage.deviceIndependentSize().width();
      title.frame.setWidth(title.frame.width() + arrowWidth + 2);
      if (arrowWidth > 0)
        title.clickArea = {title.frame.left() - 5, title.frame.top(), arrowWidth + 10, title.frame.height()};
    } else if (m_isCompact || m_settings.m_bZstFxtBtn_Frame) {
      title.alignment = Qt::AlignHCenter;
      title.border = m_look.titleColours.GGHQ4_BtnFrameColor2;
      if (m_isCompact) title.frame.setWidth(std::max(title.frame.width(), kCompactTitleWidth));
      if (m_isCompact && m_pane <= kLastShortTitle)
        title.rightImage = VyrUtil::GetVyrSkinImg2("VyrCore", "lay_triangle");
    } else {
      title.background = m_look.titleColours.GGHQ4_LabBackColor;
      if (m_isTrend && (m_pane == kPricePane || m_pane > kLastShortTitle)) title.alignment = Qt::AlignHCenter;
    }
    title.frame.setWidth(std::max(title.frame.width(), kArrowOnlyWidth));
  }

  // --- values ---

  void addValues(int bar) {
    int taken = 0;
    for (int number = 0; number < std::ssize(m_output.lines) && taken < kMostLegendValues; ++number) {
      const IndicatorLine& line = m_output.lines[std::size_t(number)];
      if (line.drawing != Drawing::value || line.name.isEmpty() || line.name.size() > kLongestLineName) continue;
      const bool isFirst = ++taken == 1;
      if (line.name.startsWith(u"NOTEXT")) continue;
      if (hasFixedTitle() && m_pane == kPricePane && line.name != kAverageLine) continue;
      const float value = zb_Unit(line, bar).GetValue();
      const QColor colour = GetLineColor(m_output, number, m_look.colours);
      if (isMinuteVolume()) return addMinuteVolume(value, colour);
      add(m_isTrend ? trendText(line, value) : klineText(number, value, isFirst), colour);
    }
  }

  void addPlainValues(int bar) {
    for (int number = 0; number < std::min(int(m_output.lines.size()), kMostLegendValues); ++number) {
      const float value = zb_Unit(m_output.lines[std::size_t(number)], bar).GetValue();
      if (!formula::isValid(value)) continue;
      if (!add(klineText(number, value, number == 0), GetLineColor(m_output, number, m_look.colours))) return;
    }
  }

  // False when the text is empty or has no room.
  bool add(const QString& text, const QColor& colour, int fontSize = kLegendFontSize) {
    const double slack = !m_isTrend && m_pane == kPricePane ? 5 : 0;
    const QRectF frame(m_x, m_place.row.top(), labelWidth(text, fontSize) + slack, m_place.row.height());
    if (text.isEmpty() || frame.right() > m_place.row.right()) return false;
    m_labels.push_back({.text = text, .frame = frame, .colour = colour, .fontSize = fontSize});
    m_x = frame.right() + kLegendGap;
    return true;
  }

  int decimalsOfAverages() const {
    if (IsJjzqflag(m_look.facts.security().kind) && !m_settings.m_bjjzq_maxsflag_3) return 2;
    return std::clamp(m_look.decimals(), 2, 4);
  }

  QString klineText(int number, float value, bool isFirst) const {
    if (m_output.isAverages()) return averageText(number, value, isFirst);
    const QString name = m_output.isVolume() ? QString() : m_output.lines[std::size_t(number)].name;
    if (!formula::isValid(value)) return m_pane == kPricePane ? QString() : name + " -";
    return name + ' ' + (m_output.isVolume() ? volumeText(value) : valueText(value, m_look));
  }

  // The n-th line of MA is the average over its n-th parameter.
  QString averageText(int number, float value, bool isFirst) const {
    const float bars = number < std::ssize(m_output.parameters) ? m_output.parameters[std::size_t(number)] : 0;
    const QString name = "MA" + parameterText(bars) + " : ";
    if (!formula::isValid(value)) return namesAveragesByLength() && bars != 0 ? name + '-' : QString();
    const QString price = priceText(value, decimalsOfAverages());
    if (m_isCompact && !isFirst) return parameterText(bars) + ':' + price;
    return m_isCompact || namesAveragesByLength() ? name + price : ' ' + price;
  }

  QString trendText(const IndicatorLine& line, float value) const {
    if (!formula::isValid(value)) return {};
    if (m_output.isVolume()) return ' ' + formatVol(value, m_look.facts.security());
    if (m_output.isAverages()) return ' ' + priceText(value, decimalsOfAverages());
    if (!m_output.isMinutePrices()) return line.name + ' ' + valueText(value, m_look);
    const QString price = priceText(value, m_look.decimals());
    if (hasFixedTitle()) return ' ' + price;
    return (line.name == kAverageLine ? averageName() : line.name) + ' ' + price;
  }

  void addMinuteVolume(float value, const QColor& lineColour) {
    if (!formula::isValid(value)) return;
    const QString volume = formatVol(value, m_look.facts.security());
    const QColor& colour = m_look.titleColours.GGKPanKou_VolumeColor;
    if (hasFixedTitle() || !m_isCompact) {
      hasFixedTitle() ? add(volume, colour) : add(' ' + volume, lineColour);
      return;
    }
    const EVyrSinHqInfo& quote = m_look.facts.quote();
    const QString average = priceText(quote.fjj > 0 ? quote.fjj : quote.faverage, m_look.decimals());
    const QString text =
        VyrUtil::F(QString("量:%1  现手:%2  均价:%3").arg(volumeText(double(quote.volume)), volume, average));
    add(text, colour, fittedFontSize(text, m_place.row.right() - m_x - 7, kLegendFontSize, 8));
  }

  const bool m_isTrend;
  const int m_pane;
  const IndicatorOutput& m_output;
  const LegendPlace& m_place;
  const PaneLook& m_look;
  const CustomSetting& m_settings;
  const bool m_isCompact;  // the short legends of one broker's edition
  double m_x = m_place.row.left();
  ChartLabels m_labels;
};

}  // namespace

ChartLabels legendOf(ChartKind chart, int pane, const IndicatorOutput& output, int bar, const LegendPlace& place,
                     const PaneLook& look) {
  return LegendWriter(chart, pane, output, place, look).write(bar);
}

ChartLabels rangeLabelsOf(const IndicatorOutput& output, const PaneGrid& grid, const PaneLook& look) {
  constexpr int kFontSize = 11;
  const double height = labelHeight(kFontSize);
  if (output.bars == 0 || grid.range.max <= grid.range.min || grid.rect.height() < 2 * height) return {};
  QColor veil = look.colours.HQ_BACKCOLOR;  // the first minutes lie under the texts
  veil.setAlphaF(0.7f);
  const auto label = [&](const QString& text, double top) {
    return ChartLabel{.text = text,
                      .frame = {grid.rect.left() + 2, top, labelWidth(text, kFontSize), height},
                      .colour = look.colours.HQ_TIMECOLOR,
                      .fontSize = kFontSize,
                      .background = veil};
  };
  const double top = grid.rect.top() + 1;
  if (output.isVolume()) return {label(formatVol(grid.range.max, look.facts.security()), top)};
  return {label(valueText(grid.range.max, look), top),
          label(valueText(grid.range.min, look), grid.rect.bottom() - 1 - height)};
}
