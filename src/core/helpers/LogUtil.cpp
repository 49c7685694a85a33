/*
 * Logs messages under a running number; each call uses up one `stepId`.
 */
#include "core/helpers/LogUtil.h"

#include "engine/Log.h"

void LogUtil::LogStep(const std::string& msg) {
    Log::routine("[Step " + std::to_string(stepId++) + "] " + msg, LogType::Warning);
}
