#pragma once
#include <stdlib.h>
#include <time.h>

#include <optional>
#include <string>

#include "server/functions.h"

namespace tests {

// The time zone of this process, and of the phones that start in it.
class Zone {
  public:
    explicit Zone(const std::string& name) { set(name); }
    ~Zone() {
        before_ ? setenv("TZ", before_->c_str(), 1) : unsetenv("TZ");
        tzset();
    }
    Zone(const Zone&) = delete;

    void set(const std::string& name) {
        setenv("TZ", name.c_str(), 1);
        tzset();
    }

  private:
    static std::optional<std::string> current() {
        const char* name = getenv("TZ");
        return name ? std::optional<std::string>(name) : std::nullopt;
    }
    std::optional<std::string> before_ = current();
};

// Tijuana, 7 November 2027: summer time ends, and the hour from one to two comes twice. It begins at ten to
// two of the first one.
class NightOfTheClocks {
  public:
    NightOfTheClocks() : zone_("PDT7") { server::set_clock("2027-11-07 01:50:00"); }
    ~NightOfTheClocks() { server::set_clock(""); }

    // Twenty minutes later.
    void turn_back() {
        zone_.set("PST8PDT,M3.2.0,M11.1.0");
        server::set_clock("2027-11-07 01:10:00");
    }

  private:
    Zone zone_;
};

}  // namespace tests
