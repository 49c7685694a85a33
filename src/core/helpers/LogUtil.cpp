#include "core/helpers/LogUtil.h"

#include "engine/Log.h"

void LogUtil::LogStep(const std::string& msg) { Log::warning("[Step " + std::to_string(stepId++) + "] " + msg); }
