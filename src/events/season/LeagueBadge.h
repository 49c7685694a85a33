#pragma once

class Image;
class Text;

// The league that so many season points reach, and the steps climbed. Each control may be missing.
void showLeague(Image* badge, Text* steps, int score);
void showSmallLeague(Image* badge, Text* steps, int score); // in the rows of lists
