#include "engine/letters.h"

#include <QtCore/QString>

namespace engine {

std::string in_capitals(const std::string& text) {
    return QString::fromStdString(text).toUpper().toStdString();
}

std::string in_small_letters(const std::string& text) {
    return QString::fromStdString(text).toLower().toStdString();
}

std::string plain_letters(const std::string& text) {
    QString letters = QString::fromStdString(text).normalized(QString::NormalizationForm_D).toCaseFolded();
    letters.removeIf([](QChar c) { return c >= QChar(0x0300) && c <= QChar(0x036F); });  // accents
    return letters.toStdString();
}

}  // namespace engine
