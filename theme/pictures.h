// Each picture of a theme. What a picture holds, and where, is the business of the class that draws
// with it in suite/skinframe; the comments here say it once more for who changes the look.
#pragma once

#include <QImage>

#include "theme/colors.h"

QImage drawCaptionBar(const Colors& colors);
QImage drawDialogBorder(const Colors& colors);
QImage drawPageBorder(const Colors& colors);

QImage drawPushButtons(const Colors& colors);
QImage drawCheckBoxes(const Colors& colors);
QImage drawRadioButtons(const Colors& colors);
QImage drawTabs(const Colors& colors);
QImage drawScrollLeft(const Colors& colors);
QImage drawScrollRight(const Colors& colors);
QImage drawUpArrows(const Colors& colors);
QImage drawDownArrows(const Colors& colors);

QImage drawSetupScreen(const Colors& colors);

QImage drawListBox(const Colors& colors);
QImage drawHorizontalSlider(const Colors& colors);
QImage drawVerticalSlider(const Colors& colors);
