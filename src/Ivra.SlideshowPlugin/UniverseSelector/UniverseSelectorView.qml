import QtQuick
import Ivra.Framework.UI
import Ivra.Slides
import Ivra.SlideshowPlugin

Item {
    id: root
    required property UniverseSelectorViewModel viewModel
    readonly property SlideViewModel slide: viewModel.currentSlide

    ImageEx {
        id: page
        anchors { fill: parent; topMargin: root.height / 6 } // below the tabs
        source: root.slide ? root.slide.picture : ""
    }
    PoisView { anchors.fill: page; slide: root.slide }
    Progress { objectName: "progressPanel"; anchors.centerIn: parent; visible: page.openingState === ImageEx.Opening }
    Notice {
        objectName: "cachePanel"
        anchors.centerIn: parent
        visible: !root.slide || root.slide.cacheError || page.openingState === ImageEx.Error
        isError: true
        text: root.slide ? Res.Format("Slideshow.Error", [1]) : Res.Get("Slideshow.Empty")
        advice: root.slide ? root.slide.failure : ""
    }
}
