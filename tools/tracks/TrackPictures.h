#pragma once
// The pictures that menus show of a track.

#include "TrackWorld.h"

TrackPicture drawLoadingPicture(const TrackPlan& plan, const Theme& theme, const TrackWorld& world,
                                const TrackPlan::Picture& from);
TrackPicture drawMiniMap(const TrackPlan& plan, std::size_t variant); // white line on nothing
