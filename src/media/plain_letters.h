#pragma once

#include <QStringView>

/// What a lower-case letter counts as where accents don't: "e" for "é", "oe" for "œ", "α" for "ά".
/// Empty for a letter that counts as itself.
QStringView plainLetters(char32_t letter);
/// Whether it belongs to a word in any script; vowel signs do, accents by themselves don't.
bool isWordLetter(char32_t letter);
