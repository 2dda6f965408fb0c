#include "engine/location.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QDateTime>
#include <QtCore/QFile>
#include <QtCore/QPointer>
#include <QtPositioning/QGeoPositionInfoSource>
#include <QtPositioning/QNmeaPositionInfoSource>
#include <algorithm>
#include <utility>

#include "engine/clock.h"
#include "engine/inside/desk.h"
#include "engine/window.h"

namespace engine {
namespace {

constexpr double still_position_every_ms = 5000;

std::function<void(const LocationEvent&)> listener;
QPointer<QGeoPositionInfoSource> receiver;
QGeoPositionInfo last_report;
TimerId still_timer = 0, silence = 0;
LocationEvent latest;
StillReceiver still_receiver = StillReceiver::talks;

void tell(const LocationEvent& event) {
    const auto call = listener;  // it may stop the reports
    if (call) call(event);
}

// ---- a receiver that falls silent. Many report nothing while nothing changes, but all of them tell where
// they are when they begin: so one that is silent begins anew before it is given up.

constexpr double patience_ms = 15000;  // before it is asked, and for its answer

void ask_again() {
    constexpr double pause_ms = 1000;  // what begins while its end is still under way may end with it
    const bool is_at_desk = !receiver || qobject_cast<QNmeaPositionInfoSource*>(receiver);
    if (is_at_desk && still_receiver == StillReceiver::silent) return;
    if (is_at_desk) return push_location(LocationEvent(latest));  // also where a journey has ended
    receiver->stopUpdates();
    timer_start(pause_ms, [asked = receiver] {
        if (asked) asked->startUpdates();
    });
}

void expect_position() {
    timer_cancel(silence);
    silence = timer_start(patience_ms, [] {
        silence = timer_start(patience_ms, [] { tell({.error = "The receiver is silent"}); });
        ask_again();
    });
}

const char* describe(QGeoPositionInfoSource::Error error) {
    switch (error) {
        case QGeoPositionInfoSource::AccessError:
            return "The app may not read the location";
        case QGeoPositionInfoSource::ClosedError:
            return "The location is switched off";
        case QGeoPositionInfoSource::UpdateTimeoutError:
            return "No position was found in time";
        default:
            return "The location is not available";
    }
}

// By the receiver's clock, which may be another than the phone's: whose reports follow each other lives now.
double age_of(const QGeoPositionInfo& info) {
    static QDateTime told;
    constexpr qint64 longest_pause_s = 60;
    const QDateTime before = std::exchange(told, info.timestamp());
    if (!info.timestamp().isValid()) return 0;
    const qint64 pause = before.isValid() ? before.secsTo(info.timestamp()) : -1;
    if (pause >= 0 && pause <= longest_pause_s) return 0;
    return std::max(0.0, double(info.timestamp().secsTo(QDateTime::currentDateTimeUtc())));
}

void report(const QGeoPositionInfo& info) {
    static double heading = 0;  // a receiver that stands still tells none: the last one holds
    if (!info.isValid()) return;
    // A receiver that starts may repeat its last report, also where it receives nothing.
    if (info.timestamp().isValid() && info == last_report) return;
    last_report = info;
    if (info.hasAttribute(QGeoPositionInfo::Direction)) heading = info.attribute(QGeoPositionInfo::Direction);
    constexpr auto accuracy = QGeoPositionInfo::HorizontalAccuracy;
    push_location({info.coordinate().latitude(), info.coordinate().longitude(), heading, "",
                   info.hasAttribute(accuracy) ? info.attribute(accuracy) : 0, age_of(info)});
}

QGeoPositionInfoSource* open_track(const QString& path) {
    auto* source =
        new QNmeaPositionInfoSource(QNmeaPositionInfoSource::SimulationMode, QCoreApplication::instance());
    auto* file = new QFile(path, source);
    if (!file->open(QIODevice::ReadOnly)) qWarning("PHONE_LOCATION: the track cannot be read");
    source->setDevice(file);
    return source;
}

// Reports the place again and again, as a receiver does; a test may move it.
void stay_at(const LocationEvent& place) {
    post([place] { push_location(place); });
    still_timer = timer_start(
        still_position_every_ms, [] { push_location(LocationEvent(latest)); }, 0);
}

void listen_to(QGeoPositionInfoSource* source) {
    receiver = source;
    if (!source) return;
    QObject::connect(source, &QGeoPositionInfoSource::positionUpdated, source, report);
    QObject::connect(source, &QGeoPositionInfoSource::errorOccurred, source, [](auto error) {
        if (error != QGeoPositionInfoSource::NoError) push_location({0, 0, 0, describe(error)});
    });
    source->startUpdates();
}

}  // namespace

void location_start(std::function<void(const LocationEvent&)> on_event) {
    location_stop();
    listener = std::move(on_event);
    const QString setting = QString::fromStdString(desk_setting("LOCATION"));
    if (setting == "none") return;
    if (setting.isEmpty()) {
        // Finding the receiver takes a while.
        return once_drawn([] {
            if (listener)
                listen_to(QGeoPositionInfoSource::createDefaultSource(QCoreApplication::instance()));
        });
    }
    bool is_latitude = false, is_longitude = false;
    const double latitude = setting.section(',', 0, 0).toDouble(&is_latitude);
    const double longitude = setting.section(',', 1, 1).toDouble(&is_longitude);
    if (is_latitude && is_longitude) return stay_at({latitude, longitude, 0, ""});
    listen_to(open_track(setting));
}

void location_stop() {
    listener = nullptr;
    timer_cancel(std::exchange(still_timer, 0));
    timer_cancel(std::exchange(silence, 0));
    if (receiver) receiver->deleteLater();
    receiver = nullptr;
    last_report = {};
}

void push_location(const LocationEvent& event) {
    latest = event;
    event.error.empty() ? expect_position() : timer_cancel(silence);
    tell(event);
}

void set_still_receiver(StillReceiver habit) {
    still_receiver = habit;
    habit == StillReceiver::talks ? timer_resume(still_timer) : timer_pause(still_timer);
}

}  // namespace engine
