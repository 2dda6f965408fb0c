/*
 * Reads a list of contacts from a file, either JSON or vCard, and gives both in the same form. The
 * format is told by the content, not by the file's name, and a file that can't be opened gives an
 * empty list.
 */
#include "engine/contacts.h"

#include <QtCore/QFile>
#include <QtCore/QJsonArray>
#include <QtCore/QJsonDocument>
#include <QtCore/QJsonObject>

#include "engine/inside/desk.h"

namespace engine {
namespace {

// The first match wins, so a number marked both WORK and CELL is mobile. The parameters must be in
// capitals.
std::string number_type(const QByteArray& parameters) {
    if (parameters.contains("CELL")) return "mobile";
    if (parameters.contains("WORK")) return "work";
    return parameters.contains("HOME") ? "home" : "other";
}

std::string card_text(const QByteArray& parameters, const QByteArray& value) {
    if (parameters.contains("QUOTED-PRINTABLE"))
        return QByteArray::fromPercentEncoding(value, '=').toStdString();
    return QByteArray(value).replace("\\,", ",").replace("\\;", ";").replace("\\\\", "\\").toStdString();
}

std::vector<Contact> from_cards(QByteArray file) {
    // Line ends are made alike first, since the other replacements look for a bare newline.
    file.replace("\r\n", "\n").replace("=\n", "").replace("\n ", "").replace("\n\t", "");  // long lines go on
    std::vector<Contact> result;
    for (const QByteArray& line : file.split('\n')) {
        const qsizetype colon = line.indexOf(':');
        if (colon < 0) continue;
        // Only the part before the colon is put in capitals; the value keeps its own.
        QByteArray head = line.left(colon).toUpper();
        const QByteArray value = line.mid(colon + 1);
        if (head == "BEGIN") result.emplace_back();
        // Lines before the first BEGIN belong to no contact.
        if (result.empty()) continue;
        // Without a dot indexOf() gives -1, and the whole head stays.
        head = head.mid(head.indexOf('.') + 1);  // "item1.TEL"
        const QByteArray property = head.split(';').front();
        if (property == "FN") result.back().name = card_text(head, value);
        if (property != "TEL") continue;
        result.back().numbers.push_back(
            {number_type(head), value.mid(value.startsWith("tel:") ? 4 : 0).toStdString()});
    }
    return result;
}

// Missing or wrongly typed fields become empty texts or lists, not errors.
std::vector<Contact> from_json(const QJsonObject& answer) {
    std::vector<Contact> result;
    for (const QJsonValue contact : answer["contacts"].toArray()) {
        result.push_back({contact["name"].toString().toStdString(), {}});
        for (const QJsonValue phone : contact["phoneNumbers"].toArray()) {
            result.back().numbers.push_back(
                {phone["type"].toString().toStdString(), phone["number"].toString().toStdString()});
        }
    }
    return result;
}

}  // namespace

std::vector<Contact> contacts() {
    const std::string named = desk_setting("CONTACTS");
    QFile file(named.empty() ? ":/phone/contacts.vcf" : QString::fromStdString(named));
    if (!file.open(QIODevice::ReadOnly)) return {};
    const QByteArray bytes = file.readAll();
    const QJsonDocument json = QJsonDocument::fromJson(bytes);
    return json.isObject() ? from_json(json.object()) : from_cards(bytes);
}

}  // namespace engine
