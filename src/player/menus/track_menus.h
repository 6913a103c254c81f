/*
 * Declares the menus from which the player's audio and subtitles are chosen.
 */
#pragma once

class OnlineSubtitles;
class TrackChoice;

void showAudioMenu(TrackChoice& choice);
void showSubtitleMenu(TrackChoice& choice, OnlineSubtitles& online);
