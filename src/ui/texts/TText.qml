import QtQuick
import Tavlo.Ui

/// Every text of the interface: in the program's typeface, at the user's text scale, never markup.
Text {
    /// The font size before the text scale.
    property real size: 15
    /// From 400 (regular) to 900 (black).
    property int weight: 400
    /// Room between letters; titles look best at -0.2.
    property real tracking: 0
    /// How many lines it may take before it ends in an ellipsis; 0 for any number.
    property int lines: 1
    /// The distance between lines as a multiple of the font size.
    property real leading: 1.26

    color: C.text
    textFormat: Text.PlainText
    horizontalAlignment: Text.AlignLeft // else titles in Arabic stand at the far end of their line
    elide: Text.ElideRight
    wrapMode: lines === 1 ? Text.NoWrap : Text.Wrap
    maximumLineCount: lines > 0 ? lines : 10000
    // What a line of the typeface takes, whatever fonts the signs in it come from.
    lineHeightMode: Text.FixedHeight
    lineHeight: (font.pixelSize + Math.ceil(font.pixelSize * 0.26)) * leading / 1.26
    font.family: Ui.family
    font.pixelSize: Math.max(1, Math.round(size * Ui.textScale))
    font.weight: weight
    font.letterSpacing: tracking
    font.hintingPreference: Font.PreferNoHinting

    /// How much lower a font for another script would put the words.
    property real _drop: 0

    onBaselineOffsetChanged: {
        const drop = Math.max(0, baselineOffset - topPadding - font.pixelSize)
        if (drop === _drop || verticalAlignment !== Text.AlignTop) return
        const more = drop - _drop
        _drop = drop
        topPadding -= more
        bottomPadding += more
    }
}
