import QtQuick
import Tavlo.Onboarding
import Tavlo.Ui

/// The lines under a source's name: subscription, age of the catalog, expiry.
TText {
    property alias sourceId: standing.sourceId

    text: standing.text
    size: 13
    lines: 0
    leading: 1.4
    color: C.muted

    SourceStanding { id: standing }
}
