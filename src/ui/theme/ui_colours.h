// The colours of the screens as plain members: `colours.TOPBAR_BackColor`. They come from the scheme's dictionary,
// config/colourInfo.dict or colourInfo_black.dict, and from the skin's colour file.
//
// What neither gives keeps the colour of the scheme before, and is a grey when there was none. Main thread only.
#pragma once

#include <QAnyStringView>
#include <QString>
#include <QVariantMap>
#include <array>
#include <memory>

#include "ui/theme/direction.h"
#include "ui/theme/ui_colour_keys.h"

struct SkinFile;

class ColourInfo : public UiColours {
 public:
  explicit ColourInfo(const QString& skin = "white") { changeScheme(skin); }

  // Fills everything anew: "white", "black" or another folder below skin/.
  void changeScheme(const QString& skin);
  // Its two steps: by the name of a dictionary, and by the skin's folder.
  void fillScehme(const QString& name);
  void FillColorSet(const QString& skin);
  void fillColorInfo(const QVariantMap& dictionary);

  // Exchanges rise and fall. Write the new `breverse_redgreen` first; other colours follow it by themselves.
  void reverse_redgreen();
  int breverse_redgreen = 0;

  // The colour of a price or a change. `key` says where it stands, such as "ZXGrid_PriceColor"; a skin may give it one
  // colour for all.
  QColor GetUpDownColor(QAnyStringView key, Direction direction) const;
  // False for keys that the colour file has without a colour.
  bool IsConfigColor(QAnyStringView key) const;

  // How much shows through the lines below the chosen tab.
  double GGHQ4_UnderlineColor_Alpha = 0, GGBAR_UnderlineColor_Alpha = 0, GGBARSEC_UnderlineColor_Alpha = 0,
         GGKTab_UnderlineColor_Alpha = 0;

 private:
  static constexpr int kPriceKeys = 12;
  std::array<QColor, kPriceKeys> m_prices;  // valid where the skin gives one colour for all
  std::shared_ptr<const SkinFile> m_skin;
};
