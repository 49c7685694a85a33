#pragma once

#include <string>

class LogUtil {
public:
    static void LogStep(const std::string& msg); // "[Step 7] msg" as a warning; numbered over the whole process
    static inline int stepId = 1;
};
