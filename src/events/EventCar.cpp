/*
 * Builds the car parts from a player's event record, field by field, and takes the plate text from
 * his user name. Fields not named here keep the values that ModParameter starts with.
 */
#include "events/EventCar.h"

#include "online/ParsePlayer.h"

ModParameter eventParts(const ParsePlayer& player) {
    const ZubEventTable& record = player.event();
    ModParameter parts;
    parts.bumpersFIdx = record.bumpersFIdx;
    parts.bumpersRIdx = record.bumpersRIdx;
    parts.colorIdx = record.colorIdx;
    parts.decalIdx = record.decalIdx;
    parts.exhaustIdx = record.exhaustIdx;
    parts.hoodIdx = record.hoodIdx;
    parts.sideSkirtsIdx = record.sideSkirtsIdx;
    parts.tailIdx = record.tailIdx;
    parts.wheelIdx = record.wheelIdx;
    parts.licenseIdx = record.licenseIdx;
    parts.licenseStr = player.user().name;
    return parts;
}
