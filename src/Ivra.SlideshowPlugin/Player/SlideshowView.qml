pragma ComponentBehavior: Bound
import QtQuick
import Ivra.Framework.UI
import Ivra.Slides
import Ivra.SlideshowPlugin

ItemView {
    id: root
    required property SlideshowViewModel viewModel
    readonly property SlideViewModel slide: viewModel.currentSlide
    readonly property bool hasFailed: viewModel.cacheError || page.hasFailed

    isInitialized: page.hasPicture || hasFailed

    Rectangle { anchors.fill: parent; visible: root.hasFailed || root.viewModel.showLoadingProgress; radius: root.cornerRadius; color: Style.paperWash }
    Item {
        readonly property bool isSideways: root.viewModel.rotation % 180 !== 0

        anchors.centerIn: parent
        width: isSideways ? root.height : root.width
        height: isSideways ? root.width : root.height
        rotation: root.viewModel.rotation
        visible: !root.viewModel.isSlideSelector

        PagedImage {
            id: page
            anchors.fill: parent
            radius: root.cornerRadius
            source: root.viewModel.picture
            previous: root.viewModel.previousPicture
            next: root.viewModel.nextPicture
        }
        PoisView { anchors.fill: parent; slide: root.slide }
    }
    Notice {
        objectName: "cachePanel"
        anchors.centerIn: parent
        scale: Math.min(1, (root.width - Style.gapM) / width, (root.height - Style.gapM) / height)
        visible: root.hasFailed
        isError: true
        overPaper: true
        text: root.slide ? Res.Format("Slideshow.Error", [root.slide.pageLabel]) : Res.Get("Slideshow.Empty")
        advice: root.slide ? root.slide.failure || Res.Get("Slideshow.BadPicture") : ""
    }
    Progress {
        objectName: "progressPanel"
        anchors.centerIn: parent
        width: Math.min(160, root.width / 2)
        visible: root.viewModel.showLoadingProgress
        overPaper: true
    }
    AnnotationSite { anchors.fill: parent; isInputEnabled: !root.viewModel.isSlideSelector }
    Repeater {
        model: root.viewModel.commands ? 1 : 0
        SlideshowCommandsControl {
            width: root.width
            height: root.height
            visible: !root.viewModel.isSlideSelector
            commands: root.viewModel.commands
        }
    }
    Repeater {
        model: root.viewModel.isSlideSelector ? 1 : 0
        SlideSelectorView { width: root.width; height: root.height; radius: root.cornerRadius; player: root.viewModel }
    }
    PagingKeys {
        onPrevious: root.viewModel.TurnByKey(false, Window.activeFocusItem)
        onNext: root.viewModel.TurnByKey(true, Window.activeFocusItem)
    }
}
