/*
 * Declares the function that adds the guide's pages to `Pages`.
 */
#pragma once

class Pages;

void addGuidePages(Pages& pages);
