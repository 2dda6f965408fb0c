#include "engine/window.h"

#include <cstdio>
#include <cstdlib>
#include <map>

#ifdef __linux__
#include <unistd.h>
#endif
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <QtCore/QDir>
#include <QtCore/QEventLoop>
#include <QtCore/QStandardPaths>
#include <QtCore/QTimer>
#include <QtGui/QGuiApplication>
#include <QtGui/QInputMethodEvent>
#include <QtGui/QPointingDevice>
#include <QtGui/QScreen>
#include <QtQml/QQmlEngine>

#include "engine/clock.h"
#include "engine/http.h"
#include "engine/input.h"
#include "engine/inside/direction.h"
#include "engine/inside/form.h"
#include "engine/inside/node.h"
#include "engine/inside/pictures.h"
#include "engine/inside/qml.h"
#include "engine/inside/qt_private.h"

// A static library keeps its resources only when somebody names them.
static void add_looks() { Q_INIT_RESOURCE(looks); }

namespace engine {
namespace {

// Some people tap twice by habit. The second tap is dropped if the first one has changed the view: it would
// press a button that has just appeared, and that one might pay.
class DoubleTap {
  public:
    void view_changed() { is_other_view_ = true; }
    bool swallows(const QPointerEvent& event) {
        if (event.isEndEvent()) return std::exchange(swallowing_, false);
        if (!event.isBeginEvent()) return swallowing_;
        constexpr double near = 40, soon_ms = 300;
        const QPointF at = event.points().first().scenePosition();
        const bool is_second =
            event.timestamp() < before_ms_ + soon_ms && QLineF(before_, at).length() < near;
        swallowing_ = is_second && (is_other_view_ || last_touched_has_gone());
        is_other_view_ = swallowing_;
        if (!swallowing_) forget_last_touched();
        before_ = at;
        before_ms_ = event.timestamp();
        return swallowing_;
    }

  private:
    QPointF before_;
    quint64 before_ms_ = 0;
    bool is_other_view_ = false, swallowing_ = false;
};

class PhoneWindow : public QQuickWindow {
  public:
    std::function<bool(const Key&)> key_listener;
    DoubleTap double_tap;

  protected:
    void mouseReleaseEvent(QMouseEvent* e) override {
        QQuickWindow::mouseReleaseEvent(e);
        finger_lifted(0, e->scenePosition());
    }
    void keyPressEvent(QKeyEvent* e) override {
        if (hears(e, true)) return;
        const bool is_free = !activeFocusItem() || activeFocusItem() == contentItem();
        const bool goes_back = e->key() == Qt::Key_Backtab;
        if (is_free && (goes_back || e->key() == Qt::Key_Tab)) return go_to_next_stop(goes_back);
        if (is_free && is_enter(*e)) return e->isAutoRepeat() ? void() : press_framed_control();
        QQuickWindow::keyPressEvent(e);
    }
    void keyReleaseEvent(QKeyEvent* e) override {
        if (!hears(e, false)) QQuickWindow::keyReleaseEvent(e);
    }
    bool event(QEvent* e) override {
        const bool by_finger = e->isPointerEvent() && e->spontaneous();  // not finger 0 of touch_screen()
        if (by_finger && double_tap.swallows(*static_cast<QPointerEvent*>(e))) {
            e->accept();
            return true;
        }
        const bool done = QQuickWindow::event(e);
        if (e->type() == QEvent::TouchEnd || e->type() == QEvent::TouchUpdate)
            for (const QEventPoint& point : static_cast<QTouchEvent*>(e)->points())
                if (point.state() == QEventPoint::Released) finger_lifted(point.id(), point.scenePosition());
        return done;
    }

  private:
    static bool is_enter(const QKeyEvent& e) { return e.key() == Qt::Key_Return || e.key() == Qt::Key_Enter; }
    static std::string name_of(int key) {
        if (key == Qt::Key_Back || key == Qt::Key_Escape) return "back";
        if (key == Qt::Key_Left) return "left";
        return {};
    }
    bool hears(QKeyEvent* e, bool down) {
        const std::string name = name_of(e->key());
        if (name.empty() || !key_listener) return false;
        // The arrow moves the cursor while somebody types.
        if (name == "left" && activeFocusItem() &&
            activeFocusItem()->flags() & QQuickItem::ItemAcceptsInputMethod)
            return false;
        const bool is_held = down && e->isAutoRepeat();  // it would go back through all screens
        return is_held || key_listener({name, down});
    }
};

// Never taken apart: at the end of the program the window system goes first, whatever order statics have.
struct Phone {
    std::unique_ptr<QGuiApplication> app;
    std::unique_ptr<QQmlEngine> qml;
    std::unique_ptr<PhoneWindow> window;
    QQuickItem* frame = nullptr;  // the content area, scaled into the window
    Object stage, overlay;
    WindowOptions options;
    bool off_screen = false;
    int frames = 0;
    std::string kept_picture;
    TimerId picture_timer = 0;
    std::function<void(bool)> background_listener;
    bool is_in_background = false;
};
Phone& phone = *new Phone;

bool has_display() {
    return qEnvironmentVariableIsSet("DISPLAY") || qEnvironmentVariableIsSet("WAYLAND_DISPLAY");
}

bool has_graphics_card() {
    return !QDir("/dev/dri").entryList({"renderD*"}, QDir::System).isEmpty() ||
           !QDir("/dev").entryList({"nvidia*"}, QDir::System | QDir::Dirs).isEmpty();
}

void prefer(const char* setting, const char* value) {
    if (!qEnvironmentVariableIsSet(setting)) qputenv(setting, value);
}

// What the libraries for sounds, web pages and lists read from there.
void choose_drivers() {
    prefer("QT_QUICK_FLICKABLE_WHEEL_DECELERATION", "1500");  // a mouse turns lists as far in all releases
    prefer("ALSOFT_LOGLEVEL", "0");  // a machine without a sound card is no reason for complaints
#ifdef Q_OS_LINUX
    if (!QFile::exists("/dev/snd")) prefer("ALSOFT_DRIVERS", "pulse");
    if (geteuid() == 0) prefer("QTWEBENGINE_DISABLE_SANDBOX", "1");  // pages don't show as root otherwise
#endif
}

// Where a processor has to draw, it does so itself: emulating a graphics card for it takes it forty times as
// long, and hundreds of megabytes. Whatever the person has set himself holds.
void choose_platform() {
    bool draws_itself = false;
#ifdef Q_OS_LINUX
    if (!has_display()) prefer("QT_QPA_PLATFORM", "offscreen");
    draws_itself = !has_graphics_card() && !qEnvironmentVariableIsSet("QSG_RHI_BACKEND");
#endif
    phone.off_screen = qgetenv("QT_QPA_PLATFORM").startsWith("offscreen");
    if (!draws_itself && !phone.off_screen) return;
    prefer("QT_QUICK_BACKEND", "software");
    prefer("QT_QPA_UPDATE_IDLE_TIME", "2");  // ms from a change to its frame; what moves has one beat anyway
    if (qgetenv("QT_QUICK_BACKEND") == "software") prefer("QT_XCB_GL_INTEGRATION", "none");
}

// Pictures come and go: what they leave goes back to the system instead of lying between what stays. A few
// megabytes are kept for the next screen, which would wait for new ones.
void keep_little_free_memory() {
#ifdef __GLIBC__
    constexpr int threshold = 4 << 20;  // a fixed one: by itself it would grow with the pictures
    mallopt(M_MMAP_THRESHOLD, threshold);
    mallopt(M_TRIM_THRESHOLD, threshold);
#endif
}

void fit_content() {
    const double w = phone.options.width, h = phone.options.height;
    const double scale = std::min(phone.window->width() / w, phone.window->height() / h);
    phone.frame->setScale(scale);
    phone.frame->setPosition(
        QPointF((phone.window->width() - w * scale) / 2, (phone.window->height() - h * scale) / 2));
    pictures_rescaled();
}

QSize window_size() {
    const WindowOptions& o = phone.options;
    const QByteArrayList chosen = qgetenv("PHONE_WINDOW").split('x');  // "360x640": another phone's screen
    if (chosen.size() == 2) return {chosen[0].toInt(), chosen[1].toInt()};
    const QSize content(int(o.width), int(o.height));
    if (phone.off_screen) return content;
    const QSize room = QGuiApplication::primaryScreen()->availableSize() * 0.94;
    return room.height() >= content.height() ? content : content.scaled(room, Qt::KeepAspectRatio);
}

Object make_layer() {
    auto item = std::make_unique<QQuickItem>(phone.frame);
    item->setSize(QSizeF(phone.options.width, phone.options.height));
    auto node = std::make_unique<Node>(item.release(), Kind::group);
    node->anchor_x = node->anchor_y = 0;
    node->is_mirrored = phone.options.from_right;
    return enter(std::move(node), {{}, 0, 0, phone.options.width, phone.options.height, 0, 0});
}

void renew_kept_picture() {
    if (phone.kept_picture.empty() || phone.picture_timer) return;
    phone.picture_timer = timer_start(120, [] {
        phone.picture_timer = 0;
        save_picture(phone.kept_picture);
    });
}

void watch_window() {
    const auto refit = [] { fit_content(); };
    QObject::connect(phone.window.get(), &QQuickWindow::widthChanged, refit);
    QObject::connect(phone.window.get(), &QQuickWindow::heightChanged, refit);
    QObject::connect(
        phone.window.get(), &QQuickWindow::frameSwapped, phone.window.get(),
        [] {
            ++phone.frames;
            renew_kept_picture();
        },
        Qt::QueuedConnection);
    QObject::connect(
        phone.app.get(), &QGuiApplication::applicationStateChanged, [](Qt::ApplicationState state) {
            const bool away = state == Qt::ApplicationSuspended || state == Qt::ApplicationHidden;
            if (away != phone.is_in_background) send_to_background(away);
        });
}

const QPointingDevice* touch_device() {
    static const QPointingDevice* device = nullptr;
    if (device) return device;
    device = new QPointingDevice("phone screen", 77, QInputDevice::DeviceType::TouchScreen,
                                 QPointingDevice::PointerType::Finger,
                                 QInputDevice::Capability::Position | QInputDevice::Capability::Area, 10, 0);
    QWindowSystemInterface::registerInputDevice(device);  // events of others are dropped
    return device;
}

}  // namespace

QQuickItem* stage_item() { return phone.frame; }
bool is_stage_mirrored() { return phone.options.from_right; }
double window_scale() {
    return phone.frame ? phone.frame->scale() * phone.window->effectiveDevicePixelRatio() : 1;
}
void view_changed() { phone.window->double_tap.view_changed(); }
// Only wheels and web pages are made of QML: it starts with the first of them.
QQmlEngine& qml() {
    if (!phone.qml) phone.qml = std::make_unique<QQmlEngine>();
    return *phone.qml;
}

void start(const WindowOptions& options, int argc, char** argv) {
    static char name[] = "phone";
    static char* only_name[] = {name, nullptr};
    static int count = std::max(argc, 1);
    phone.options = options;
    // The environment is written here and nowhere else, while there is no other thread: one that reads it at
    // the same time can crash.
    choose_platform();
    choose_drivers();
    keep_little_free_memory();
    read_fonts_beside();
    QCoreApplication::setAttribute(Qt::AA_ShareOpenGLContexts);  // web pages need it, whenever they come
    phone.app = std::make_unique<QGuiApplication>(count, argc == 0 ? only_name : argv);

    QGuiApplication::setFont(QFont(own_family));  // every text begins with it, and would look for another one

    add_looks();
    phone.window = std::make_unique<PhoneWindow>();
    phone.window->setTitle(qt(options.title));
    phone.window->resize(window_size());
    phone.frame = new QQuickItem(phone.window->contentItem());
    phone.frame->setSize(QSizeF(options.width, options.height));
    if (options.from_right) mirror(phone.frame);
    phone.frame->setTransformOrigin(options.from_right ? QQuickItem::TopRight : QQuickItem::TopLeft);
    phone.stage = make_layer();
    phone.overlay = make_layer();
    fit_content();
    watch_window();
    phone.window->show();
    if (phone.off_screen) phone.window->requestActivate();
}

// Threads of the web engine may still be at work: the program ends without being taken apart under them.
// Whatever the app keeps has been written by then.
[[noreturn]] static void end_program(int code) {
    std::fflush(nullptr);
    std::_Exit(code);
}
void run() { end_program(phone.app->exec()); }
void quit(int code) {
    post([code] { end_program(code); });
}

std::string private_folder(const std::string& app) {
    return bytes(QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation)) + "/" + app;
}
Size content_size() { return {phone.options.width, phone.options.height}; }
Edges window_edges() {
    const double scale = phone.frame->scale(), left = -phone.frame->x() / scale,
                 top = -phone.frame->y() / scale;
    return {left, top, left + phone.window->width() / scale, top + phone.window->height() / scale};
}
double pixels_per_unit() { return window_scale(); }

QRectF drawn_area(const QRectF& units) {
    if (units.isEmpty() || units_are_pixels()) return units;
    const double pixel = 1.001 / window_scale();  // a little more, so that rounding never loses it
    return {units.topLeft(), units.size().expandedTo(QSizeF(pixel, pixel))};
}
Object stage() { return phone.stage; }
Object overlay() { return phone.overlay; }
void set_background(Color color) { phone.window->setColor(qt(color)); }

void on_key(std::function<bool(const Key&)> listener) { phone.window->key_listener = std::move(listener); }
void on_background(std::function<void(bool)> listener) { phone.background_listener = std::move(listener); }
bool is_in_background() { return phone.is_in_background; }

bool save_picture(const std::string& file, double scale) {
    QImage picture = phone.window->grabWindow();
    if (scale != 1)
        picture = picture.scaled(picture.size() * scale, Qt::KeepAspectRatio, Qt::SmoothTransformation);
    return save_image(picture, "PNG", file);
}

void keep_picture(const std::string& file) {
    phone.kept_picture = file;
    renew_kept_picture();
}

int frames_drawn() { return phone.frames; }
void once_drawn(std::function<void()> work) {
    if (phone.frames > 0) return post(std::move(work));
    QObject::connect(phone.window.get(), &QQuickWindow::frameSwapped, phone.window.get(), std::move(work),
                     Qt::ConnectionType(Qt::QueuedConnection | Qt::SingleShotConnection));
}

void touch_screen(Touch::Phase phase, double x, double y, int finger) {
    const QPointF at = phone.frame->mapToScene(QPointF(x, y));
    using Phase = Touch::Phase;
    if (finger == 0) {
        const bool up = phase == Phase::ended || phase == Phase::cancelled;
        const auto type = phase == Phase::began   ? QEvent::MouseButtonPress
                          : phase == Phase::moved ? QEvent::MouseMove
                                                  : QEvent::MouseButtonRelease;
        const auto button = phase == Phase::moved ? Qt::NoButton : Qt::LeftButton;
        QMouseEvent event(type, at, phone.window->mapToGlobal(at), button, up ? Qt::NoButton : Qt::LeftButton,
                          Qt::NoModifier);
        event.setTimestamp(quint64(now_ms()));
        QCoreApplication::sendEvent(phone.window.get(), &event);
        return;
    }
    static QMap<int, QPointF> down;
    down[finger] = at;
    const double density = phone.window->devicePixelRatio();  // fingers are told in pixels of the screen
    QList<QWindowSystemInterface::TouchPoint> points;
    for (auto point = down.begin(); point != down.end(); ++point) {
        QWindowSystemInterface::TouchPoint p;
        p.id = point.key();
        p.area = QRectF(phone.window->mapToGlobal(point.value()) * density, QSizeF(1, 1));
        p.state = point.key() != finger   ? QEventPoint::Stationary
                  : phase == Phase::began ? QEventPoint::Pressed
                  : phase == Phase::moved ? QEventPoint::Updated
                                          : QEventPoint::Released;
        points.append(p);
    }
    if (phase == Phase::ended || phase == Phase::cancelled) down.remove(finger);
    QWindowSystemInterface::handleTouchEvent(phone.window.get(), ulong(now_ms()), touch_device(), points);
    QWindowSystemInterface::flushWindowSystemEvents();
}

void type_text(const std::string& text, bool unfinished) {
    QQuickItem* field = phone.window->activeFocusItem();
    if (!field) return;
    QInputMethodEvent event(unfinished ? qt(text) : QString(), {});
    if (!unfinished) event.setCommitString(qt(text));
    QCoreApplication::sendEvent(field, &event);
}

void press_key(const std::string& name) {
    static const std::map<std::string, Qt::Key> keys{{"back", Qt::Key_Back},
                                                     {"left", Qt::Key_Left},
                                                     {"enter", Qt::Key_Return},
                                                     {"tab", Qt::Key_Tab},
                                                     {"back tab", Qt::Key_Backtab}};
    const Qt::Key key = keys.at(name);
    static quint64 at_ms = 0;
    at_ms += 1000;
    for (const auto type : {QEvent::KeyPress, QEvent::KeyRelease}) {
        QKeyEvent event(type, key, Qt::NoModifier, name == "enter" ? "\r" : "");
        event.setTimestamp(at_ms);
        QCoreApplication::sendEvent(phone.window.get(), &event);
    }
}

void send_to_background(bool suspended) {
    phone.is_in_background = suspended;
    if (phone.background_listener) phone.background_listener(suspended);
}

void use_other_window(bool other) {
    static QWindow* const other_window = new QWindow;
    QWindow* const used = other ? other_window : phone.window.get();
    used->show();
    used->requestActivate();
    QCoreApplication::processEvents();
}

void pump(double ms) {
    QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    if (ms <= 0) return QCoreApplication::processEvents();
    QEventLoop loop;
    QTimer::singleShot(int(ms), Qt::PreciseTimer, &loop, &QEventLoop::quit);
    loop.exec();
}

}  // namespace engine
