#pragma once
#include <string>
#include <vector>

#include "engine/make.h"

// Reads all that shows as a strict reader would: each text has its room, money is written by
// _Currency_Format, and no time, amount or marker stands there as the server keeps it. The phone of the
// journeys asks it at every look and touch, so that no screen and no test has to think of it.
namespace proofreader {

struct Text {
    engine::Object object;
    engine::TextFit fit;
    std::string fault;  // "" when all is well
};
std::vector<Text> read(const std::vector<engine::Object>& readable);

// What is wrong on the screen, each once. What moves or fades is left alone.
std::vector<std::string> new_faults(const std::vector<engine::Object>& readable);

}  // namespace proofreader
