// What the phone is measured against: an empty window of the same size. Prints a line when it has been drawn.
#include <QtGui/QGuiApplication>
#include <QtQuick/QQuickWindow>
#include <cstdio>
#include <cstdlib>

int main(int argc, char** argv) {
    QGuiApplication app(argc, argv);
    QQuickWindow window;
    window.resize(480, 1040);
    QObject::connect(
        &window, &QQuickWindow::frameSwapped, &window,
        [] {
            std::puts("drawn");
            std::fflush(stdout);
            std::_Exit(0);
        },
        Qt::QueuedConnection);
    window.show();
    return app.exec();
}
