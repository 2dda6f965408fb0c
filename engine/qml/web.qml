import QtQuick
import QtWebView

WebView {
    id: page

    // Told of every address: before a page loads, and when the page changes its own address.
    required property var owner

    onLoadingChanged: function (request) {
        if (request.status === WebView.LoadStartedStatus) owner.page_starts(request.url)
        if (request.status === WebView.LoadFailedStatus) owner.page_failed(request.url)
    }
    onUrlChanged: owner.address_changed(page.url)
}
