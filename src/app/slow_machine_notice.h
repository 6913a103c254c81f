#pragma once

/// Goes over to reduced effects, where the household leaves the choice to the program: for as long
/// as this version is installed. Says so, with the way back.
void spareSlowMachine();
