#pragma once
#include <string>

#include "app/values/array.h"
#include "app/values/tree.h"
#include "app/values/value.h"

// Texts are bytes: positions and lengths count bytes from 1, "é" has length 2. Nothing here fails: positions
// and counts outside a text give what there is, or "".
namespace app {

// The byte 250 joins the fields of values kept on the device; it never occurs in UTF-8.
inline const std::string field_separator = "\xFA";
inline const std::string _CrLf = "\r\n";

double _Len(const std::string& t);
std::string _Left(const std::string& t, double n);
std::string _Right(const std::string& t, double n);
// n bytes from position start on.
std::string _Mid(const std::string& t, double start, double n);

// Where sub first begins at or after start; 0 when nowhere.
double _Instr(double start, const std::string& t, const std::string& sub);
// Where sub last stands within the bytes 1 to start; 0 when nowhere. Search a whole text from _Len(t).
double _InstrRev(double start, const std::string& t, const std::string& sub);

// Cuts blanks at both ends, and only blanks: line breaks and tabs stay.
std::string _Trim(const std::string& t);
// ASCII letters only.
std::string _Ucase(const std::string& t);
std::string _Lcase(const std::string& t);

// A text of the one byte n; "" when n is no byte.
std::string _Chr(double n);
// The first byte; 0 for "".
double _Asc(const std::string& t);
std::string _Space(double n);

// A number as plain decimal text: whole numbers in full, others with at most 14 significant digits, never an
// exponent, trailing zeros or a sign before 0. What is no number is "0".
std::string _Str(double x);
// Hexadecimal digits in capitals, "" for what is below 0.
std::string _Hex(double n);

// Every occurrence of find replaced. In find and repl "%" followed by one of ^$()%.[]*+-? means that
// character alone, so "%%20" is "%20"; everything else, a lonely "%" too, stands for itself.
std::string _Replace(const std::string& t, const std::string& find, const std::string& repl);
// The same without any escape: for texts that aren't known when the code is written.
std::string replace_plain(const std::string& t, const std::string& find, const std::string& repl);

// Field n, from 1, of a text split on the field separator or on sep; "" when there is none.
std::string _Pick_Value(const std::string& t, double n);
std::string _Pick_Value_C(const std::string& t, double n, const std::string& sep);
// All fields, empty ones too; "" has none.
List _String_to_Table(const std::string& t, const std::string& sep);
// Puts all fields into list and returns their number.
double _Explode(const std::string& t, const std::string& sep, List& list);
// The entry of the comma list codes that stands where v stands in the comma list names, or "".
std::string _Decrypt(const std::string& v, const std::string& names, const std::string& codes);

// "[a][b]" is a list of two values, "[[1][Ann]][[2][Bob]]" a list of two lists. "[]" reads as an empty value
// and as an empty list alike. With numeric, values become numbers.
Tree _Brackets_to_Array(const std::string& t, bool numeric = false);
std::string _Array_to_Brackets(const Tree& list);
std::string _Array_to_Brackets(const List& list);

}  // namespace app
