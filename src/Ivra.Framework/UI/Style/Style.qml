pragma Singleton
import QtQuick
import Ivra.Framework.UI

// Every colour, size and duration of the interface. Views use these names, never numbers of their own.
QtObject {
    property var theme: Colors.defaultTheme // the open universe's

    // Dark surfaces: the stage behind everything and the panels on it.
    readonly property color night: "#0F1220"
    readonly property color stage: mix(night, panelDeep, 0.22)
    readonly property color panel: legible(theme.mediumDarkColor, text, 9)
    readonly property color panelDeep: legible(theme.darkDarkColor, text, 12)
    readonly property color bar: alpha(panelDeep, 0.84) // over whatever bright item lies behind it
    readonly property color scrim: alpha(night, 0.76)
    readonly property color text: "#FFFFFF"
    readonly property color textSoft: alpha(text, 0.74)
    readonly property color line: alpha(text, 0.12)
    readonly property color wash: alpha(text, 0.09)
    readonly property color washStrong: alpha(text, 0.16)
    readonly property color track: alpha(text, 0.22)
    readonly property color glow: legible(theme.lightAccentColor, panel, 6)
    readonly property color chosen: legible(theme.lightColor, panelDeep, 7)

    // Light surfaces: dialogs, the radial menu and the inside of items.
    readonly property color paper: "#FFFFFF"
    readonly property color paperWash: mix("#F4F4F7", theme.baseColor, 0.03)
    readonly property color paperChosen: mix(paper, accent, 0.11)
    readonly property color paperLine: "#E1E1E8"
    readonly property color paperEdge: "#8A8A99"
    readonly property color ink: "#191A26"
    readonly property color inkSoft: "#5B5C6E"

    // A fill under white text, or text on paper.
    readonly property color accent: legible(theme.baseColor, paper, 4.6)
    readonly property color accentDeep: legible(theme.darkColor, paper, 7)

    // States keep their colour in every theme, and always come with an icon or a word.
    readonly property color danger: "#C4283C"
    readonly property color warning: "#9A5B00"
    readonly property color success: "#12794F"
    readonly property color dangerOnDark: "#FFA3A8"
    readonly property color warningOnDark: "#FFC861"
    readonly property color successOnDark: "#6FE0AE"
    readonly property real disabledOpacity: 0.38

    readonly property font display: Qt.font({ family: "Inter Display", pixelSize: 56, weight: Font.DemiBold })
    readonly property font title: Qt.font({ family: "Inter Display", pixelSize: 32, weight: Font.DemiBold })
    readonly property font heading: Qt.font({ family: "Inter", pixelSize: 24, weight: Font.DemiBold })
    readonly property font body: Qt.font({ family: "Inter", pixelSize: 20 })
    readonly property font action: Qt.font({ family: "Inter", pixelSize: 18, weight: Font.Medium })
    readonly property font label: Qt.font({ family: "Inter", pixelSize: 16, weight: Font.DemiBold })
    readonly property font caption: Qt.font({ family: "Inter", pixelSize: 14, weight: Font.Medium })
    readonly property string iconFamily: "Material Icons"

    readonly property url logo: Qt.resolvedUrl("logo.svg") // the program's icon
    readonly property url mark: Qt.resolvedUrl("mark.svg") // for dark surfaces
    readonly property url boardTexture: Qt.resolvedUrl("board.svg")
    readonly property url halo: Qt.resolvedUrl("halo.svg")

    readonly property int gapXS: 4
    readonly property int gapS: 8
    readonly property int gapM: 16
    readonly property int gapL: 24
    readonly property int gapXL: 40
    readonly property int gapPage: 72

    readonly property int touch: 48
    readonly property int control: 56
    readonly property int row: 68
    readonly property int icon: 24
    readonly property int iconLarge: 40

    readonly property int radiusItem: 8
    readonly property int radiusControl: 12
    readonly property int radiusDialog: 24

    // Elevation is the blur of a shadow in pixels.
    readonly property int resting: 16
    readonly property int raised: 50
    readonly property int floating: 100

    readonly property int quick: 90
    readonly property int normal: 180
    readonly property int slow: 400
    readonly property int stagger: 30
    readonly property int easing: Easing.OutCubic

    function alpha(c: color, a: real): color { return Qt.rgba(c.r, c.g, c.b, a) }
    function mix(a: color, b: color, share: real): color { return Qt.tint(a, alpha(b, share)) }
    // The colour itself if it stands out enough against the other, else its nearest shade that does.
    function legible(c: color, against: color, contrast: real): color { return Colors.Legible(c, against, contrast) }
}
