#include "engine/http.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QFile>
#include <QtCore/QPointer>
#include <QtCore/QTimer>
#include <QtNetwork/QNetworkAccessManager>
#include <QtNetwork/QNetworkReply>
#include <QtNetwork/QTcpSocket>

#include <algorithm>
#include <map>
#include <optional>

#include "engine/files.h"

namespace engine {
namespace {

using Phase = HttpEvent::Phase;

// Qt opens six connections to a server, and what is asked beyond them waits. Downloads wait for each other.
// All else finds room at once: a screen that asks each second must not hold it up when the network stalls.
// The managers belong to the application object: Qt's network must be gone before it.
QNetworkAccessManager& manager_for(const HttpRequest& request) {
    constexpr int connections = 6;
    const bool is_download = !request.save_to.empty();
    const QString kind = is_download ? "downloads" : "others";
    QCoreApplication* app = QCoreApplication::instance();
    for (auto* manager : app->findChildren<QNetworkAccessManager*>(kind, Qt::FindDirectChildrenOnly)) {
        const auto running = manager->findChildren<QNetworkReply*>(Qt::FindDirectChildrenOnly).size();
        if (is_download || running < connections) return *manager;
    }
    auto* manager = new QNetworkAccessManager(app);
    manager->setObjectName(kind);
    return *manager;
}

bool network_is_cut = false;
std::function<HttpFate(const HttpRequest&)> fate_in_test;
constexpr const char* unreachable = "The network is unreachable";
constexpr const char* too_large = "The answer is too large";

// Bytes that an address cannot hold are escaped here: Qt would take them for broken UTF-8 and lose them.
QUrl to_url(const std::string& text) {
    QByteArray escaped;
    for (const unsigned char c : text) {
        if (c <= ' ' || c >= 127) {
            escaped += '%' + QByteArray(1, char(c)).toHex().toUpper();
        } else {
            escaped += char(c);
        }
    }
    return QUrl::fromEncoded(escaped);
}

// Qt's own error texts name the address, and the address carries data that must not be shown.
const char* describe(QNetworkReply::NetworkError error) {
    switch (error) {
        case QNetworkReply::ConnectionRefusedError:
            return "The connection was refused";
        case QNetworkReply::HostNotFoundError:
            return "The server was not found";
        case QNetworkReply::SslHandshakeFailedError:
            return "The secure connection failed";
        case QNetworkReply::RemoteHostClosedError:
            return "The connection was closed";
        case QNetworkReply::TooManyRedirectsError:
        case QNetworkReply::InsecureRedirectError:
            return "The server sent the request elsewhere";
        default:
            return "The connection was interrupted";
    }
}

// An answer such as 404 is an error to Qt, but not a failure of the network.
bool is_network_error(QNetworkReply::NetworkError error) {
    const bool told_by_server = (error > 200 && error < 300) || error > 400 ||
                                error == QNetworkReply::ProtocolInvalidOperationError;  // status 400
    return error != QNetworkReply::NoError && !told_by_server;
}

class Transfer : public std::enable_shared_from_this<Transfer> {
  public:
    Transfer(HttpId id, const HttpRequest& request, std::function<void(const HttpEvent&)> on_event)
        : id_(id), request_(request), on_event_(std::move(on_event)) {}

    void start();
    void stop();                                      // without another word to the handler
    void end(const std::string& network_error = {});  // with its last event
    void tell_end();                                  // once a test lets it
    bool is_held() const { return end_.has_value(); }
    void ask_fate() { fate_ = fate_in_test ? fate_in_test(request_) : HttpFate::arrives; }
    bool must_wait() const { return fate_ == HttpFate::waits; }

  private:
    bool is_download() const { return !request_.save_to.empty(); }
    bool is_upload() const { return !request_.body.empty() || !request_.body_file.empty(); }
    bool keeps_file() const { return is_download() && status_ >= 200 && status_ < 300; }
    QNetworkRequest headers() const;
    void watch();
    void heard();
    void begin_reply();
    void read();
    void write(const QByteArray& bytes);
    void tell(Phase phase, const std::string& network_error = {});
    bool is_cut() const;
    void finish();

    HttpId id_;
    HttpRequest request_;
    std::function<void(const HttpEvent&)> on_event_;
    QPointer<QNetworkReply> reply_;
    QObject listening_;  // the receiver of all that we connect
    // Real time, not the engine's clock: a test that turns the clock must not time out a living server.
    QPointer<QTimer> silence_;
    std::unique_ptr<NewFile> target_;
    std::string body_;
    HttpFate fate_ = HttpFate::arrives;
    std::optional<std::string> end_;  // the network error, or "", while a test holds it back
    int status_ = 0;
    double received_ = 0;
    double bytes_ = 0;  // as told: sent, or received
    double estimated_ = 0;
};

std::map<HttpId, std::shared_ptr<Transfer>> transfers;  // in the order of their requests
int probes = 0;

QNetworkRequest Transfer::headers() const {
    QNetworkRequest result(to_url(request_.url));
    // No server knows the next user by what it has left here for the last one.
    result.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
    // A file is kept as the server has it, and its size is known beforehand.
    if (is_download()) result.setRawHeader("Accept-Encoding", "identity");
    if (is_upload()) result.setHeader(QNetworkRequest::ContentTypeHeader, "application/octet-stream");
    for (const auto& [name, value] : request_.headers) {
        result.setRawHeader(QByteArray::fromStdString(name), QByteArray::fromStdString(value));
    }
    return result;
}

void Transfer::start() {
    ask_fate();
    if (network_is_cut || fate_ == HttpFate::unsent) return end(unreachable);
    const QNetworkRequest request = headers();
    const QString scheme = request.url().scheme();
    // Qt would also open files of this device.
    if (!request.url().isValid() || (scheme != "http" && scheme != "https")) return end("Invalid URL !");

    const auto verb = QByteArray::fromStdString(request_.method);
    QNetworkAccessManager& manager = manager_for(request_);
    if (!request_.body_file.empty()) {
        auto source = std::make_unique<QFile>(QString::fromStdString(request_.body_file));
        if (!source->open(QIODevice::ReadOnly)) return end("The file cannot be read");
        estimated_ = double(source->size());
        reply_ = manager.sendCustomRequest(request, verb, source.get());
        source.release()->setParent(reply_);
    } else if (verb == "GET") {
        reply_ = manager.get(request);
    } else {
        estimated_ = double(request_.body.size());
        reply_ = manager.sendCustomRequest(request, verb, QByteArray::fromStdString(request_.body));
    }
    watch();
    if (is_upload()) tell(Phase::began);
}

void Transfer::watch() {
    constexpr qint64 room = 4 << 20;  // a fast server waits for us, not its answer in memory
    reply_->setReadBufferSize(room);
    QObject* here = &listening_;
    QObject::connect(reply_, &QNetworkReply::metaDataChanged, here, [this] { begin_reply(); });
    QObject::connect(reply_, &QNetworkReply::readyRead, here, [this] { read(); });
    QObject::connect(reply_, &QNetworkReply::finished, here, [this] { finish(); });
    QObject::connect(reply_, &QNetworkReply::uploadProgress, here, [this](qint64 sent, qint64 total) {
        heard();
        if (!is_upload() || total <= 0) return;
        bytes_ = double(sent);
        tell(Phase::progress);
    });
    if (request_.timeout_seconds <= 0) return;
    silence_ = new QTimer(reply_);
    silence_->setSingleShot(true);
    silence_->setInterval(int(request_.timeout_seconds * 1000));
    QObject::connect(silence_, &QTimer::timeout, here, [this] { end("Timed out"); });
    silence_->start();
}

// The downloads that wait for their turn behind this one aren't silent either.
void Transfer::heard() {
    if (silence_) silence_->start();
    if (!is_download()) return;
    for (const auto& [id, other] : transfers)
        if (other->is_download() && other->status_ == 0 && other->silence_) other->silence_->start();
}

void Transfer::begin_reply() {
    const int status = reply_->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    const bool goes_elsewhere =
        reply_->header(QNetworkRequest::LocationHeader).isValid() && status / 100 == 3;
    if (status_ != 0 || status < 200 || goes_elsewhere) return;
    status_ = status;
    heard();
    const double length = reply_->header(QNetworkRequest::ContentLengthHeader).toDouble();
    if (length > request_.largest_answer) return end(too_large);
    if (is_upload()) return;
    estimated_ = length;
    tell(Phase::began);
}

void Transfer::read() {
    heard();
    const QByteArray received = reply_->readAll();
    if (received.isEmpty()) return;
    received_ += double(received.size());
    if (received_ > request_.largest_answer) return end(too_large);
    if (!is_download()) body_.append(received.constData(), size_t(received.size()));
    if (keeps_file()) write(received);
    if (is_upload()) return;
    bytes_ = received_;
    tell(Phase::progress);
}

void Transfer::write(const QByteArray& received) {
    if (!target_)
        target_ = std::make_unique<NewFile>(request_.save_to, Readers::anybody, "." + std::to_string(id_));
    target_->write({received.constData(), size_t(received.size())});
}

// Where the status is an error's, Qt tells of that alone, and not always that the answer broke off.
bool Transfer::is_cut() const {
    const double length = reply_->header(QNetworkRequest::ContentLengthHeader).toDouble();
    return status_ >= 400 && !is_download() && double(body_.size()) < length;
}

void Transfer::finish() {
    const auto self = shared_from_this();
    const auto error = reply_->error();
    const int status = reply_->attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
    if (status == 0 || is_network_error(error)) return end(describe(error));
    status_ = status;
    read();
    if (!reply_) return;  // its handler has cancelled it
    if (is_cut()) return end(describe(QNetworkReply::RemoteHostClosedError));
    if (keeps_file()) {
        write({});  // an empty reply is an empty file
        if (!target_->keep()) return end(device_is_full);
    }
    end();
}

void Transfer::tell(Phase phase, const std::string& network_error) {
    const auto self = shared_from_this();  // the handler may cancel this transfer
    HttpEvent event;
    event.phase = phase;
    event.failed = !network_error.empty();
    event.too_large = network_error == too_large;
    event.error = network_error;
    event.status = event.failed ? 0 : status_;
    event.bytes = bytes_;
    event.estimated = estimated_;
    if (phase == Phase::ended && !event.failed) event.body = std::move(body_);
    on_event_(event);
}

void Transfer::end(const std::string& network_error) {
    if (!transfers.contains(id_)) return;
    stop();
    end_ = fate_ == HttpFate::unanswered ? unreachable : network_error;
    if (!must_wait()) tell_end();
}

void Transfer::tell_end() {
    const auto self = shared_from_this();
    if (transfers.erase(id_) > 0) tell(Phase::ended, *end_);
}

void Transfer::stop() {
    target_.reset();  // the old file stays unless this one is kept
    if (!reply_) return;
    QNetworkReply* reply = reply_;
    reply_ = nullptr;
    // Qt's own listeners stay: only they free the connection, of which there are six for each server.
    reply->disconnect(&listening_);
    if (silence_) silence_->stop();
    reply->abort();
    reply->deleteLater();
}

}  // namespace

HttpId http_send(const HttpRequest& request, std::function<void(const HttpEvent&)> on_event) {
    static HttpId last_id = 0;
    const HttpId id = ++last_id;
    transfers[id] = std::make_shared<Transfer>(id, request, std::move(on_event));
    // Starts on the event loop, so that the caller has the id before the first event.
    QTimer::singleShot(0, QCoreApplication::instance(), [id] {
        const auto found = transfers.find(id);
        if (found == transfers.end()) return;
        const auto transfer = found->second;
        transfer->start();
    });
    return id;
}

void http_cancel(HttpId id) {
    const auto found = transfers.find(id);
    if (found == transfers.end()) return;
    const auto transfer = found->second;
    transfers.erase(found);
    transfer->stop();
}

bool http_is_under_way(HttpId id) { return transfers.count(id) != 0; }

int http_pending() {
    return probes + int(std::count_if(transfers.begin(), transfers.end(),
                                      [](const auto& entry) { return !entry.second->is_held(); }));
}

void http_probe(const std::string& host, int port, double ms, std::function<void(bool answers)> done) {
    ++probes;
    auto* socket = new QTcpSocket(QCoreApplication::instance());
    const auto finish = [socket, done = std::move(done)](bool answers) {
        --probes;
        socket->disconnect();
        socket->deleteLater();
        done(answers && !network_is_cut);
    };
    QObject::connect(socket, &QTcpSocket::connected, socket, [finish] { finish(true); });
    QObject::connect(socket, &QTcpSocket::errorOccurred, socket, [finish] { finish(false); });
    QTimer::singleShot(int(ms), socket, [finish] { finish(false); });
    socket->connectToHost(QString::fromStdString(host), quint16(port));
}

void http_cut_network(bool cut) {
    network_is_cut = cut;
    if (!cut) return;
    const auto running = transfers;
    for (const auto& [id, transfer] : running) transfer->end(unreachable);
}

void http_set_fate(std::function<HttpFate(const HttpRequest&)> fate, bool newest_first) {
    fate_in_test = std::move(fate);
    std::vector<std::shared_ptr<Transfer>> free;
    for (const auto& [id, transfer] : transfers) {
        if (!transfer->is_held()) continue;
        transfer->ask_fate();
        if (!transfer->must_wait()) free.push_back(transfer);
    }
    if (newest_first) std::reverse(free.begin(), free.end());
    for (const auto& transfer : free) transfer->tell_end();  // which may cancel another one
}

}  // namespace engine
