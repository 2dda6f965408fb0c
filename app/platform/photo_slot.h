#pragma once
#include <memory>
#include <string>

#include "app/platform/query.h"
#include "engine/object.h"

namespace app {

// A picture that belongs to a record, in its form. The server keeps it as "<file>__<id>.jpg".
struct RecordPhoto {
    const char *name, *caption;  // of its objects; in English
    const char* file;
    double width, height;  // in points, as it is framed and stored
};

// Shows the picture that the server has, and lets the user put another one in its place. That one is stored
// at once, whether or not the form is saved; until then the slot says that it is on its way, and if it never
// gets there, the user is told and the former one is back.
class PhotoSlot {
  public:
    PhotoSlot() = default;
    PhotoSlot(const PhotoSlot&) = delete;  // it is known to what it asks

    // Within a box around (x, y), in the active display.
    void create(const std::string& name, const RecordPhoto&, double x, double y, double width, double height);
    void open(const Value& id);  // of another record

  private:
    std::string server_name() const;
    void choose();
    void frame();
    void send(const std::string& name);
    void tell_missing(const std::string& name);
    void show();

    RecordPhoto photo_{};
    std::string name_;
    engine::Object frame_, picture_, waiting_;
    std::string id_;
    std::shared_ptr<bool> life_ = std::make_shared<bool>();  // an upload may outlast the form
};

}  // namespace app
