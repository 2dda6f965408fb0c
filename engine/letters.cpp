/*
 * Takes UTF-8 text into a QString, changes its letters or figures there by Unicode's rules, and
 * gives it back as UTF-8.
 */
#include "engine/letters.h"

#include <QtCore/QString>
#include <algorithm>

namespace engine {

std::string in_capitals(const std::string& text) {
    return QString::fromStdString(text).toUpper().toStdString();
}

std::string in_small_letters(const std::string& text) {
    return QString::fromStdString(text).toLower().toStdString();
}

std::string plain_letters(const std::string& text) {
    // Decomposed, "É" is "E" and U+0301, so the accent can go by itself; a letter that doesn't
    // decompose, such as "ø", stays.
    QString letters = QString::fromStdString(text).normalized(QString::NormalizationForm_D).toCaseFolded();
    letters.removeIf([](QChar c) { return c >= QChar(0x0300) && c <= QChar(0x036F); });  // accents
    return letters.toStdString();
}

static QChar plain_figure(QChar c) {
    // A sign's index in the first string picks its replacement from the second, so both need the
    // same length and order: "−" at 5 gives "-".
    static const QString signs = QStringLiteral("٫٬،，．−–’"), plain = QStringLiteral(".,,,.--'");
    if (c.isDigit()) return QChar('0' + c.digitValue());
    if (c.category() == QChar::Symbol_Currency) return '$';
    if (c.isSpace()) return ' ';
    const qsizetype sign = signs.indexOf(c);
    return sign < 0 ? c : plain[sign];
}

std::string plain_figures(const std::string& text) {
    QString figures = QString::fromStdString(text);
    std::transform(figures.begin(), figures.end(), figures.begin(), plain_figure);
    return figures.toStdString();
}

}  // namespace engine
