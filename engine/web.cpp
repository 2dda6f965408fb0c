#include "engine/web.h"

#include <QtCore/QCoreApplication>
#include <QtCore/QDir>
#include <QtQml/QQmlComponent>
#include <QtQml/QQmlEngine>

#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <memory>

#include "engine/clock.h"
#include "engine/inside/node.h"
#include "engine/inside/qml.h"

namespace engine {
namespace {

// Without its plug-in the web view stays empty and says nothing.
bool has_web_engine() {
    for (const QString& folder : QCoreApplication::libraryPaths())
        if (!QDir(folder + "/webview").isEmpty()) return true;
    return false;
}

// What pages know their visitor by: cookies, storage and cache, all of it in memory.
using Visitor = std::shared_ptr<QObject>;
Visitor& present_visitor() {
    static auto& visitor = *new Visitor;
    return visitor;
}

Visitor new_visitor() {
    QQmlComponent profile(&qml());
    profile.setData("import QtWebEngine\nWebEngineProfile { offTheRecord: true }", {});
    QObject* made = profile.create();
    if (!made) return nullptr;
    return {made, [](QObject* gone) { gone->deleteLater(); }};  // after its last page
}

// The web engine starts with its first page: it costs more than everything else of the app's start.
QQuickItem* new_page(QObject* owner) {
    if (!has_web_engine()) return nullptr;
    wait_for_fonts();  // it writes into the environment, which their thread reads
    static auto* component = new QQmlComponent(&qml(), QUrl("qrc:/phone/qml/web.qml"));
    if (component->isError()) return nullptr;
    return qobject_cast<QQuickItem*>(
        component->createWithInitialProperties({{"owner", QVariant::fromValue(owner)}}));
}

void return_free_memory() {
#ifdef __GLIBC__
    malloc_trim(0);
#endif
}

// Hears the page and goes with it.
class PageOwner : public QObject {
    Q_OBJECT
  public:
    PageOwner(QQuickItem* item, AddressListener listener, std::string notice)
        : QObject(item), item_(item), listener_(std::move(listener)), notice_(std::move(notice)) {
        connect(stage_item(), &QQuickItem::scaleChanged, this, &PageOwner::fit);
    }
    // A page takes as much memory as all of the app, and leaves it in pieces.
    ~PageOwner() override { timer_start(1000, return_free_memory); }

    void load(const QUrl& address) {
        address_ = address;
        if (address.isEmpty()) return;
        hide_notice();
        if (!page_) begin_page();
        if (!page_) return show_notice();
        fit();
        loading_ = true;
        page_->setProperty("url", address);
        loading_ = false;
    }
    // Pages have the window's own size: scaled with the rest of the stage, they don't fill their place.
    void fit() {
        if (!page_) return;
        const double scale = stage_item()->scale();
        page_->setTransformOrigin(QQuickItem::TopLeft);
        page_->setScale(1 / scale);
        page_->setSize(item_->size() * scale);
    }
    QUrl address() const { return address_; }

    Object self;

    Q_INVOKABLE void page_starts(const QUrl& address) {
        if (address != announced_)
            tell(address);
        else if (address == refused_)
            stop();
        announced_.clear();
        started_ = address;
    }
    // A page that a listener let pass may come under another address, or move within itself.
    Q_INVOKABLE void address_changed(const QUrl& address) {
        if (loading_ || address.isEmpty() || address == started_) return;
        announced_ = address;
        tell(address);
    }
    Q_INVOKABLE void page_failed(const QUrl& address) {
        if (address != refused_) show_notice();
    }

  private:
    void begin_page() {
        page_ = new_page(this);
        if (!page_) return;
        page_->setParentItem(item_);
        page_->setParent(item_);
        if (!present_visitor()) present_visitor() = new_visitor();
        visitor_ = present_visitor();
        if (!visitor_) return;
        for (QQuickItem* view : page_->childItems())
            view->setProperty("profile", QVariant::fromValue(visitor_.get()));
    }
    void tell(const QUrl& address) {
        address_ = address;
        refused_.clear();
        if (!self) return;                // removed, and the page not yet gone
        const auto listener = listener_;  // it may remove the page
        const bool may_load = !listener || listener(address.toString(QUrl::FullyEncoded).toStdString());
        if (may_load || !self) return;
        refused_ = address;
        stop();
    }
    void stop() {
        if (page_) QMetaObject::invokeMethod(page_, "stop");
    }
    void show_notice() {
        hide_notice();
        const double width = item_->width(), height = item_->height();
        notice_box_ =
            make_shape({self, width / 2, height / 2, width, height}, {.fill = {0.961, 0.969, 0.98, 1}});
        LabelLook text{.font = {"", true, 16}, .color = {0.078, 0.094, 0.122, 1}};
        make_label({notice_box_, width / 2, height / 2 - 14, width - 48, 44}, notice_, text);
        text.font = {"", false, 13};
        text.color = {0.4, 0.439, 0.522, 1};
        make_label({notice_box_, width / 2, height / 2 + 18, width - 48, 20}, bytes(address_.host()), text);
    }
    void hide_notice() { notice_box_.remove(); }

    QQuickItem* item_;
    QQuickItem* page_ = nullptr;
    Visitor visitor_;
    AddressListener listener_;
    std::string notice_;
    Object notice_box_;
    QUrl address_, announced_, started_, refused_;
    bool loading_ = false;
};

class WebNode : public Node {
  public:
    WebNode(Touchable<QQuickItem>* item, PageOwner* page) : Node(item, Kind::web), page_(page) {
        item->belong_to(*this);
    }
    void resized() override { page_->fit(); }
    void turn_back() override { turn_back_wholly(); }
    void set_text(const std::string& address) override { page_->load(QUrl(qt(address))); }
    std::string text() const override { return page_->address().toString(QUrl::FullyEncoded).toStdString(); }

  private:
    PageOwner* page_;
};

}  // namespace

Object make_web(const Place& place, const std::string& address, AddressListener listener,
                const std::string& notice) {
    auto* item = new Touchable<QQuickItem>;
    item->setClip(true);
    auto* page = new PageOwner(item, std::move(listener), notice);
    Object web = enter(std::make_unique<WebNode>(item, page), place);
    page->self = web;
    web.set_text(address);
    return web;
}

void forget_web_visits() { present_visitor().reset(); }

}  // namespace engine

#include "web.moc"
