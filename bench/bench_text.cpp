/*
 * Times base64, the cipher and the splitting of text on one shared sample. Each benchmark hands
 * its work as a lambda to measure, which runs it in the loop and reports the speed.
 */
#include <cstdint>

#include <benchmark/benchmark.h>

#include "app/values/encoding.h"
#include "app/values/text.h"

// Whole answers and statements pass through these; figures are for a text of one megabyte.
namespace {

const std::string& megabyte() {
    static const std::string text = [] {
        std::string t;
        while (t.size() < 1 << 20) t += "{\"12\",\"Avenida Siempre Viva 742, piso é\",\"7.25\"}~";
        return t;
    }();
    return text;
}

template <class Work>
void measure(benchmark::State& state, Work work) {
    for (auto _ : state) benchmark::DoNotOptimize(work());
    // Counts the plain text for decoders too, so their speed compares with the encoders'.
    state.SetBytesProcessed(static_cast<int64_t>(state.iterations() * megabyte().size()));
}

void base64_encode(benchmark::State& state) {
    measure(state, [] { return app::_Enc_base64(megabyte()); });
}
void base64_decode(benchmark::State& state) {
    // The coded text is made once in the capture, before the loop, and so isn't measured.
    measure(state, [coded = app::_Enc_base64(megabyte())] { return app::_Dec_base64(coded); });
}
void encipher(benchmark::State& state) {
    measure(state, [] { return app::_dEnc(megabyte(), "1", "2"); });
}
void decipher(benchmark::State& state) {
    measure(state, [coded = app::_dEnc(megabyte(), "1", "2")] { return app::_dDen(coded, "1", "2"); });
}
void split(benchmark::State& state) {
    measure(state, [] { return app::_String_to_Table(megabyte(), "~"); });
}

BENCHMARK(base64_encode);
BENCHMARK(base64_decode);
BENCHMARK(encipher);
BENCHMARK(decipher);
BENCHMARK(split);

}  // namespace
