#pragma once
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <type_traits>

// What the phone knows of its user goes when he signs off: his login, all response variables, all documents
// and temporary files. Variables that hold more of him are named beside them:
//
//     inline Ride ride;
//     inline const OfUser ride_of_user{ride};                      // is again what it is here
//     static const OfUser alert_of_user{[] { set_alert(false); }};  // or whatever else it takes
//
// Only the documents that are named like this stay (`git grep -E '(OfPhone|ToBeSent|KeptByUser) '` lists
// them):
//
//     static const OfPhone launches{"Conteo_Temp_Files"};  // whoever uses the phone
//     static const ToBeSent outbox{"Outbox"};              // goes to the server all the same
//     static const KeptByUser cart{"Full_Cart"};           // he alone finds it at his next sign-in
//
// So do an alert that the server hasn't heard of (screens/friends/panic.h) and pictures of maps.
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

class ToBeSent : public OfPhone {
    using OfPhone::OfPhone;
};

// Each user has documents of these names for himself, and there is one more set for when nobody is signed in.
// They are read and written like all others; only _Dir() doesn't list them.
class KeptByUser {
  public:
    KeptByUser(std::initializer_list<std::string> documents);  // all whose names begin so
};

// While this lives, the documents are those of this user, also if he has signed off: for late answers that
// are his.
class DocumentsOf {
  public:
    explicit DocumentsOf(double user);
    ~DocumentsOf();
    DocumentsOf(const DocumentsOf&) = delete;

  private:
    std::optional<double> before_;
};

// For storage.h: where a document of the phone's folder lies in there, "" where it lies with all others.
std::string folder_of_user(const std::string& document);

// At the sign-in: what was kept while nobody was signed in becomes the user's, where he has nothing of it.
void take_over_documents();
// Of the signed-in user, for good: his account is closed.
void forget_kept_documents();

// In no order: none may need what another forgets. It clears the answers too: copy a DB_REC that is needed
// afterwards.
void forget_user();

}  // namespace app
