/*
 * Tells the app about its device and hands requests to it: facts about the system, addresses to
 * open, the screen's idle timer, permissions and bars. Environment variables that start with
 * PHONE_ are read through desk_setting() and come before what the system says. Permissions and
 * bars are only remembered here, for as long as the program runs. Opening and dialling share one
 * path, which checks the scheme before any opener sees the address.
 */
#include "engine/system.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QFile>
#include <QtCore/QLocale>
#include <QtCore/QSysInfo>
#include <QtCore/QUrl>
#include <QtDBus/QDBusConnection>
#include <QtDBus/QDBusMessage>
#include <QtDBus/QDBusPendingCallWatcher>
#include <QtDBus/QDBusPendingReply>
#include <QtGui/QDesktopServices>
#include <algorithm>
#include <set>

#include "engine/inside/desk.h"

namespace engine {
namespace {

// Empty until set_opener() is called; the desktop's own services are used till then.
std::function<bool(const std::string&)> opener;
std::set<std::string> granted;
std::string bars = "default", top_bar = "default";
bool idle_timer_on = true;

// A file that is missing or can't be read gives an empty text, which makes or_else() take its
// second choice.
std::string first_line(const char* file) {
    QFile source(file);
    return source.open(QIODevice::ReadOnly) ? source.readLine().trimmed().toStdString() : "";
}

std::string platform() {
#if defined(Q_OS_ANDROID)
    return "android";
#elif defined(Q_OS_IOS)
    return "ios";
#elif defined(Q_OS_MACOS)
    return "macos";
#elif defined(Q_OS_WINDOWS)
    return "windows";
#else
    return "linux";
#endif
}

std::string or_else(const std::string& text, const QString& other) {
    return text.empty() ? other.toStdString() : text;
}

// QUrl puts schemes in small letters, so "HTTPS:" passes as well. Others, such as "file:", are
// refused.
bool may_open(const QUrl& url) {
    static const std::set<QString> schemes = {"http", "https", "tel", "geo", "waze", "google.navigation"};
    return url.isValid() && schemes.contains(url.scheme());
}

// The desktop keeps its screen awake from one call to the other.
void keep_desktop_awake(bool awake) {
    // The number with which the screen saver answers Inhibit, and which UnInhibit has to give
    // back; 0 when none is held.
    static uint cookie = 0;
    if (!has_desktop_services()) return;
    auto call =
        QDBusMessage::createMethodCall("org.freedesktop.ScreenSaver", "/org/freedesktop/ScreenSaver",
                                       "org.freedesktop.ScreenSaver", awake ? "Inhibit" : "UnInhibit");
    if (!awake) {
        // The exchange forgets the cookie as it is sent, so it isn't given back twice.
        if (cookie != 0) QDBusConnection::sessionBus().asyncCall(call << std::exchange(cookie, 0));
        return;
    }
    call << QCoreApplication::applicationName() << "The app is in use";
    // The answer is awaited without blocking the event loop. An error leaves the cookie as it was,
    // and the watcher deletes itself either way.
    auto* answer = new QDBusPendingCallWatcher(QDBusConnection::sessionBus().asyncCall(call),
                                               QCoreApplication::instance());
    QObject::connect(answer, &QDBusPendingCallWatcher::finished, answer, [answer] {
        const QDBusPendingReply<uint> reply = *answer;
        if (reply.isValid()) cookie = reply.value();
        answer->deleteLater();
    });
}

}  // namespace

// A variable that is not set and one that is empty both give an empty text, which callers take as
// no setting.
std::string desk_setting(const std::string& name) { return qgetenv(("PHONE_" + name).c_str()).toStdString(); }

// Looks for signs of a session bus without connecting to one: its address in the environment, or
// its socket in the user's runtime folder.
bool has_desktop_services() {
    if (qEnvironmentVariableIsSet("DBUS_SESSION_BUS_ADDRESS")) return true;
    const QString folder = qEnvironmentVariable("XDG_RUNTIME_DIR");
    return !folder.isEmpty() && QFile::exists(folder + "/bus");
}

std::string system_info(const std::string& key) {
    // "model" is looked up as PHONE_MODEL. This comes before the known keys, so a key that is not
    // listed below can be given a value too.
    const std::string set = desk_setting(QByteArray::fromStdString(key).toUpper().toStdString());
    if (!set.empty()) return set;
    if (key == "platform") return platform();
    if (key == "model")
        return or_else(first_line("/sys/class/dmi/id/product_name"), QSysInfo::prettyProductName());
    if (key == "manufacturer")
        return or_else(first_line("/sys/class/dmi/id/sys_vendor"), QSysInfo::productType());
    if (key == "build") return QSysInfo::productVersion().toStdString();
    return "";
}

std::string language_code() {
    const std::string set = desk_setting("LANGUAGE");
    // A set language is passed on as it stands, neither shortened nor put in small letters.
    if (!set.empty()) return set;
    const QString name = QLocale::system().name();  // "es_MX", or "C" without a language
    return name.size() < 2 ? "en" : name.section('_', 0, 0).toLower().toStdString();
}

std::string program_folder() { return QCoreApplication::applicationDirPath().toStdString(); }

void set_app_version(const std::string& version) {
    QCoreApplication::setApplicationVersion(QString::fromStdString(version));
}
std::string app_version() { return QCoreApplication::applicationVersion().toStdString(); }

void set_idle_timer(bool on) {
    // Only a real change goes on to the desktop. Turning the timer off twice would otherwise fetch
    // a second cookie and overwrite the first.
    if (on == idle_timer_on) return;
    idle_timer_on = on;
    // The sense turns round here: no idle timer means a screen kept awake.
    keep_desktop_awake(!on);
}

bool open_address(const std::string& address) {
    const QUrl url(QString::fromStdString(address));
    if (!may_open(url)) return false;
    return opener ? opener(address) : QDesktopServices::openUrl(url);
}

// "(555) 0100" becomes "tel:5550100". A text without any usable character is refused before
// anything is opened.
bool dial(const std::string& phone) {
    std::string number;
    std::copy_if(phone.begin(), phone.end(), std::back_inserter(number),
                 [](char c) { return (c >= '0' && c <= '9') || c == '+' || c == '*'; });
    return !number.empty() && open_address("tel:" + number);
}

void set_opener(std::function<bool(const std::string&)> other) { opener = std::move(other); }

// With "Camera,Location" set and Camera granted, only Location is left. Names must match exactly,
// spaces and capitals included.
std::vector<std::string> denied_permissions() {
    std::vector<std::string> denied;
    for (const QString& name :
         QString::fromStdString(desk_setting("DENIED")).split(',', Qt::SkipEmptyParts)) {
        if (!granted.contains(name.toStdString())) denied.push_back(name.toStdString());
    }
    return denied;
}
// Grants add up; nothing here takes one back.
void grant_permissions(const std::vector<std::string>& names) { granted.insert(names.begin(), names.end()); }

void set_system_bars(const std::string& mode) { bars = mode; }
std::string system_bars() { return bars; }

void set_status_bar(const std::string& mode) {
    static const std::set<std::string> modes = {"default", "light", "dark", "translucent", "hidden"};
    if (modes.contains(mode)) top_bar = mode;
}
std::string status_bar() { return top_bar; }

}  // namespace engine
