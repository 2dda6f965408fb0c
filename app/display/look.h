/*
 * Holds the colours, fonts and measures that drawing code shares, as constants worked out from a
 * few base values.
 */
#pragma once
#include "engine/make.h"

// The app's look: screens name a role, never a colour number or a size.
namespace app::look {

// Takes the bytes for red, green and blue from the top down and brings each to 0..1: 0x1557FF
// gives 21, 87 and 255, so about 0.08, 0.34 and 1.
constexpr engine::Color hex(unsigned rgb, double alpha = 1) {
    return {(rgb >> 16 & 255) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0, alpha};
}

inline constexpr engine::Color ink = hex(0x14181F), muted = hex(0x5A6478), muted_on_dark = hex(0xB6BECC),
                               hairline = hex(0xE4E7EC), page = hex(0xF5F7FA), card = hex(0xFFFFFF),
                               white = hex(0xFFFFFF), brand = hex(0x1557FF), brand_pressed = hex(0x0E43CC),
                               brand_tint = hex(0xE8EFFF), success = hex(0x0C7F3E), warning = hex(0xE58A00),
                               warning_text = hex(0x9C5A00), outline = hex(0x868FA1), danger = hex(0xC9271B),
                               clear = hex(0xFFFFFF, 0), veil = hex(0x14181F, 0.45),
                               light_veil = hex(0xFFFFFF, 0.55);

inline const engine::Font title{"", true, 26}, heading{"", true, 20}, body{"", false, 16},
    strong{"", true, 16}, caption{"", false, 13};

constexpr double width = 480, height = 1040;
constexpr double margin = 24, gap = 8;
// Both follow from the width: 480 less two margins of 24 leaves 432, and the centre is at 240.
constexpr double inner_width = width - 2 * margin, center = width / 2;
constexpr double button_height = 52, button_radius = 12, card_radius = 14, touch_size = 44;
constexpr double header_height = 96, tabbar_height = 84;

}  // namespace app::look
