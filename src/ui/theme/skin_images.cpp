/*
 * Keeps the list of schemes, the index of the current one and two caches of images loaded from the
 * skin folders. A request looks in its cache first and loads from disk only when the pair of names
 * is new there. The cache keys don't contain the scheme, so whatever changes the scheme or the
 * list has to empty the cache that depends on it.
 */
#include "ui/theme/skin_images.h"

#include <QApplication>
#include <QPointer>

#include "foundation/diagnostics/log_file.h"
#include "settings/home_paths.h"
#include "ui/theme/dark_images.h"
#include "ui/theme/name_table.h"

namespace {

struct Schemes {
  QList<VyrColorCfg> all;
  int current = 1;
};

Schemes& schemes() {
  static Schemes schemes;
  return schemes;
}

// Ends with the application: pixmaps don't outlive it.
struct ImageCache : QObject {
  using QObject::QObject;
  NameTable<QPixmap> images, darkImages;
};

ImageCache& cache() {
  static QPointer<ImageCache> cache;
  // The QPointer turns null when the application deletes the cache, so a later call makes a new
  // one instead of using a dead object.
  if (!cache) cache = new ImageCache(qApp);
  return *cache;
}

QPixmap load(const QString& scheme, const QString& folder, const QString& name) {
  if (scheme.isEmpty() || name.isEmpty()) return {};
  const QString path = "skin/" + scheme + '/' + (folder.isEmpty() ? name : folder + '/' + name);
  for (const int factor : {3, 2, 1}) {
    const QString file = homeFile(path + (factor > 1 ? "@" + QString::number(factor) + "x.png" : QString(".png")));
    QImage image = file.isEmpty() ? QImage() : QImage(file);
    if (image.isNull()) continue;
    // Scale down once here, smoothly. With a fractional device pixel ratio Qt scales while painting.
    double ratio = factor;
    // On a screen with ratio 2, a @3x image of 300 pixels becomes 200 pixels with ratio 2, which
    // is still 100 units wide. At a ratio of 1.5 it stays at 300 pixels with ratio 3.
    if (const double wanted = qApp->devicePixelRatio(); wanted < factor && wanted == int(wanted)) {
      image = image.scaled(image.size() * wanted / factor, Qt::IgnoreAspectRatio, Qt::SmoothTransformation);
      ratio = wanted;
    }
    image.setDevicePixelRatio(ratio);
    return QPixmap::fromImage(std::move(image));
  }
  XLog::shared().write(1, "no image " + path.toStdString());
  return {};
}

QPixmap keptImage(NameTable<QPixmap>& images, const QString& scheme, QAnyStringView folder, QAnyStringView name) {
  if (const QPixmap* known = find(images, folder, name)) return *known;
  const StoredNames names{folder.toString(), name.toString()};
  // A null pixmap is stored too, so a missing image is searched for and logged once, not at each
  // paint.
  return images.insert({names, load(scheme, names.first, names.second)}).first->second;
}

}  // namespace

namespace VyrUtil {

void SetSkinCfg(const QList<VyrColorCfg>& list) {
  schemes().all = list;
  cache().images.clear();
  cache().darkImages.clear();
}
const QList<VyrColorCfg>& GetAllSkinCfg() { return schemes().all; }

const VyrColorCfg* GetSkinCfg(int index) {
  const auto& all = schemes().all;
  // Points into the list itself, so the result is good only until SetSkinCfg replaces the list.
  return index >= 0 && index < all.size() ? &all[index] : nullptr;
}

void SetSkinScheme(int index) {
  if (schemes().current == index) return;
  schemes().current = index;
  // The dark images stay, as they come from the folder "black" under every scheme.
  cache().images.clear();
}
int GetSkinScheme() { return schemes().current; }

QPixmap GetVyrSkinImg2(QAnyStringView folder, QAnyStringView name) {
  const VyrColorCfg* scheme = GetSkinCfg(GetSkinScheme());
  return keptImage(cache().images, scheme ? scheme->folderName : QString(), folder, name);
}

QPixmap GetVyrSkinImg_Black(QAnyStringView folder, QAnyStringView name) {
  return keptImage(cache().darkImages, QStringLiteral("black"), folder, name);
}

}  // namespace VyrUtil
