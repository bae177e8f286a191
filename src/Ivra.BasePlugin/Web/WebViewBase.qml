pragma ComponentBehavior: Bound
import QtQuick
import Ivra.BasePlugin
import Ivra.Common
import Ivra.Framework.UI
import Ivra.Slides

// A page in an item, with what surrounds it.
Item {
    id: root
    required property WebViewModelBase viewModel
    property real radius
    readonly property bool isInitialized: !viewModel.isLoading
    readonly property real bar: viewModel.showChrome ? Style.touch : 0
    readonly property color barColor: Style.legible(viewModel.activityBrush, Style.text, 4.6)

    component Bar: Item {
        id: strip
        property bool isTop: true
        width: root.width; height: root.bar
        clip: true
        Rectangle { y: strip.isTop ? 0 : -radius; width: parent.width; height: parent.height + radius; radius: root.radius; color: root.barColor }
    }

    Repeater { model: root.viewModel.showChrome ? 1 : 0; Bar {} }
    Repeater { model: root.viewModel.showChrome ? 1 : 0; Bar { y: root.height - height; isTop: false } }

    PageFrame {
        id: place
        y: root.bar
        width: root.width; height: Math.max(1, root.height - 2 * root.bar)
        enabled: !root.viewModel.isToggleMode || root.viewModel.isManipulating
        keepsTouch: root.viewModel.isManipulating
        takesWheel: root.viewModel.isManipulating && root.viewModel.isToggleMode
        pageWidth: root.viewModel.isBackground ? 0 : root.viewModel.viewportWidth
        isPageStill: (page as ItemPage)?.isLaid ?? false

        // Neither a Repeater nor a Loader: they take a page's engine away before it goes, and what it asks then is a crash.
        Component {
            id: newPage
            ItemPage {
                id: page
                viewModel: root.viewModel
                frame: place
                transformOrigin: Item.TopLeft
                visible: root.viewModel.failure === ""
                showDialog: request => {
                    const kinds = ["alert", "confirm", "prompt"]
                    if (root.viewModel.isCopy) request.dialogReject()
                    else if (request.type >= kinds.length) request.dialogAccept() // it may always be left
                    else dialog.ask({ request, kind: kinds[request.type], speaker: root.viewModel.NameOf(request.securityOrigin), text: request.message, preset: request.defaultText })
                }
                askSignIn: request => {
                    if (root.viewModel.isCopy) request.dialogReject()
                    else dialog.ask({ request, kind: "signIn", text: Res.Format("Web.SignIn.Ask", [request.url.toString().split("/")[2] ?? ""]) })
                }
                askPermission: (origin, what, answer) => {
                    if (root.viewModel.isCopy) return answer(false)
                    const request = { dialogAccept: () => answer(true), dialogReject: () => answer(false) }
                    dialog.ask({ request, kind: "permission", text: Res.Format("Web.Permission." + what, [root.viewModel.NameOf(origin)]) })
                }
                isAsking: dialog.isOpen
                onStuck: { leave(); root.viewModel.Fail(Res.Get("Web.DoesNotAnswer"), Res.Format("Web.TapToLoadAgain", [""])) }
                Component.onCompleted: place.page = page
            }
        }
        Component.onCompleted: newPage.createObject(place)
        ShaderEffectSource {
            readonly property ItemPage page: place.page as ItemPage
            anchors.fill: parent
            visible: sourceItem !== null
            sourceItem: page?.isHeld ? page : null
            sourceRect: page?.heldPart ?? Qt.rect(0, 0, 0, 0)
            live: false
            smooth: page?.isStraight === false // as the page itself is drawn, or its text would blur for a moment
            hideSource: true
            onSourceItemChanged: scheduleUpdate()
            onScheduledUpdateCompleted: page?.curtain.OnPictured()
        }
    }
    Connections {
        target: root.viewModel
        function onIsLoadingChanged() {
            if (!root.viewModel.isLoading) return
            dialog.close()
            choices.close()
        }
        function onFailureChanged() { if (root.viewModel.failure !== "") dialog.close() }
        function onRestartWanted() { (place.page as ItemPage)?.leave(); newPage.createObject(place) }
        function onBrowserInfoWanted() { browserInfo.open() }
        function onServerWanted(page: string, server: string) {
            const answer = isAllowed => root.viewModel.AnswerServer(server, isAllowed)
            const request = { dialogAccept: () => answer(true), dialogReject: () => answer(false), dialogLeft: () => root.viewModel.ForgetServer(server) }
            dialog.ask({ request, kind: "permission", speaker: page, text: Res.Format("Web.Permission.Server", [server]) })
        }
        function onTold(text: string) { dialog.ask({ request: { dialogAccept: () => {}, dialogReject: () => {} }, kind: "alert", text }) }
        function onChoicesWanted(list: string, touch: point) { touchedList.open(JSON.parse(list), touch) }
    }

    AnnotationSite { anchors.fill: parent }

    Rectangle { // how far the page has the fingers
        anchors { fill: parent }
        visible: root.viewModel.isManipulating
        color: "transparent"
        radius: root.radius
        border { width: 3; color: root.barColor }
        Component.onCompleted: root.viewModel.HideOnRender(this, false)
    }
    Repeater {
        model: root.viewModel.showChrome ? 1 : 0
        Item {
            width: root.width; height: root.bar
            BoardButton {
                id: back
                width: Style.touch; height: Style.touch
                visible: root.viewModel.canGoBack
                accessibleName: Res.Get("Web.Back")
                command: root.viewModel.goBackCommand
                Icon { anchors.centerIn: parent; name: "arrow_back"; color: Style.text }
                Component.onCompleted: root.viewModel.HideOnRender(back, true)
            }
            Label {
                // Beside the item's own buttons, and in the middle as long as it fits there.
                readonly property int buttons: 2 * Style.touch + Style.gapS
                x: Math.max(Style.touch + Style.gapS, Math.min(buttons, parent.width - buttons - implicitWidth))
                width: parent.width - x - buttons; height: parent.height
                horizontalAlignment: Text.AlignHCenter
                verticalAlignment: Text.AlignVCenter
                elide: Text.ElideRight
                font: Style.label
                color: Style.text
                text: root.viewModel.title
            }
        }
    }
    Repeater {
        model: root.viewModel.isToggleMode && root.viewModel.canStartManipulation && root.viewModel.failure === "" && !root.viewModel.isBackground ? 1 : 0
        BoardButton {
            id: start
            x: (root.width - width) / 2; y: root.height - height - (root.bar > 0 ? 0 : Style.gapS)
            width: caption.width + 2 * Style.gapM; height: Style.touch
            inset: 4
            radius: height / 2
            fill: Style.legible(root.viewModel.theme.baseColor, Style.text, 4.6)
            rimColor: Style.alpha(Style.text, 0.4)
            rimWidth: 1.5
            accessibleName: Res.Get("Web.Use")
            command: root.viewModel.startManipCommand
            Row {
                id: caption
                anchors.centerIn: parent
                spacing: Style.gapS
                Icon { name: "touch_app"; size: 20; color: Style.text; anchors.verticalCenter: parent.verticalCenter }
                Label { text: Res.Get("Web.Use"); font: Style.label; color: Style.text; anchors.verticalCenter: parent.verticalCenter }
            }
            Component.onCompleted: root.viewModel.HideOnRender(start, true)
        }
    }
    Repeater {
        model: root.viewModel.pageCommands ? 1 : 0
        SlideshowCommandsControl { width: root.width; height: root.height; commands: root.viewModel.pageCommands }
    }
    Progress {
        anchors.horizontalCenter: parent.horizontalCenter
        y: root.bar + Style.gapM
        width: Math.min(160, root.width / 2)
        visible: root.viewModel.isLoading || root.viewModel.isReceiving
    }
    Repeater {
        model: root.viewModel.failure !== "" ? 1 : 0
        BoardButton {
            y: root.bar
            width: root.width; height: root.height - 2 * root.bar
            fill: Style.paperWash
            radius: root.bar > 0 ? 0 : root.radius
            overPaper: true
            pressedScale: 1
            accessibleName: root.viewModel.failure
            onClicked: root.viewModel.LoadAgain()
            Notice {
                anchors.centerIn: parent
                scale: Math.min(1, (parent.width - Style.gapM) / width, (parent.height - Style.gapM) / height)
                isError: true
                overPaper: true
                text: root.viewModel.failure
                advice: root.viewModel.failureAdvice
            }
        }
    }
    Item { // lies over the list of the page whose choices are open
        id: touchedList
        property var list

        function open(wanted: var, touch: point) {
            if (choices.isOpen && list.id === wanted.id) return choices.close()
            const fit = place.width / (place.pageWidth || place.width)
            list = wanted
            x = touch.x + wanted.x * fit
            y = place.y + touch.y + wanted.y * fit
            width = wanted.width * fit
            height = wanted.height * fit
            choices.open()
        }
        ItemFlyout {
            id: choices
            readonly property var options: touchedList.list?.options ?? []
            contentWidth: Math.max(touchedList.width, 200) - 2 * Style.gapS
            contentHeight: Math.min(7.5, options.length) * (options.some(option => option.details) ? Style.row : Style.touch)
            idleMs: 15000
            DropDownList {
                model: choices.options
                chosenIndex: choices.options.findIndex(option => option.isChosen)
                Component.onCompleted: positionViewAtIndex(chosenIndex, ListView.Center)
                onChosen: index => { choices.close(); root.viewModel.Choose(touchedList.list.id, choices.options[index].index) }
            }
        }
    }
    PageDialog { id: dialog; y: root.bar; width: root.width; height: root.height - 2 * root.bar }

    Item { // as high as the item's own buttons, which would cover it
        x: root.viewModel.isMenuLeft ? 0 : root.width
        y: root.height - height
        height: Style.touch
        ItemFlyout {
            id: browserInfo
            idleMs: 15000
            Column {
                spacing: Style.gapXS
                Label { width: parent.width; text: root.viewModel.browserName; font: Style.label; color: Style.text }
                Label { width: parent.width; text: root.viewModel.browserVersion; wrapMode: Text.Wrap; font: Style.caption; color: Style.textSoft }
            }
        }
    }
}
