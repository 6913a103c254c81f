import Tavlo.Ui

Digits {
    visible: text !== ""
    weight: 800
    color: C.accent2
}
