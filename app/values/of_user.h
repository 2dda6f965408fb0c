#pragma once
#include <functional>
#include <string>
#include <type_traits>

// What the phone knows of its user goes when he signs off, wherever it is kept. All response variables are
// cleared then, and all documents deleted; whoever keeps more says so beside it:
//
//     inline Ride ride;
//     inline const OfUser ride_of_user{ride};                      // is again what it is here
//     static const OfUser alert_of_user{[] { set_alert(false); }};  // or whatever else it takes
//
// and so does whoever keeps a document that belongs to the phone:
//
//     static const OfPhone launches{"Conteo_Temp_Files"};
namespace app {

class OfUser {
  public:
    explicit OfUser(std::function<void()> forget);
    template <class... T>
    requires(std::is_object_v<T>&&...) explicit OfUser(T&... variables)
        : OfUser(std::function<void()>(
              [&variables..., ... first = variables] { (void(variables = first), ...); })) {}
};

class OfPhone {
  public:
    explicit OfPhone(std::string documents);  // all whose names begin so
};

// In no order: none may need what another forgets. Whoever goes on with an answer afterwards has copied its DB_REC.
void forget_user();

}  // namespace app
