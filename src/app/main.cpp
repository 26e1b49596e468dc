#include <QApplication>
#include <QLabel>
#include <QMainWindow>

int main(int argc, char* argv[]) {
  QApplication application(argc, argv);
  QApplication::setApplicationName(QStringLiteral("vyr"));
  QApplication::setApplicationVersion(QStringLiteral(VYR_VERSION));

  QMainWindow window;
  window.setWindowTitle(QStringLiteral("vyr " VYR_VERSION));
  window.setCentralWidget(new QLabel(QStringLiteral("vyr " VYR_VERSION)));
  window.resize(1200, 760);
  window.show();
  return QApplication::exec();
}
