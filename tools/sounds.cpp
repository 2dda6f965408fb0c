// Plays the notes of resources/sounds.txt, which also explains its lines, into sound files.
//
//   sounds TABLE OUTPUT_FOLDER
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <map>
#include <numbers>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

namespace {

// Mixes every note of a table line into a buffer of float samples kept under the line's first
// word. add_line reads the line's settings, Track turns its words into start times and lengths,
// and play computes each note's wave and adds it to the buffer. Lines with the same name share one
// buffer and all start at time 0, so they sound together. Files are written only after the whole
// table has been read, so a bad line stops the run before any output.
constexpr int rate = 44100;
constexpr double peak = 0.7;  // of full loudness, the same for every sound

using Samples = std::vector<float>;

struct Partial {
    double ratio, loudness;
};

// How a voice sounds: its partials, how fast it comes, how fast it fades by itself (0 holds until the note's
// end) and how long it rings on afterwards.
struct Voice {
    std::vector<Partial> partials;
    // In seconds, except decay, which is a rate per second: at 5 the note falls to about 37% in
    // 0.2 seconds.
    double attack, decay, release;
    double noise = 0;
};

const std::map<std::string, Voice> voices{
    {"bell", {{{1, 1}, {2, 0.3}, {3.01, 0.12}, {5.4, 0.04}}, 0.003, 5, 0.9}},
    {"wood", {{{1, 1}, {3.9, 0.22}, {9.2, 0.05}}, 0.002, 11, 0.25}},
    {"soft", {{{1, 1}, {2, 0.18}, {3, 0.05}}, 0.06, 1.2, 0.5}},
    {"bass", {{{1, 1}, {2, 0.4}, {3, 0.12}}, 0.008, 3, 0.08}},
    {"horn", {{{1, 1}, {2, 0.8}, {3, 0.6}, {4, 0.4}, {5, 0.3}, {6, 0.2}, {7, 0.1}}, 0.015, 0, 0.06}},
    {"chip", {{{1, 1}, {3, 0.3}, {5, 0.14}, {7, 0.07}}, 0.003, 6, 0.05}},
    {"tick", {{{1, 0.3}}, 0.001, 70, 0.02, 0.5}},
};

// "C4" to "B7" with "#" for a half step up: A4 is 440 Hz.
double frequency(const std::string& note) {
    // A letter's index is its half steps above C: D is 2, F is 5, B is 11. The blanks stand for
    // the sharps, so a blank must be refused as a letter below.
    static const std::string letters = "C D EF G A B";
    const size_t step = note.empty() || note[0] == ' ' ? std::string::npos : letters.find(note[0]);
    const bool sharp = note.size() == 3 && note[1] == '#';
    if (step == std::string::npos || (note.size() != 2 && !sharp) || !std::isdigit(note.back())) {
        throw std::runtime_error("no note \"" + note + "\"");
    }
    // 57 is A4's own count, 9 + 12 * 4, so A4 gives 0. C5 gives 0 + 60 - 57 = 3, about 523.25 Hz.
    const int half_steps = int(step) + sharp + 12 * (note.back() - '0') - 57;
    return 440 * std::pow(2, half_steps / 12.0);
}

void play(Samples& sound, const Voice& voice, double pitch, double start, double length, double loudness) {
    const size_t first = size_t(start * rate), count = size_t((length + voice.release) * rate);
    // Only ever grows the buffer, with zeros, so what earlier notes left there stays.
    if (sound.size() < first + count) sound.resize(first + count);
    // The same seed for each note makes the noise, and so the files, repeatable.
    uint32_t noise = 1;
    for (size_t i = 0; i < count; ++i) {
        const double time = double(i) / rate;
        double value = 0;
        for (const Partial& partial : voice.partials) {
            // Higher partials fade sooner, as they do on everything that is struck.
            value += partial.loudness * std::exp(-voice.decay * (partial.ratio - 1) * time / 2) *
                     std::sin(2 * std::numbers::pi * pitch * partial.ratio * time);
        }
        // Relies on unsigned overflow wrapping at 32 bits; the next line maps the result to -1 up
        // to just below 1.
        noise = noise * 1664525 + 1013904223;
        value += voice.noise * (noise / 2147483648.0 - 1);
        value *= std::min(1.0, time / voice.attack) * std::exp(-voice.decay * time);
        // Falls from 1 at the note's end to 0 when the release is over, so the sound doesn't break
        // off with a click.
        if (time > length) value *= std::pow(1 - (time - length) / voice.release, 2);
        sound[first + i] += float(value * loudness);
    }
}

// Adds one line's notes: "E5" lasts a beat, "E5*3" three, "C5+E5" sound together, "-" is a pause, and what
// stands between "4(" and ")" is played four times.
class Track {
  public:
    Track(Samples& sound, const Voice& voice, double beat, double loudness)
        : sound_(sound), voice_(voice), beat_(beat), loudness_(loudness) {}

    // Calls itself for the words of a repeat; time_ runs on through those calls, so each round
    // follows the one before.
    void add(const std::vector<std::string>& words) {
        for (size_t i = 0; i < words.size(); ++i) {
            if (words[i].back() != '(') {
                add_note(words[i]);
                continue;
            }
            const auto end = std::find(words.begin() + i, words.end(), ")");
            if (end == words.end()) throw std::runtime_error("a repeat has no end");
            const std::vector<std::string> part(words.begin() + i + 1, end);
            // stoi stops at the bracket, so "4(" gives 4.
            for (int times = std::stoi(words[i]); times > 0; --times) add(part);
            // Stands on the ")" now, and the loop's ++i steps past it.
            i = size_t(end - words.begin());
        }
    }

  private:
    void add_note(const std::string& word) {
        const size_t star = word.find('*');
        const double length = beat_ * (star == std::string::npos ? 1 : std::stod(word.substr(star + 1)));
        std::istringstream notes(word.substr(0, star));
        for (std::string note; std::getline(notes, note, '+');) {
            if (note != "-") play(sound_, voice_, frequency(note), time_, length, loudness_);
        }
        // Leaves out the release, so a note's tail overlaps the next note. A pause moves the time
        // on too.
        time_ += length;
    }

    // Both references must outlive the Track.
    Samples& sound_;
    const Voice& voice_;
    const double beat_, loudness_;
    double time_ = 0;
};

void add_line(std::map<std::string, Samples>& sounds, const std::string& line) {
    std::istringstream words(line);
    std::string name, voice;
    // Stays 0 when the number is missing or unreadable, which the check below refuses.
    double beats_a_minute = 0;
    words >> name >> beats_a_minute >> voice;
    const size_t slash = voice.find('/');
    // "bell/40" gives 0.4. As write() scales each sound to the same peak, this only balances lines
    // that share a name.
    const double loudness = slash == std::string::npos ? 1 : std::stod(voice.substr(slash + 1)) / 100;
    const auto found = voices.find(voice.substr(0, slash));
    if (beats_a_minute <= 0 || found == voices.end()) throw std::runtime_error("not a line of the table");
    std::vector<std::string> notes;
    for (std::string note; words >> note;) notes.push_back(note);
    Track(sounds[name], found->second, 60 / beats_a_minute, loudness).add(notes);
}

// Writes the lowest byte first, as WAV needs, whatever the machine's own order. Callers name the
// type because it sets the field's width.
template <class Number>
void put(std::ostream& file, Number value) {
    for (size_t i = 0; i < sizeof value; ++i) file.put(char(value >> (8 * i)));
}

// The files are WAV whatever their names end in: the app knows file types by their content.
void write(const std::filesystem::path& path, const Samples& sound) {
    // Not 0, so that a silent sound isn't divided by zero.
    float loudest = 1e-9f;
    for (const float value : sound) loudest = std::max(loudest, std::abs(value));
    std::filesystem::create_directories(path.parent_path());
    std::ofstream file(path, std::ios::binary);
    const uint32_t bytes = uint32_t(sound.size() * 2);
    file << "RIFF";
    // The bytes that follow this field before the samples: 4 for "WAVE", 24 for the format block,
    // 8 for the data heading.
    put<uint32_t>(file, 36 + bytes);
    file << "WAVEfmt ";
    put<uint32_t>(file, 16);
    put<uint16_t>(file, 1);  // plain samples
    put<uint16_t>(file, 1);  // one channel
    put<uint32_t>(file, rate);
    put<uint32_t>(file, rate * 2);
    put<uint16_t>(file, 2);
    put<uint16_t>(file, 16);
    file << "data";
    put<uint32_t>(file, bytes);
    // The loudest sample becomes 0.7 * 32767, cut to 22936.
    for (const float value : sound) put<uint16_t>(file, uint16_t(int16_t(value / loudest * peak * 32767)));
    // Also catches a file that couldn't be opened, since the stream stays failed.
    if (!file.flush()) throw std::runtime_error("cannot write " + path.string());
}

void play_table(const std::string& table, const std::filesystem::path& folder) {
    std::ifstream lines(table);
    if (!lines) throw std::runtime_error("cannot read " + table);
    std::map<std::string, Samples> sounds;
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        if (line.empty() || line[0] == '#') continue;
        try {
            add_line(sounds, line);
        } catch (const std::exception& error) {
            throw std::runtime_error(table + ":" + std::to_string(number) + ": " + error.what());
        }
    }
    for (const auto& [name, sound] : sounds) write(folder / name, sound);
}

}  // namespace

int main(int count, char** arguments) {
    if (count != 3) {
        std::fprintf(stderr, "usage: sounds TABLE OUTPUT_FOLDER\n");
        return 2;
    }
    try {
        play_table(arguments[1], arguments[2]);
    } catch (const std::exception& error) {
        std::fprintf(stderr, "sounds: %s\n", error.what());
        return 1;
    }
}
