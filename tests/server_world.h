#pragma once
#include <gtest/gtest.h>
#include <httplib.h>
#include <stdlib.h>

#include <filesystem>
#include <map>
#include <string>

#include "server/database.h"
#include "server/listener.h"
#include "server/schema.h"
#include "server/web.h"

// The whole server on a free port with fresh data, for tests: ask it as the app does, look at its data as it
// is.
class ServerWorld : public testing::Test {
  protected:
    using Values = std::map<std::string, std::string>;

    explicit ServerWorld(bool demo = false) {
        char folder[] = "/tmp/server_world_XXXXXX";
        server::Options options;
        options.data_folder = folder_ = mkdtemp(folder);
        options.resources = "server/resources";
        server::set_options(options);
        server::open_platform(folder_ + "/platform.db", demo);
        server::add_all_routes(listener_);
        port_ = listener_.open(0);
    }
    ~ServerWorld() override {
        listener_.close();
        std::filesystem::remove_all(folder_);
    }

    const std::string& folder() const { return folder_; }
    int port() const { return port_; }

    // A connection that sends addresses as they stand.
    httplib::Client client() const {
        httplib::Client client("127.0.0.1", port_);
        client.set_url_encode(false);
        client.set_keep_alive(true);
        client.set_read_timeout(std::chrono::hours(1));  // the machine may be busy
        return client;
    }

    static std::string address(const std::string& path, const Values& values) {
        std::string text = path;
        for (const auto& [name, value] : values)
            text += (text.size() == path.size() ? "?" : "&") + name + "=" + escaped(value);
        return text;
    }
    // The reply's text, or "<status> <text>" when the status is not 200.
    std::string get(const std::string& path, const Values& values = {}) const {
        return told(client().Get(address(path, values)));
    }
    // The same with the access key.
    std::string ask(const std::string& path, Values values) const {
        values["Db"] = server::options().access_names[0];
        values["Pwd"] = server::options().access_password;
        return get(path, values);
    }
    static std::string told(const httplib::Result& reply) {
        if (!reply) return "no reply";
        return reply->status == 200 ? reply->body : std::to_string(reply->status) + " " + reply->body;
    }

    // The first value of the first row.
    static std::string sql(const std::string& text, const std::vector<std::string>& values = {}) {
        server::Rows rows = server::Database::local().run(text, values);
        return rows.empty() ? "" : rows.rows.front().front();
    }
    // Writes one row and returns its id.
    static std::string add(const std::string& table, const Values& values) {
        std::string columns, marks;
        std::vector<std::string> texts;
        for (const auto& [column, value] : values) {
            columns += (columns.empty() ? "" : ",") + column;
            marks += marks.empty() ? "?" : ",?";
            texts.push_back(value);
        }
        sql("INSERT INTO " + table + " (" + columns + ") VALUES (" + marks + ")", texts);
        return sql("SELECT last_insert_rowid()");
    }

  private:
    static std::string escaped(const std::string& value) {
        static constexpr char digits[] = "0123456789ABCDEF";
        std::string text;
        for (unsigned char c : value) {
            if (std::isalnum(c) ||
                std::string_view("-_.~*+/=,:|{}@").find(static_cast<char>(c)) != std::string::npos)
                text += static_cast<char>(c);
            else
                text += {'%', digits[c >> 4], digits[c & 15]};
        }
        return text;
    }

    std::string folder_;
    server::Listener listener_;
    int port_ = 0;
};
