// Ill-treats the program of `program.cpp` and its state folder, and holds what the next start finds against what the
// user had made. See `run`.
//
//   kills kills SEED NUMBER   SIGKILL while it saves, restores, starts, unpacks its tree or ends
//   kills damage SEED         every file that it has made: emptied, cut, filled with noise
//   kills full SEED           a full disk at the start and at each kind of save; mounts a small one
#include <sys/mount.h>

#include <QCoreApplication>
#include <QDirIterator>
#include <QElapsedTimer>
#include <QMap>
#include <QProcess>
#include <QRegularExpression>
#include <QTemporaryDir>
#include <QThread>
#include <csignal>
#include <filesystem>
#include <random>

#include "market/market.h"

namespace {

namespace fs = std::filesystem;

// A file that can't be opened gives the same as an empty one, so callers can't tell these apart.
QByteArray contentOf(const QString& path) {
  QFile file(path);
  return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

void putFile(const QString& path, const QByteArray& content) {
  QFileInfo(path).dir().mkpath(".");
  QFile file(path);
  if (!file.open(QIODevice::WriteOnly) || file.write(content) < 0) qFatal("Can't write %s.", qPrintable(path));
}

// One run of the program, and what it has said so far.
class Run {
 public:
  // The child inherits VYR_ROOT from this process, so it must be set before the start. The program
  // lies beside this one, with _program added to its name. A failed start isn't noticed here but
  // by hasStarted, which then reads nothing.
  Run(const QString& root, const QString& backups, quint64 seed) {
    qputenv("VYR_ROOT", root.toLocal8Bit());
    m_process.setStandardErrorFile(QProcess::nullDevice());
    m_process.start(QCoreApplication::applicationFilePath() + "_program", {QString::number(seed), backups});
    m_process.waitForStarted();
  }

  bool hasStarted() { return readUntil("done"); }
  // The answer must be read before the next command, or its done would be taken for that of the
  // later one.
  bool obeys(const QString& command) { return tell(command), readUntil("done"); }
  void tell(const QString& command) { m_process.write(command.toUtf8() + '\n'), m_process.waitForBytesWritten(); }
  // The end of its input tells the program to end. The wait of 0 doesn't block, so a caller can
  // still kill the program on its way out.
  void askToEnd() { m_process.closeWriteChannel(), m_process.waitForFinished(0); }
  bool endsWell() {
    return askToEnd(), finish(), m_process.exitStatus() == QProcess::NormalExit && !m_process.exitCode();
  }
  // False when it had ended by itself.
  bool kill() {
    // For a process that died by a signal, QProcess gives the signal number as the exit code. Only
    // SIGKILL counts, so a crash by itself just before gives false too.
    return m_process.kill(), finish(), m_process.exitStatus() == QProcess::CrashExit && m_process.exitCode() == SIGKILL;
  }

  // Lines that have already arrived are used before waiting for more, and a wait may bring half a
  // line, hence the second canReadLine. Each line passes through take, so found, made and told
  // grow while a caller waits for its word. False means that the output has ended or that nothing
  // came in time.
  bool readUntil(const QString& word) {
    while (m_process.canReadLine() || m_process.waitForReadyRead(kPatience))
      if (m_process.canReadLine() && take(QString::fromUtf8(m_process.readLine()).trimmed()) == word) return true;
    return false;
  }

  struct Change {
    QString kind, outcome, name;
  };
  QMap<QString, QString> found, made;  // digests by kind: at the start, and after the last whole change
  // Set by will and cleared by did. What is still here after a kill is the change that was cut
  // short.
  std::optional<Change> underWay;
  QStringList told, faults, names;

 private:
  // In milliseconds, for each single wait and not for the whole run.
  static constexpr int kPatience = 90'000;

  // A program that hangs is killed, so that it can't hold up the other cases. What it wrote before
  // its end is still in the pipe and must be read: a did that came just before a kill settles
  // whether that change was whole.
  void finish() {
    if (m_process.state() != QProcess::NotRunning && !m_process.waitForFinished(kPatience)) m_process.kill();
    readUntil({});
  }
  // One line is a word and its arguments. After "will lists b2 add-security" the change is under
  // way, and "did" then sets made["lists"] to b2. A did must follow its will, as it takes kind and
  // digest from there.
  QString take(const QString& line) {
    const QStringList words = line.split(u' ');
    if (words[0] == "holds") found[words[1]] = made[words[1]] = words[2];
    if (words[0] == "will") underWay = {words[1], words[2], words[3]};
    if (words[0] == "did") made[underWay->kind] = underWay->outcome, underWay.reset();
    if (words[0] == "told") told << line.section(u' ', 1);
    if (words[0] == "fault") faults << line.section(u' ', 1);
    if (words[0] == "name") names << words[1];
    return words[0];
  }

  QProcess m_process;
};

// Plays the user of the program over many runs on one state folder. m_work carries the digests
// that the next start must find from run to run, and m_underWay the change that the last kill cut.
// Faults are counted and printed, and the cases go on.
class Ordeal {
 public:
  explicit Ordeal(quint64 seed) : m_dice(seed) {}
  // This runs before the members are destroyed, so the small disk is gone when m_folder removes
  // its folder. Without a mount the call just fails.
  ~Ordeal() { umount(qPrintable(m_disk)); }

  void killOften(int times) {
    useProgram();
    for (int number = 1; number <= times; ++number) {
      m_case = QString("kill %1").arg(number);
      const int choice = below(100);
      // Of 100 kills about 6 hit the unpacking, 3 the start, 3 the end and 88 the work.
      if (choice < 6)
        killWhileUnpacking();
      else if (choice < 9)
        killWhileStarting();
      else
        killWhileWorking(choice < 12);
      ++m_counts["kills"];
      // Taken before the next start, which has to clear these files away.
      m_leftovers = leftovers();
      if (!m_leftovers.isEmpty()) ++m_counts["kills after which temporary files lay about"];
      if (number % 50 == 0) expectSoundStart(true);
    }
    expectSoundStart(true);
    // A kill may lose the change under way but must not leave a file that the program takes for
    // damaged.
    if (!filesNamed("\\.bad$").isEmpty()) fail("a kill has damaged " + filesNamed("\\.bad$").join(u' '));
    // Guards the test itself: of 300 kills at least 100 must hit a change, or the run has shown
    // little.
    if (m_counts["kills inside a change"] < times / 3) fail("too few kills were inside a change");
  }

  void damageEveryFile() {
    useProgram();
    // Files that other editions, services and settings make get the content of one that is like them.
    for (const QString name :
         {"controllercustomsetting.plist", "controllercustomsetting_userdata.plist", "zxg_local.plist", "zjll.plist",
          "hqunitviewclosestat.plist", "zdyzq.ini", "upgrade.json", "user_guest/userset.json",
          "user_guest/UserSetCfg.json", "user_guest/cache.json", "user_guest/LastSync/zxg.blk",
          "../../config/connect.cfg", "../../cache/CacheData2.db", "../../cache/RecentBrowsingLast.dat",
          "../../cache/HQFileInfo.json"})
      if (const QString user = m_root + "/data/user/"; !QFile::exists(user + name))
        putFile(user + name, contentOf(user + (name.endsWith(".plist") ? "customsetting.plist" : "datacache.json")));
    const QString sound = m_folder.filePath("sound");
    copyState(m_root, sound);
    // A copy, because each case below changes m_work through the runs it makes.
    const QMap<QString, QString> work = m_work;
    // Of the unpacked tree only version.plist is damaged. The list is made once, so .bad files of
    // earlier cases aren't damaged in turn.
    for (const QString& name : filesNamed("^(?!data/home/)|version.plist$")) {
      ++m_counts["files"];
      std::printf("%s\n", qPrintable(name));
      const QByteArray whole = contentOf(sound + '/' + name);
      for (const auto& [damage, bytes] : damagesOf(whole)) {
        m_case = name + ' ' + damage;
        // Each case starts from the sound state, or the damage of the case before would count as
        // well.
        copyState(sound, m_root);
        putFile(m_root + '/' + name, bytes);
        startOnDamage(name, bytes, looksSound(name, bytes, whole), work);
        ++m_counts["cases of damage"];
      }
    }
  }

  void fillTheDisk() {
    QDir().mkpath(m_disk);
    // Needs the right to mount. State and backups both lie below m_disk, so the filler takes the
    // room of both.
    if (mount("tmpfs", qPrintable(m_disk), "tmpfs", 0, "size=32m") != 0) qFatal("Can't mount a small disk.");
    putFile(m_root + "/config/ulmex.xml", QByteArray::fromStdString(m_market.serverList()));
    // These must come before useProgram, since they need a folder that has no tree yet.
    for (const int room : {0, 200'000}) startWithoutRoomForTree(room);
    const QStringList changes = useProgram();
    for (const bool isUpdate : {false, true}) startOnFullDisk(isUpdate);
    for (const QString& change : changes) changeOnFullDisk(change);
  }

  int report() const {
    for (const auto& [what, count] : m_counts.asKeyValueRange()) std::printf("%6d %s\n", count, qPrintable(what));
    std::printf("%6d faults\n", m_faults);
    return m_faults > 0;
  }

 private:
  // Doesn't stop the run. m_case tells which kill, file or change it was.
  void fail(const QString& text) {
    ++m_faults, std::printf("FAULT %s: %s\n", qPrintable(m_case), qUtf8Printable(text));
  }
  // From 0 to limit - 1; the limit must be above 0.
  int below(int limit) { return int(m_dice() % quint64(limit)); }
  // Each run draws its own seed, so SEED fixes what is chosen, though not the moment at which a
  // kill hits.
  Run run() { return QDir().mkpath(m_backups), Run(m_root, m_backups, m_dice()); }

  // Relative to the root.
  QStringList filesNamed(const QString& pattern, QDir::Filters kinds = QDir::Files) const {
    QStringList names;
    // Hidden files are asked for because a temporary name may begin with a dot.
    for (QDirIterator each(m_root, kinds | QDir::Hidden | QDir::NoDotAndDotDot, QDirIterator::Subdirectories);
         each.hasNext();)
      names << each.next().mid(m_root.size() + 1);
    // The order of a folder walk is not fixed. Sorting makes damagesOf draw the same noise for the
    // same file when a seed is used again.
    return names.sort(), names.filter(QRegularExpression(pattern));
  }
  QStringList leftovers() const {
    // Folders count too, as home.new and home.old are whole trees.
    return filesNamed(R"(\.writing-\w+$|\.file-set\.\w+$|home\.(new|old)$)", QDir::Files | QDir::Dirs);
  }

  // Fills the state folder as a user does. Gives the names of the changes.
  QStringList useProgram() {
    m_case = "ordinary use";
    putFile(m_root + "/config/ulmex.xml", QByteArray::fromStdString(m_market.serverList()));
    Run program = run();
    bool works = program.hasStarted() && program.obeys("names");
    // After the first failure works stays false and no further command is sent.
    for (int round = 0; round < 8; ++round) works = works && program.obeys("change add-security");
    // Without a name the choice is left to the program.
    for (int round = 0; round < 4; ++round) works = works && program.obeys("change");
    for (const QString change : {"create-group", "draw-study", "add-formula", "add-security"})
      for (int round = 0; round < 3; ++round) works = works && program.obeys("change " + change);
    if (!works || !program.obeys("pages") || !program.endsWell()) qFatal("The program doesn't work.");
    // What the program said it had made is the measure for the next start, which is checked at
    // once.
    m_work = program.made;
    expectSoundStart(true);
    return program.names;
  }

  // The work must be as it was left, or as the change that was under way would have made it.
  bool takeStart(Run& program) {
    if (!program.hasStarted()) return fail("the next start fails " + program.told.join(u' ')), false;
    for (const auto& [kind, digest] : program.found.asKeyValueRange()) {
      // A change whose outcome equals the old digest can't be told from no change, so it isn't
      // counted. With lists at a1 and a change to b2 under way, b2 counts as made, a1 as not made,
      // and c3 is a fault.
      const bool wasChanging = m_underWay && m_underWay->kind == kind && m_underWay->outcome != m_work[kind];
      if (wasChanging && digest == m_underWay->outcome)
        ++m_counts["interrupted changes that were found made"];
      else if (digest != m_work[kind])
        fail(kind + " are neither old nor new, after " + (m_underWay ? m_underWay->name : "no change"));
      else if (wasChanging)
        ++m_counts["interrupted changes that were found not made"];
    }
    // Taken over even after a fault, so that one loss isn't reported again at each later start.
    m_work = program.found;
    m_underWay.reset();
    // Only files that the last kill left are judged, as the running program may have temporary
    // files of its own. They are removed after the report, for the same reason as above.
    for (const QString& name : leftovers())
      if (m_leftovers.contains(name)) fail(name + " stays"), fs::remove_all((m_root + '/' + name).toStdString());
    return true;
  }

  void expectSoundStart(bool withPages) {
    Run program = run();
    if (!takeStart(program)) return;
    if (!program.obeys(withPages ? "pages" : "names") || !program.endsWell()) fail("the program doesn't end well");
    // On sound files the user must not be told anything, so messages count as faults here.
    for (const QString& text : program.faults + program.told) fail(text);
  }

  // --- kills ---

  void killWhileWorking(bool whileEnding) {
    Run program = run();
    if (!takeStart(program)) return;
    if (whileEnding) {
      // The change before the end gives the program something fresh to hold when it is killed on
      // its way out.
      program.obeys("change set-lock-time"), program.askToEnd();
    } else {
      // Waiting for the first will lets the random delay begin inside a change.
      program.tell("churn"), program.readUntil("will");
    }
    QThread::usleep(ulong(below(whileEnding ? 20'000 : 150'000)));
    // At the end the program may be faster than the delay, so there a kill that comes too late is
    // no fault.
    if (!program.kill() && !whileEnding) fail("the program has ended by itself");
    // Both are read after the kill, when the last lines have been taken. If the program died
    // between saving and saying did, m_underWay is still set and takeStart accepts either digest.
    m_work = program.made;
    m_underWay = program.underWay;
    if (whileEnding) ++m_counts["kills at the end"];
    if (m_underWay) ++m_counts["kills inside a change"], ++m_counts["kills inside " + m_underWay->name];
  }

  void killWhileStarting() {
    Run program = run();
    // Nothing is read first, so the kill can fall anywhere in the start. m_work and m_underWay
    // stay as they are: the next start is still judged by the kill before this one.
    QThread::usleep(ulong(below(300'000)));
    program.kill();
    ++m_counts["kills at the start"];
  }

  // The first tree, or that of another version.
  void killWhileUnpacking() {
    // This folder exists while the tree is being unpacked and so shows when to kill. One left by
    // an earlier kill must go first, or the wait below would end at once.
    const QString fresh = m_root + "/data/home.new";
    for (const QString& gone : {fresh, m_root + (below(2) ? "/data/home" : "/data/home/syscfg/version.plist")})
      fs::remove_all(gone.toStdString());
    Run program = run();
    QElapsedTimer time;
    // Looks every 200 microseconds, for at most 20 seconds.
    for (time.start(); !QFile::exists(fresh) && time.elapsed() < 20'000;) QThread::usleep(200);
    const qint64 delay = below(m_unpacking);
    for (time.start(); QFile::exists(fresh) && time.elapsed() < delay;) QThread::usleep(200);
    program.kill();
    const bool isInside = QFile::exists(fresh);
    // Keeps the delays spread over the real duration. A kill inside raises the guess by about an
    // eighth, from 50 to 57; one that came too late sets it to the time measured.
    m_unpacking = isInside ? m_unpacking * 9 / 8 + 1 : int(time.elapsed()) + 1;
    ++m_counts[isInside ? "kills inside the unpacking" : "kills after the unpacking"];
  }

  // --- damage ---

  static void copyState(const QString& from, const QString& to) {
    for (const QString part : {"/data/user", "/config", "/cache", "/log", "/data/home/syscfg"}) {
      // Removing the target first takes away files that the last case has made, such as NAME.bad.
      // The rest of the tree in data/home is neither copied nor touched.
      fs::remove_all((to + part).toStdString());
      QDir().mkpath(to + part);
      if (QFile::exists(from + part))
        fs::copy((from + part).toStdString(), (to + part).toStdString(), fs::copy_options::recursive);
    }
  }

  std::vector<std::pair<QString, QByteArray>> damagesOf(const QByteArray& sound) {
    // At least 64 bytes, so that an empty file gets noise as well.
    QByteArray noise(std::max<qsizetype>(sound.size(), 64), 0);
    for (char& byte : noise) byte = char(m_dice());
    // A file of 90 bytes is cut to 1, 31, 46 and 85 bytes.
    return {{"emptied", {}},
            {"cut after a byte", sound.left(1)},
            {"cut after a third", sound.left(sound.size() / 3 + 1)},
            {"cut after a half", sound.left(sound.size() / 2 + 1)},
            {"cut before its end", sound.chopped(std::min<qsizetype>(sound.size(), 5))},
            {"filled with noise", noise}};
  }

  // Formats of lines and of records have no end mark: nobody can tell that one was cut between two of them.
  static bool looksSound(const QString& name, const QByteArray& bytes, const QByteArray& whole) {
    constexpr int groupRecord = 120;
    // An empty file passes for sound, and noise doesn't, as it is no beginning of the whole file.
    // What goes on from here is a true cut with at least one byte.
    if (bytes.isEmpty() || !whole.startsWith(bytes)) return bytes.isEmpty();
    // Of 360 bytes a cut to 240 leaves two whole records, while one to 121 leaves a piece of the
    // second.
    if (name.endsWith("blocknew.cfg")) return bytes.size() % groupRecord == 0;
    // Looks at the last byte kept and the first one lost. In "600000\r\n600001\r\n" cuts after 6,
    // 7 and 8 bytes leave a whole line, with or without its end; a cut after 9 doesn't.
    if (name.endsWith(".blk"))
      return whole.mid(bytes.size() - 1, 2).contains(whole[bytes.size()] == '\r' ? '\r' : '\n');
    return name.endsWith(".ini");
  }

  // The kinds of work that a file holds.
  static QStringList kindsIn(const QString& name) {
    // The first ending that fits decides. The slash before customsetting.plist keeps
    // controllercustomsetting.plist out, which ends in the same letters.
    static const std::pair<QString, QStringList> files[] = {{".blk", {"lists"}},
                                                            {"blocknew.cfg", {"lists"}},
                                                            {"_dt.dict", {"studies"}},
                                                            {"PriGS.dat", {"formulas"}},
                                                            {"zbparam.dict", {"parameters"}},
                                                            {"zbtype.dict", {"indicators"}},
                                                            {"hqzqlb.plist", {"periods"}},
                                                            {"/customsetting.plist", {"settings"}},
                                                            {"datacache.json", {"servers"}},
                                                            {"secrets.ini", {"secret"}},
                                                            {"install.key", {"secret"}},
                                                            {"proxy.ini", {"proxy", "secret"}}};
    for (const auto& [end, kinds] : files)
      if (name.endsWith(end)) return kinds;
    // Such a file may not cost the user anything: a kind that is lost with it is a fault.
    return {};
  }

  void startOnDamage(const QString& name, const QByteArray& bytes, bool isReadable,
                     const QMap<QString, QString>& work) {
    // With its server list damaged the program isn't asked for pages, only whether it still obeys.
    const bool hasServers = name != "config/ulmex.xml";
    Run program = run();
    if (!program.hasStarted() || !program.obeys(hasServers ? "pages" : "names")) return fail("no start");
    // Taken before the changes below, so that only what the start has told counts.
    const bool isTold = !program.told.isEmpty();
    // A chosen server that doesn't answer is given up.
    if (hasServers) program.obeys("change choose-servers");
    // Makes the program save many kinds of work again, which shows whether a damaged file is
    // overwritten before it was kept.
    for (const QString change :
         {"add-security", "create-group", "draw-study", "add-formula", "set-parameter", "choose-indicator",
          "set-periods", "set-lock-time", "set-proxy-user", "set-proxy-password"})
      program.obeys("change " + change);
    if (!program.endsWell()) return fail("the program doesn't end well");
    for (const QString& text : program.faults) fail(text);

    for (const auto& [kind, digest] : work.asKeyValueRange()) {
      if (program.found[kind] == digest) continue;
      if (!kindsIn(name).contains(kind)) fail(kind + " are lost with it");
      // Lists count only when the damage can be seen: after a cut between two lines nobody could
      // tell the user.
      const bool isOwnWork = kind == "studies" || kind == "formulas" || (kind == "lists" && !isReadable);
      if (isOwnWork && !isTold) fail(kind + " are missing, and the user isn't told");
    }
    const QString path = m_root + '/' + name;
    // Either moved aside to NAME.bad or left where it was, with the very bytes of the damage.
    const bool isKept = contentOf(path + ".bad") == bytes || contentOf(path) == bytes;
    if (QFile::exists(path + ".bad")) ++m_counts["damaged files that were kept as NAME.bad"];
    // Copies and files outside of data/user and config may be overwritten without a trace.
    const bool isCopy = name.endsWith(".bak") || !name.contains(QRegularExpression("^(data/user|config)/"));
    if (!isKept && !isReadable && !isCopy) fail("it was overwritten");

    // The changes made on top of the damage must be there at the next start.
    m_work = program.made;
    Run next = run();
    if (takeStart(next) && !next.endsWell()) fail("the next run doesn't end well");
  }

  // --- a full disk ---

  void leaveRoom(int bytes) {
    // Unbuffered, so that a full disk shows in the result of write itself. The file grows until
    // nothing more fits, then gives back the wanted number of bytes; with 0 the disk stays full.
    QFile filler(m_disk + "/filler");
    if (!filler.open(QIODevice::Append | QIODevice::Unbuffered)) qFatal("Can't fill the disk.");
    while (filler.write(QByteArray(1 << 20, 'x')) > 0) continue;
    filler.resize(filler.size() - bytes);
  }
  void freeDisk() { QFile::remove(m_disk + "/filler"), ++m_counts["cases of a full disk"]; }
  void expectTold(const Run& program) {
    std::printf("%s: %s\n", qPrintable(m_case), qUtf8Printable(program.told.join(" / ")));
    // 磁盘 means disk: a message about something else doesn't count.
    if (program.told.filter("磁盘").isEmpty()) fail("the user isn't told");
  }

  void startWithoutRoomForTree(int room) {
    m_case = QString("first start with %1 bytes free").arg(room);
    leaveRoom(room);
    Run program = run();
    // hasStarted reads to the end of the output when the start fails, so the messages are complete
    // for the next check.
    if (program.hasStarted()) fail("it starts without its tree");
    expectTold(program);
    if (!leftovers().isEmpty()) fail(leftovers().first() + " stays");
    freeDisk();
  }

  void startOnFullDisk(bool isUpdate) {
    m_case = isUpdate ? "start of another version on a full disk" : "start on a full disk";
    // Without this file the program has to unpack its tree again, now with no room for it.
    if (isUpdate) QFile::remove(m_root + "/data/home/syscfg/version.plist");
    leaveRoom(0);
    Run program = run();
    // Unlike the first start, this one must succeed, as there is a tree to work with, and all work
    // must be found.
    if (takeStart(program) && (!program.obeys("pages") || !program.endsWell())) fail("the program doesn't end well");
    for (const QString& text : program.faults) fail(text);
    expectTold(program);
    freeDisk();
    // With room again the start must be sound and silent.
    expectSoundStart(true);
  }

  void changeOnFullDisk(const QString& change) {
    m_case = change + " on a full disk";
    Run program = run();
    // The program starts while there is still room, so that only the save can fail. Returning here
    // leaves no filler behind.
    if (!takeStart(program) || !program.obeys("names")) return;
    leaveRoom(0);
    program.obeys("change " + change);
    expectTold(program);
    if (!program.endsWell()) fail("the program doesn't end well");
    if (!leftovers().isEmpty()) fail(leftovers().first() + " stays");
    freeDisk();
    // m_work still holds what was there before the change, so a change that couldn't be saved must
    // not turn up in part.
    expectSoundStart(false);
  }

  market::Market m_market;
  const QTemporaryDir m_folder;
  // Members are set up in the order of their declaration, so m_folder must stay before these, and
  // m_disk before the two that use it.
  const QString m_disk = m_folder.filePath("disk"), m_root = m_disk + "/state", m_backups = m_disk + "/backups";
  std::mt19937_64 m_dice;
  QMap<QString, QString> m_work;  // what the next start must find
  // Empty when the last kill hit no change; takeStart clears it once a start has been judged.
  std::optional<Run::Change> m_underWay;
  QStringList m_leftovers;  // of the last kill
  int m_unpacking = 50;     // about as many milliseconds as that takes
  QString m_case;
  QMap<QString, int> m_counts;
  int m_faults = 0;
};

}  // namespace

int main(int argc, char** argv) {
  const QCoreApplication application(argc, argv);
  const QStringList arguments = QCoreApplication::arguments();
  // Line by line even into a pipe, so the lines before a qFatal aren't lost in a buffer.
  std::setvbuf(stdout, nullptr, _IOLBF, 0);
  // Without a seed this is 0, and a number of kills left out is 0 as well.
  Ordeal ordeal(arguments.value(2).toULongLong());
  if (arguments.value(1) == "kills")
    ordeal.killOften(arguments.value(3).toInt());
  else if (arguments.value(1) == "damage")
    ordeal.damageEveryFile();
  else if (arguments.value(1) == "full")
    ordeal.fillTheDisk();
  else
    return std::fputs("usage: kills kills|damage|full SEED [KILLS]\n", stderr), 2;
  // 1 when there was a fault and 0 otherwise; wrong arguments give 2.
  return ordeal.report();
}
