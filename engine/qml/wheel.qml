import QtQuick
import Phone

// A column of texts that turns and settles with one of them in the middle.
ListView {
    id: wheel

    required property var owner  // hears where the wheel stands
    property color ink
    property color band
    property font face
    property real bandRadius
    property int align
    readonly property real row: 44

    function turn(index, at_once) {
        currentIndex = index
        if (at_once) positionViewAtIndex(index, ListView.SnapPosition)
    }
    onCurrentIndexChanged: if (owner) owner.turned_to(currentIndex)

    clip: true
    snapMode: ListView.SnapToItem
    boundsBehavior: Flickable.StopAtBounds  // from beyond its ends it may come back to the next row
    highlightRangeMode: ListView.StrictlyEnforceRange
    preferredHighlightBegin: (height - row) / 2
    preferredHighlightEnd: (height + row) / 2
    highlightMoveDuration: 120
    highlight: Box {
        color: wheel.band
        radius: wheel.bandRadius
    }

    delegate: Item {
        id: entry
        required property string modelData
        required property int index
        // How far from the middle, in rows.
        readonly property real away: Math.abs(y + height / 2 - wheel.contentY - wheel.height / 2) / wheel.row

        width: wheel.width
        height: wheel.row

        Text {
            anchors.fill: parent
            anchors.margins: 8
            text: entry.modelData
            textFormat: Text.PlainText
            font: wheel.face
            color: wheel.ink
            opacity: Math.max(0.15, 1 - entry.away * 0.35)
            scale: Math.max(0.7, 1 - entry.away * 0.1)
            horizontalAlignment: wheel.align
            verticalAlignment: Text.AlignVCenter
            elide: Text.ElideRight
        }
        MouseArea {  // takes the press, so that a drag turns the wheel and doesn't scroll what holds it
            anchors.fill: parent
            onClicked: entry.ListView.view.currentIndex = entry.index
        }
    }
}
