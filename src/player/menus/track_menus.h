#pragma once

class TrackChoice;

void showAudioMenu(TrackChoice& choice);
void showSubtitleMenu(TrackChoice& choice);
