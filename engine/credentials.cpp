#include "engine/credentials.h"

#include <qt6keychain/keychain.h>
#include <sodium.h>
#include <QtCore/QDataStream>
#include <QtCore/QDir>
#include <QtCore/QEventLoop>
#include <QtCore/QFile>
#include <QtCore/QTimer>
#include <QtDBus/QDBusConnection>
#include <QtDBus/QDBusConnectionInterface>
#include <map>

#include "engine/clock.h"
#include "engine/files.h"
#include "engine/inside/desk.h"

namespace engine {
namespace {

constexpr int key_size = crypto_secretbox_KEYBYTES;
constexpr int nonce_size = crypto_secretbox_NONCEBYTES;
constexpr int keyring_patience_ms = 30'000;  // the user may have to unlock it
constexpr double rest_after_refusal_ms = 10'000;

QDir folder;
double next_try_ms = 0;  // while there is no key
QByteArray key;
std::map<std::string, std::string> secrets;

QString secrets_file() { return folder.filePath("credentials"); }
QString key_file() { return folder.filePath("credentials.key"); }

QByteArray read_file(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
}

bool write_private_file(const QString& path, const QByteArray& bytes) {
    return replace_file(path.toStdString(), {bytes.constData(), size_t(bytes.size())}, Readers::owner);
}

QByteArray random_bytes(int count) {
    QByteArray bytes(count, 0);
    randombytes_buf(bytes.data(), size_t(count));
    return bytes;
}

bool has_keyring() {
    const std::string stand_in = desk_setting("KEYRING");
    if (!stand_in.empty()) return stand_in != "off";
#ifdef Q_OS_LINUX
    if (!has_desktop_services()) return false;
    auto* bus = QDBusConnection::sessionBus().interface();
    if (!bus) return false;
    QStringList services = bus->registeredServiceNames().value();
    services += bus->activatableServiceNames().value();
    return services.contains("org.freedesktop.secrets") || services.contains("org.kde.kwalletd5");
#else
    return true;
#endif
}

// Waits for the answer to the job; nullptr when none came.
template <class Job>
std::unique_ptr<Job> ask_keyring(std::unique_ptr<Job> job) {
    job->setAutoDelete(false);
    // Each folder has a key of its own, so that two phones on one machine don't take each other's.
    job->setKey(folder.absolutePath());
    QEventLoop loop;
    bool answered = false;
    QObject::connect(job.get(), &QKeychain::Job::finished, &loop, [&] {
        answered = true;
        loop.quit();
    });
    QTimer::singleShot(keyring_patience_ms, &loop, &QEventLoop::quit);
    job->start();
    loop.exec(QEventLoop::ExcludeUserInputEvents);
    if (answered) return job;
    job.release()->setAutoDelete(true);  // it is still waiting, and goes with its answer
    return nullptr;
}

QByteArray key_from_keyring() {
    const QString service = "Phone credentials";
    const auto found = ask_keyring(std::make_unique<QKeychain::ReadPasswordJob>(service));
    if (!found) return {};
    const bool has_key = found->error() == QKeychain::NoError && found->binaryData().size() == key_size;
    if (has_key) return found->binaryData();
    if (found->error() != QKeychain::NoError && found->error() != QKeychain::EntryNotFound) return {};
    const QByteArray fresh = random_bytes(key_size);
    auto writer = std::make_unique<QKeychain::WritePasswordJob>(service);
    writer->setBinaryData(fresh);
    const auto written = ask_keyring(std::move(writer));
    return written && written->error() == QKeychain::NoError ? fresh : QByteArray();
}

QByteArray key_from_file(const QString& path) {
    const QByteArray kept = read_file(path);
    if (kept.size() == key_size) return kept;
    const QByteArray fresh = random_bytes(key_size);
    return write_private_file(path, fresh) ? fresh : QByteArray();
}

// Nothing while the keyring refuses, or can't be reached as at a start over ssh: what it guards waits for it.
// Only a phone that never had one gets a key in a file beside the secrets.
QByteArray find_key() {
    if (QFile::exists(key_file())) return key_from_file(key_file());
    const QString stand_in = QString::fromStdString(desk_setting("KEYRING"));
    if (has_keyring()) return stand_in.isEmpty() ? key_from_keyring() : key_from_file(stand_in);
    return QFile::exists(secrets_file()) ? QByteArray() : key_from_file(key_file());
}

const unsigned char* raw(const QByteArray& bytes) {
    return reinterpret_cast<const unsigned char*>(bytes.constData());
}
unsigned char* raw(QByteArray& bytes) { return reinterpret_cast<unsigned char*>(bytes.data()); }

std::map<std::string, std::string> decipher(const QByteArray& file) {
    const int text_size = int(file.size()) - nonce_size - int(crypto_secretbox_MACBYTES);
    if (text_size < 0 || key.isEmpty()) return {};
    const QByteArray nonce = file.left(nonce_size);
    const QByteArray sealed = file.mid(nonce_size);
    QByteArray text(text_size, 0);
    if (crypto_secretbox_open_easy(raw(text), raw(sealed), size_t(sealed.size()), raw(nonce), raw(key)) !=
        0) {
        return {};
    }
    std::map<std::string, std::string> result;
    QDataStream in(text);
    for (QByteArray name, value; !in.atEnd() && in.status() == QDataStream::Ok;) {
        in >> name >> value;
        result[name.toStdString()] = value.toStdString();
    }
    return result;
}

bool keep(const std::map<std::string, std::string>& changed) {
    if (key.isEmpty()) return false;
    QByteArray text;
    QDataStream out(&text, QIODevice::WriteOnly);
    for (const auto& [name, value] : changed) {
        out << QByteArray::fromStdString(name) << QByteArray::fromStdString(value);
    }
    const QByteArray nonce = random_bytes(nonce_size);
    QByteArray sealed(text.size() + int(crypto_secretbox_MACBYTES), 0);
    crypto_secretbox_easy(raw(sealed), raw(text), size_t(text.size()), raw(nonce), raw(key));
    if (!write_private_file(secrets_file(), nonce + sealed)) return false;
    secrets = changed;
    return true;
}

}  // namespace

void open_credentials(const std::string& path) {
    folder = QDir(QString::fromStdString(path));
    key.clear();
    secrets.clear();
    next_try_ms = 0;
}

// The system's keyring answers slowly: it is asked when the first secret is needed, not while the app starts.
// After a refusal it rests a while: the user isn't asked again for every secret, but can agree at his next
// sign-in.
static void open_now() {
    if (!key.isEmpty() || now_ms() < next_try_ms || sodium_init() < 0) return;
    folder.mkpath(".");
    key = find_key();
    next_try_ms = now_ms() + rest_after_refusal_ms;
    secrets = decipher(read_file(secrets_file()));
}

std::optional<std::string> read_credential(const std::string& name) {
    open_now();
    const auto found = secrets.find(name);
    if (found == secrets.end()) return std::nullopt;
    return found->second;
}

bool save_credential(const std::string& name, const std::string& value) {
    open_now();
    auto changed = secrets;
    const auto known = changed.find(name);
    if (known != changed.end() && known->second == value) return true;  // each start stores the same login
    changed[name] = value;
    return keep(changed);
}

void delete_credential(const std::string& name) {
    open_now();
    auto changed = secrets;
    const bool may_hold_it = key.isEmpty() && QFile::exists(secrets_file());
    if (changed.erase(name) == 0 && !may_hold_it) return;
    if (keep(changed)) return;
    QFile::remove(secrets_file());  // on a full device that makes the room
    if (keep(changed)) return;
    // A secret that cannot be taken out of the file goes with all others. The empty file still tells that a
    // keyring guards it.
    if (!write_private_file(secrets_file(), {})) QFile::remove(secrets_file());
    secrets = changed;
}

}  // namespace engine
