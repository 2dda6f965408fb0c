#pragma once
#include <memory>
#include <string>
#include <utility>

#include "app/values/array.h"
#include "app/values/value.h"

// What the app keeps on the device: files named by keys. "$D_name" or "name" lies in the documents folder,
// "$T_name" in the temporary one, "$R_name" among the resources, which are only read. A name may have
// sub-folders but never leaves its folder. The stored login and an unsent alert are kept in the device's
// protected storage instead, under the same services. All of them complete before they return; what a failed
// write would have replaced stays.
namespace app {

// The whole content; "" when there is no such file.
std::string _Read_From_Disk(const std::string& key);
// These four answer whether it is done.
bool _Save_To_Disk(const std::string& key, const Value& value);
bool _Append_To_Disk(const std::string& key, const std::string& text);
bool _Copy_File(const std::string& from, const std::string& to);
bool _Delete_File(const std::string& key);
// Takes the place of the other file, and needs no room for it.
bool move_to(const std::string& from, const std::string& to);

// For what the next screen acts on, such as the place that was just chosen: an older one is never read again.
// What a full device has no room for is kept in memory until the app ends.
void keep_latest(const std::string& key, const Value& value);

// Texts that mean something only together belong into one file: it is replaced at once, so an app that ends
// midway leaves the old rows or the new ones, never some of each. They may hold any bytes; without rows there
// is no file.
using Rows = Array<List>;
Rows read_rows(const std::string& key);
bool save_rows(const std::string& key, const Rows& rows);

// What one answer leads to is kept as a whole. An app that ends while this lives finds its documents at the
// next start as they were before it, and does all of it again, unless that has ended it at each of the last
// starts; only files that were moved stay there. What is sent meanwhile leaves afterwards.
//
//     const KeptTogether what_follows;
class KeptTogether {
  public:
    KeptTogether();
    ~KeptTogether();
    KeptTogether(const KeptTogether&) = delete;

  private:
    bool is_outer_;
};

bool _Exists(const std::string& key);
// The name of a picture or sound among the resources, or the common one where they don't have it.
std::string resource_or(const std::string& own, const std::string& common);
// In bytes; 0 when there is no such file.
double _File_Size(const std::string& key);

// The names, without prefix, of the files right in the folder of "$D_", "$T_" or "$R_" that contain filter,
// in alphabetical order and joined by the field separator. An empty filter finds none: callers delete what is
// listed.
std::string _Dir(const std::string& prefix, const std::string& filter);
// Those that nobody has changed for so many days; 0: all. Sub-folders and what is in them stay.
void _Delete_All_Temporary_Files(int days = 0);
// Deletes the stored login and all documents but those whose names begin with one of these (of_user.h).
void forget_documents(const List& kept);
void delete_folder(const std::string& name);  // among the documents, with all that is in it

// auto [folder, name] = ...; both "" for a key that names no file.
std::pair<std::string, std::string> _Separate_Folder(const std::string& key);
// The path of the file, which need not exist; "" for a key that names none.
std::string disk_path(const std::string& key);

// Start-up sets the folders once.
struct DeviceFolders {
    std::string documents, temporary, resources;
};
void _Set_Device_Folders(const DeviceFolders& folders);

// The device's protected storage. Until start-up sets one, it is kept in memory only.
class CredentialStore {
  public:
    virtual ~CredentialStore() = default;
    virtual bool exists(const std::string& name) = 0;
    virtual std::string read(const std::string& name) = 0;  // "" when missing
    virtual bool write(const std::string& name, const std::string& value) = 0;
    virtual bool remove(const std::string& name) = 0;
};
void set_credential_store(std::unique_ptr<CredentialStore> store);

}  // namespace app
