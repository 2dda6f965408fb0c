#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "app/platform/query.h"

namespace app {

// How far an upload or download has come.
struct Transfer {
    std::string file;   // its bare name
    std::string text;   // the name, field_separator, and the phase in words
    bool done = false;  // the whole file has arrived
    bool failed = false;
    bool is_useless = false;     // failed, as it would each time: nothing here can show or hold what came
    bool is_phone_full = false;  // why a download has failed
    double bytes = 0;            // so far
    double estimated = 0;        // 0 when unknown
};

// Called at each step; the last call has done or failed.
using TransferHandler = std::function<void(const Transfer&)>;

// A file of the device ("$T_photo.jpg") into the server's folder users_image, under its bare name or
// another one. It is done once the server has it: a good status alone may be anybody's.
void _Upload_File(const std::string& key, TransferHandler, const std::string& other_name = "");
// The same with a recording, of which the server then makes one that everybody can play, beside it as ".wav".
void _Upload_Recording(const std::string& key, TransferHandler, const std::string& other_name = "");

// A file of the server's folder users_image into a device key. An old file stays until the new one is whole:
// a page, or what has the name of a picture or sound but is none or only half of a picture, replaces nothing.
void _Download_File(const std::string& name, const std::string& key, TransferHandler);
// The same from any address.
void _Download_Address(const std::string& url, const std::string& key, TransferHandler);

// A picture that has its end, too; and whether the device has one under this key that can be shown.
bool is_whole_picture(std::string_view bytes);
bool has_picture(const std::string& key);

}  // namespace app
