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

// Shows the picture that the server has, and lets the user put another one in its place. That one is stored,
// whether or not the form is saved; until the server has it the slot says that it is on its way.
class PhotoSlot {
  public:
    PhotoSlot() = default;
    PhotoSlot(const PhotoSlot&) = delete;  // it is known to what it asks

    // Within a box around (x, y), in the active display.
    void create(const std::string& name, const RecordPhoto&, double x, double y, double width, double height);
    void open(const Value& id);  // of another record
    const engine::Object& control() const { return frame_; }

  private:
    std::string server_name() const;
    void choose();
    void frame();
    void show();

    RecordPhoto photo_{};
    std::string name_;
    engine::Object frame_, add_, picture_, waiting_;
    std::string id_;
    std::shared_ptr<bool> life_ = std::make_shared<bool>();  // a photo may arrive after the form
};

}  // namespace app
