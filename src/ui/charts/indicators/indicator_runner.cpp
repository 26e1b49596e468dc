/*
 * Runs a formula of the engine over the bars of a chart and shapes the result into an
 * `IndicatorOutput`. `calZBFromKrumb` looks up the run kept under the formula's number and hands
 * back its output while `isCurrent` agrees; otherwise it sets up the lines, has `calculate` fill
 * them and keeps the result. During the calculation the engine's questions go to `m_facts`, and
 * the records behind them are noted in the run, which decides later whether it is stale.
 */
#include "ui/charts/indicators/indicator_runner.h"

#include <algorithm>
#include <ranges>

#include "bridge/core_text.h"
#include "formula/engine/storage/formula_store.h"
#include "formula/functions/frame/security_class.h"
#include "ui/charts/kline/model/breed.h"
#include "ui/theme/chart_colours.h"

namespace {

constexpr int kIndicatorKind = 0;  // of the engine's kinds of formulas

// In a user's formula thickness 0 hides the line; in a built-in formula it means "not specified".
IndicatorLine lineWithoutValues(const tag_INDEXINFO& formula, const tag_LineInfo& info) {
  const auto colour = std::uint32_t(info.nColor);
  const bool isUsers = formula.nType == tag_INDEXINFO::kUserGroup;
  // Thickness 0 leaves the colour invalid whatever `nColor` holds, so the palette supplies one.
  // The clamp makes that 0 a 1 in a built-in formula and cuts 12 to 9 in both.
  return {.name = screenText(info.acLineName),
          .style = LineStyle(info.nStyle),
          .colour = EVyrGetData::IsRgbColor(colour) && info.nThick > 0 ? EVyrGetData::GetNSColor2(colour) : QColor(),
          .thickness = std::clamp(info.nThick, isUsers ? 0 : 1, 9)};
}

// Lines with a style, and those of functions that no painter knows, show their first column.
Drawing drawingOf(LineStyle style, float code) {
  // The code comes as a float; adding 0.1 before the cut lets 2.95 count as 3 rather than 2.
  const auto drawing = Drawing(formula::truncated(code + 0.1));
  return style == LineStyle::plain && drawing > Drawing::value && drawing <= Drawing::colouredLine ? drawing
                                                                                                   : Drawing::value;
}

// Spreads the values over the chart's bars: length 5, places 1 and 3 and values 7 and 8 give no
// value, 7, no value, 8, no value. Each place must lie below `length`.
std::vector<float> columnOfChart(std::span<const float> values, const FormulaBars& bars) {
  if (bars.places.empty()) return {values.begin(), values.end()};
  std::vector<float> column(std::size_t(bars.length), formula::kInvalid);
  for (std::size_t i = 0; i < values.size(); ++i) column[std::size_t(bars.places[i])] = values[i];
  return column;
}

QHash<int, QString> textsOf(const std::vector<float>& numbers, const CMainCalcInterface& engine) {
  QHash<int, QString> texts;
  for (const float value : numbers) {
    const int number = formula::truncated(value);
    if (number < 0 || texts.contains(number)) continue;
    char text[251] = {};
    // The engine is asked for `number + 1`, but the text is kept under `number`, which is what
    // `zb_Unit::GetTextString` looks up.
    engine.GetFormulaListName(text, number + 1);
    texts.insert(number, screenText(text));
  }
  return texts;
}

// Formulas have units of their own: pieces of a bond, hundredths of a Hong Kong share. The volume pane counts as the
// quote beside it does.
void countAsQuotesDo(IndicatorOutput& volumes, const ChartSecurity& security) {
  const float factor =
      formula::volumeDivisorOf(security.market, security.code.toStdString()) / std::max(security.volumeUnit, 1.0f);
  for (IndicatorLine& line : volumes.lines)
    for (std::vector<float>& column : line.columns)
      for (float& value : column)
        if (formula::isValid(value)) value *= factor;
}

}  // namespace

FormulaPlace placeOf(const tag_INDEXINFO& formula) {
  if (formula.nDrawMode == 1) return FormulaPlace::overPrices;
  return formula.nDrawMode == 512 ? FormulaPlace::inPlaceOfPrices : FormulaPlace::ownPane;
}

IndicatorRunner::IndicatorRunner(ChartKind chart, CMainCalcInterface& engine)
    : m_chart(chart), m_engine(engine), m_calculation(engine.NewIndexCalc()) {}

// Defined here since the header only declares `CIndexCalc`, and `unique_ptr` needs the whole type
// to delete it.
IndicatorRunner::~IndicatorRunner() = default;

// Runs are kept by formula number alone, so those of the previous security must go. Emptying
// `m_bars` keeps `setBars` from taking equal bars as unchanged and leaving the new facts without
// their shares.
void IndicatorRunner::setSecurity(ChartSecurity security) {
  m_facts = SecurityFacts(std::move(security));
  m_bars = {};
  m_runs.clear();
}

void IndicatorRunner::setBars(FormulaBars bars) {
  if (bars == m_bars) return;
  m_bars = std::move(bars);
  // `isCurrent` doesn't compare bars, so outputs over the old ones have to be dropped here.
  m_runs.clear();

  const ChartSecurity& security = m_facts.security();
  const bool carriesShares = m_chart == ChartKind::kline && !security.isMainlandIndex() && !IsVolInStock(security.kind);
  std::vector<SecurityFacts::BarShares> shares;
  shares.reserve(m_bars.bars.size());
  for (const tag_BarInfo& bar : m_bars.bars)
    shares.push_back({bar.year * 10000 + bar.month * 100 + bar.day, carriesShares ? bar.extra : 0});
  m_facts.setBarShares(std::move(shares));
}

std::shared_ptr<const IndicatorOutput> IndicatorRunner::calZBFromKrumb(const tag_INDEXINFO& formula) {
  Run& run = m_runs[formula.nIndexNo];
  if (isCurrent(run)) return run.output;

  run = {.output = nullptr, .revision = m_engine.GetRevision(), .answers = {}};
  IndicatorOutput output{
      .name = screenText(formula.acCode), .place = placeOf(formula), .parameters = {}, .bars = m_bars.length};
  for (const tag_ParaInfo& parameter : formula.aPara)
    output.parameters.push_back(parameter.afValue[std::size_t(m_bars.period)]);
  for (const tag_LineInfo& info : formula.aLine | std::views::take(tag_INDEXINFO::kMostLines))
    output.lines.push_back(lineWithoutValues(formula, info));
  // SAR needs highs and lows, which the minutes of a trend chart don't have.
  if (m_chart == ChartKind::kline || !output.isSar()) calculate(formula, output, run);
  // Scales before the output is cached as const, so a cached one is not multiplied again.
  if (output.isVolume()) countAsQuotesDo(output, m_facts.security());
  return run.output = std::make_shared<const IndicatorOutput>(std::move(output));
}

bool IndicatorRunner::isCurrent(const Run& run) const {
  // Only the kinds of facts that this formula asked for are compared, so a change in others leaves
  // the output current.
  const auto isUnchanged = [&](const auto& answer) { return m_facts.record(answer.first) == answer.second; };
  return run.output && run.revision == m_engine.GetRevision() && std::ranges::all_of(run.answers, isUnchanged);
}

void IndicatorRunner::calculate(const tag_INDEXINFO& formula, IndicatorOutput& output, Run& run) {
  const ChartSecurity& security = m_facts.security();
  if (!m_calculation->SetData(security.code.toStdString(), security.market, m_bars.period, m_bars.bars,
                              m_bars.adjustment))
    return;

  std::vector<formula::OutputBuffer> buffers(output.lines.size());
  for (formula::OutputBuffer& buffer : buffers) buffer = m_calculation->GetOutLineBuf(m_bars.bars.size());
  const auto answer = [&](const formula::DataQuestion& question, std::span<std::byte> records) {
    run.answers.try_emplace(question.dataType, m_facts.record(question.dataType));
    return m_facts.answer(question, records);
  };
  m_engine.SetDataCallbacks(answer, {}, {}, {});
  const bool succeeded = m_calculation->Calc(kIndicatorKind, formula.nIndexNo, buffers) >= 0;
  // The callback captures by reference, so it has to leave the engine before this method returns.
  m_engine.SetDataCallbacks({}, {}, {}, {});

  for (std::size_t i = 0; i < buffers.size(); ++i) {
    if (succeeded) ProcessCalc(buffers[i], output.lines[i]);
    m_calculation->ReleaseOutLineBuf(buffers[i]);
  }
}

// A buffer holds six columns, then the code of its drawing and the number of columns in use.
void IndicatorRunner::ProcessCalc(std::span<const float> buffer, IndicatorLine& line) const {
  const std::size_t bars = m_bars.bars.size();
  line.drawing = drawingOf(line.style, buffer[6 * bars]);
  // The clamp keeps the slices below within the six columns, whatever count the buffer gives.
  const int columns = line.drawing == Drawing::value          ? 1
                      : line.drawing == Drawing::colouredLine ? 2
                                                              : std::clamp(formula::truncated(buffer.back()), 1, 6);
  // Changed only after the count, which needs the difference; from here on the second column alone
  // tells that the colour varies.
  if (line.drawing == Drawing::colouredLine) line.drawing = Drawing::value;
  for (std::size_t column = 0; column < std::size_t(columns); ++column)
    line.columns.push_back(columnOfChart(buffer.subspan(column * bars, bars), m_bars));
  // Arguments for the whole line are read at these bars, so both must be ones that the formula
  // saw: with places 1 and 3 they are 1 and 3.
  line.firstBar = m_bars.places.empty() ? 0 : m_bars.places.front();
  line.lastBar = m_bars.places.empty() ? m_bars.length - 1 : m_bars.places.back();
  if (const int column = zb_Unit::textColumnOf(line.drawing); column >= 0 && column < columns)
    line.texts = textsOf(line.columns[std::size_t(column)], m_engine);
}
