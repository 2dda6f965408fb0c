// Reading an answer of 5,000 rows and 12 columns, against a common JSON library on the same data.
#include <cstdint>

#include <benchmark/benchmark.h>

#include <nlohmann/json.hpp>

#include "app/values/record.h"

namespace {

constexpr int rows = 5000, columns = 12;

// Columns 0, 3, 6 and 9 hold digits, the others text with a comma inside: row 2 gives "37" in
// column 3 and "Calle 2, Centro" in column 4. The comma makes a reader heed the quotes, since
// commas also part the values.
std::string value(int row, int column) {
    return column % 3 == 0 ? std::to_string(row * 17 + column) : "Calle " + std::to_string(row) + ", Centro";
}

// The counts in the head are written out, so they must be changed together with rows and columns.
std::string answer_text() {
    std::string text = "V_DB_REC={FIELDCOUNT=12,RECORDCOUNT=5000,FIELDS={NAME={\"A\"}}";
    for (int column = 0; column < columns; ++column) {
        text += ",COLUMN_" + std::to_string(column) + "={";
        for (int row = 0; row < rows; ++row) text += (row ? ",\"" : "\"") + value(row, column) + "\"";
        text += "}";
    }
    return text + "};V_DB_WARNINGERROR=false;";
}

// The same values as strings, one array for each column; the first push_back turns a new, null
// entry into an array.
std::string json_text() {
    nlohmann::json json;
    for (int column = 0; column < columns; ++column)
        for (int row = 0; row < rows; ++row)
            json["COLUMN_" + std::to_string(column)].push_back(value(row, column));
    return json.dump();
}

void read_answer(benchmark::State& state) {
    const auto text = std::make_shared<const std::string>(answer_text());
    for (auto _ : state) benchmark::DoNotOptimize(app::Answer::read(text, "V").record.RECORDCOUNT);
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * text->size()));
}
BENCHMARK(read_answer)->Unit(benchmark::kMicrosecond);

// Going row by row takes in the lookup of a column by name for each value, and the making of that
// name. Rows count from 1 here.
void read_answer_and_every_value(benchmark::State& state) {
    const auto text = std::make_shared<const std::string>(answer_text());
    for (auto _ : state) {
        const app::Record record = app::Answer::read(text, "V").record;
        for (int row = 1; row <= record.RECORDCOUNT; ++row)
            for (int column = 0; column < columns; ++column)
                benchmark::DoNotOptimize(record["COLUMN_" + std::to_string(column)][row].text().size());
    }
}
BENCHMARK(read_answer_and_every_value)->Unit(benchmark::kMicrosecond);

void read_json(benchmark::State& state) {
    const std::string text = json_text();
    for (auto _ : state) benchmark::DoNotOptimize(nlohmann::json::parse(text).size());
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * text.size()));
}
BENCHMARK(read_json)->Unit(benchmark::kMicrosecond);

}  // namespace
