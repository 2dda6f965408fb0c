#pragma once
#include <cstdint>
#include <string>
#include <type_traits>
#include <utility>

#include "app/values/value.h"

// Numbers are double. Nothing here gives a result that isn't a number.
namespace app {

// The number a text begins with (blanks, sign, digits, "." and digits); 0 when it begins with none.
double _Val(const std::string& text);
inline double _Val(const char* text) { return _Val(std::string(text)); }
inline double _Val(const Value& value) { return value.number(); }
template <class Number>
requires std::is_arithmetic_v<Number>
double _Val(Number number) {
    const double x = static_cast<double>(number);
    return x - x == 0 ? x : 0;  // neither "nan" nor "inf"
}

// The whole part, toward zero, and the rest. For money use _Money and _Cents.
double _Int(double x);
double _Frac(double x);
double _Abs(double x);
// The remainder has the sign of b: an angle taken modulo 360 lies between 0 and 360. 0 when b is 0.
double _Mod(double a, double b);

// Angles in radians.
double _Sin(double x);
double _Cos(double x);
double _Rad(double degrees);
double _Deg(double radians);

// An amount in whole cents: a fraction of a cent is cut, but 19.99 is 1999.
double _Cents(double amount);
// An amount cut to cents: 12.349 is 12.34.
double _Money(double amount);
// The same from what people type: "1,000.50", "100,50", "1.000,50" and "1 000" too.
double typed_amount(const std::string& typed);
// "$1,234.5", "$0", "-$12": how all money shows, in sentences too. Cut to cents. An amount that has its sign
// already, such as "$ 1,234.50" from the server, is written anew.
std::string _Currency_Format(const Value& amount);

// A sequence of chances: the same seed gives the same one on every device, whatever else is drawn meanwhile.
// For games and looks; whatever protects something, or must never come twice, is made of _RandomCod or
// _Random_Digits.
class Chances {
  public:
    explicit Chances(double seed);
    double part();                       // from 0 up to, but never, 1
    double between(double a, double b);  // a whole step from a, up to b itself

  private:
    uint64_t next();
    uint64_t state_ = 0;
};

// From the sequence that all parts of the app share.
double _Rnd();
double _Rnd_Between(double a, double b);
void _RandomSeed(double n);

// From the system's random source: a code of 6 capital letters and digits, n decimal digits, and the number
// of an order or payment, which the server books once however often it is sent.
std::string _RandomCod();
std::string _Random_Digits(int n);
std::string new_order_number();

// Zeros in front until the text has n characters; a longer text stays whole.
std::string _Rset_Zero(const Value& x, double n);

// Bases 2 to 62 with the digits 0-9, A-Z, a-z; raffle tickets use 54.
std::string _Convert_to_any_base(double n, int base);
double _Convert_from_any_base(const std::string& t, int base);

// Over the Earth's surface. "K", for kilometres, is the only unit.
double _Geo_Distance(double lat1, double lon1, double lat2, double lon2, const std::string& unit = "K");
// Straight, in degrees.
double _Distance_Between_Two_Points(double lat1, double lon1, double lat2, double lon2);
// The direction from the first point to the second in radians, 0 to 2 pi: north is 0, east a quarter turn.
double _Angle_Between_Two_Points(double lat1, double lon1, double lat2, double lon2);
// auto [lat, lon] = ...
std::pair<double, double> _Center_Between_Two_Points(double lat1, double lon1, double lat2, double lon2);

}  // namespace app
