#pragma once
// Rain over a scene that was made for sunshine by day.

// Closes the clouds: a grey sky, no disc of the sun, weaker light and no hard shadows on the road. Scenes without a sun to hide
// stay as they are. Costs nothing while racing: only values of the scene change.
void bringRainClouds();
