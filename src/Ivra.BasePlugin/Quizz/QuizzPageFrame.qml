pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Framework.UI

// One page with its way in and out. The next page waits here unseen, so that its pictures are ready when it is turned to.
Item {
    id: root
    required property QuizzPageViewModelBase viewModel
    required property QuizzLook colors
    property int direction: 0
    property real radius: 0
    property bool wasCurrent: false
    readonly property bool isCurrent: viewModel.isCurrent
    readonly property QuizzVideoPageViewModel video: viewModel as QuizzVideoPageViewModel
    // What people do on each kind of page. The others have only what stands here.
    readonly property var views: ({
        QuizzInfoPageViewModel: "QuizzInfoView",
        QuizzQuestionPageViewModel: "QuizzAnswersView",
        QuizzOrderPageViewModel: "QuizzAnswersView",
        QuizzDocumentPageViewModel: "QuizzDocumentView",
        QuizzNumericSliderPageViewModel: "QuizzSliderView",
        QuizzLabelSliderPageViewModel: "QuizzSliderView",
        QuizzImageSliderPageViewModel: "QuizzImageSliderView",
        QuizzSummaryPageViewModel: "QuizzSummaryView",
        QuizzScoresResultPageViewModel: "QuizzScoresResultView"
    })
    signal gone

    function arrive(isFirst: bool) {
        leaving.stop()
        wasCurrent = true
        if (isFirst) return
        opacity = 0
        arriving.start()
    }
    onIsCurrentChanged: {
        if (isCurrent) return arrive(false)
        arriving.stop()
        leaving.start()
    }
    Component.onCompleted: if (isCurrent) arrive(direction === 0)

    visible: wasCurrent
    enabled: isCurrent
    z: isCurrent ? 1 : 0

    SequentialAnimation {
        id: arriving
        PauseAnimation { duration: Style.quick / 2 }
        ParallelAnimation {
            NumberAnimation { target: root; property: "opacity"; to: 1; duration: Style.normal; easing.type: Style.easing }
            NumberAnimation { target: shift; property: "x"; from: 60 * root.direction; to: 0; duration: Style.normal; easing.type: Style.easing }
        }
    }
    ParallelAnimation {
        id: leaving
        onFinished: root.gone()
        NumberAnimation { target: root; property: "opacity"; to: 0; duration: root.direction === 0 ? Style.slow : Style.quick }
        NumberAnimation { target: shift; property: "x"; to: -60 * root.direction; duration: Style.quick }
    }
    transform: Translate { id: shift }

    QuizzFilm {
        anchors.fill: parent
        visible: root.video !== null
        film: root.video ? root.viewModel.film : null
        isMissing: root.video !== null && !root.video.hasContent
        colors: root.colors
        radius: root.radius
    }
    Item {
        x: Style.gapXL; y: 72
        width: root.width - 2 * x; height: 384
        visible: root.video === null

        OneSideViewbox {
            width: root.viewModel.hasSideVisual ? parent.width * 0.62 : parent.width
            height: parent.height
            spacing: 20

            Label {
                objectName: "label"
                height: root.viewModel.showLabel ? implicitHeight : 0
                visible: root.viewModel.showLabel
                horizontalAlignment: Text.AlignHCenter
                text: root.viewModel.label
                font: content.view === "" || content.view === "QuizzScoresResultView" ? Style.display : Style.title
                color: root.colors.text
                wrapMode: Text.Wrap
                elide: Text.ElideNone
            }
            ImageEx {
                objectName: "visual"
                readonly property var picture: root.viewModel.visual
                height: picture.isEmpty ? 0 : content.view !== "" ? 150 : 320
                visible: !picture.isEmpty
                isCached: false
                source: picture
                Accessible.role: Accessible.Graphic
                Accessible.name: root.viewModel.label
            }
            Loader {
                id: content
                readonly property string view: root.views[Converters.TypeNameOf(root.viewModel)] ?? ""
                width: 0 // until the box has set it: no view may go by its own
                height: implicitHeight
                visible: view !== ""
                Component.onCompleted: if (view !== "") setSource("Pages/" + view + ".qml", { viewModel: root.viewModel, colors: root.colors })
            }
        }
        Item {
            id: side
            x: parent.width * 0.66
            width: parent.width - x; height: parent.height
            visible: root.viewModel.hasSideVisual

            ImageEx {
                objectName: "sideImage"
                anchors.fill: parent
                isCached: false
                radius: Style.radiusControl
                source: root.viewModel.sideImage
            }
            QuizzFilm {
                objectName: "sideFilm"
                anchors.fill: parent
                visible: film !== null
                film: root.video ? null : root.viewModel.film
                colors: root.colors
                radius: Style.radiusControl
            }
        }
    }
}
