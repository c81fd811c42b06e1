// soundmaker EFFECTS MUSIC LIST: generates all sounds of the game as WAV files with 48 kHz and 16 bit. Writes
// the effects (mono) into the folder EFFECTS and the menu music (stereo) into the folder MUSIC, and length,
// loudness and peak of each file into the file LIST.
//
// The sounds are simulated: bodies of wood, brass, rubber and phenolic resin are struck or rubbed, and
// vibrate as real bodies do. All of them are in the same room and have its echo. The sounds are defined in
// three tables: the bodies, `sounds` and `tunes`.
//
// soundmaker --score: prints the chords of the music, with a warning for each unintended dissonance.

#include <algorithm>
#include <array>
#include <atomic>
#include <cmath>
#include <complex>
#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <future>
#include <iostream>
#include <iterator>
#include <numbers>
#include <sstream>
#include <stdexcept>
#include <string>
#include <string_view>
#include <thread>
#include <variant>
#include <vector>

constexpr double kRate = 48000;
constexpr double kPi = std::numbers::pi;

// -----------------------------------------------------------------------------------------------------------
// Types for the three tables

/// A mode in which a body vibrates.
struct Mode {
  double ratio;    // its frequency as a multiple of the body's `hz`
  double seconds;  // time to fade by 60 dB
  double level;    // dB: its strength after a blow, relative to the other modes
};

/// An object that can be struck or rubbed. Without modes, only the blow or the rubbing itself is audible.
struct Body {
  double hz;
  std::vector<Mode> modes;
};

/// Strikes a body: once, several times as a bouncing coin does, or once for each note.
struct Hit {
  const Body& on;
  double at = 0;                // seconds
  double level = 0;             // dB: the peak of this layer, relative to the other layers
  double contact = 0.3;         // duration of the contact in ms; a short contact sounds hard and bright
  double pitch = 1;             // factor; above 1: a smaller body of the same kind
  std::string_view notes = {};  // "G4 B4 D5": a blow for each note
  int times = 1;
  double gap = 0.1;   // seconds from blow to blow
  double shrink = 1;  // factor for the length of each further gap
  double fade = 0;    // dB: change of the level from blow to blow
  double loose = 0;   // 0 to 1: random variation of time, pitch and level
  double hold = 99;   // seconds until a hand damps the body
};

/// Rubs a body, rolls over it, or blows at it.
struct Rub {
  const Body& on;
  double at = 0;
  double level = 0;
  double attack = 0.01;  // seconds to the full level
  double decay = 0.1;    // seconds to fade by 60 dB
  double from = 1000;    // Hz: middle frequency of the noise at its beginning
  double to = 1000;      // Hz: middle frequency at its end
  double narrow = 0.7;   // bandwidth of the noise: 0.5 is a wide hiss, 3 a whistle
  double flutter = 0;    // Hz: how often the level rises and falls, as with a rolling ball
  double grains = 0;     // grains per second, for creaking and crumbling; 0: an even hiss
};

using Layer = std::variant<Hit, Rub>;

struct Sound {
  std::string_view name;
  double loudness;  // LUFS of its loudest 0.4 s, on both speakers; OpenAL plays mono clips 4.5 dB quieter
  double room;      // dB: the room's echo, relative to the sound itself
  std::vector<Layer> layers;
};

/// A bar of a tune. `bass`, `lead` and `comp` have a sign for each half beat: a note that begins, "-" if the
/// note continues, "." for silence.
struct Bar {
  std::string_view chord;    // name of the chord, only for the reader and for --score
  std::string_view voicing;  // notes of the piano's chord, from the lowest
  std::string_view bass;
  std::string_view lead;
  std::string_view comp = {};  // rhythm of the chords in this bar; empty: from `Tune::comp`
};

struct Tune {
  std::string_view name;
  double bpm;
  int beats;          // per bar
  double swing;       // where the second half of a beat begins: 0.5 is straight, 0.67 a full shuffle
  const Body& lead;   // instrument of the melody
  double lead_level;  // dB: the melody, relative to the chords
  /// Rhythms of the chords, each for a bar, which repeat: "x" plays the chord of this bar, ">" that of the
  /// next bar.
  std::vector<std::string_view> comp;
  std::vector<Bar> bars;  // the music fades out in the last bar; then the tune ends or repeats
};

// -----------------------------------------------------------------------------------------------------------
// Bodies

/// Returns a plucked string. `pluck`: where the finger plucks it, 0 to 0.5 of its length; this mutes some
/// overtones.
Body String(double hz, double seconds, double pluck, double stiffness) {
  Body body{hz, {}};
  const double first = std::sin(kPi * pluck);
  for (int n = 1; n <= 12; ++n) {
    const double strength = std::abs(std::sin(n * kPi * pluck)) / (n * first);
    if (strength < 0.01) continue;
    const double ratio = n * std::sqrt(1 + stiffness * n * n);
    body.modes.push_back({ratio, seconds / (1 + 0.35 * (n - 1)), 20 * std::log10(strength)});
  }
  return body;
}

// clang-format off
const Body air{1000, {}};

// Parts of the pool table. The pitches of their modes are in kHz (with `hz` 1000) or in hundreds of Hz.
const Body ball{1000, {{2.4, .014, -3}, {3.9, .012, 0}, {5.8, .010, 1}, {8.1, .008, 1}, {12.4, .005, -3}}};
const Body slate{100, {{1.7, .07, 0}, {2.9, .05, -3}, {4.6, .04, -7}, {7.3, .03, -12}}};
const Body rubber{100, {{1.05, .11, 0}, {1.9, .08, -4}, {3.3, .05, -9}}};
const Body rail{100, {{2.3, .07, 0}, {4.1, .055, -2}, {6.7, .04, -5}, {10.9, .03, -9}, {16.8, .02, -14}}};
const Body leather{100, {{1.4, .05, 0}, {2.6, .04, -2}, {4.9, .025, -6}, {9.5, .015, -12}}};
// A maple rod of 1.47 m, in which sound travels at 4500 m/s. The lower modes come from its bending.
const Body cue{1530, {{.17, .05, -10}, {.42, .045, -5}, {1, .035, 0}, {2, .022, 1}, {3, .015, 0}}};

// Small objects.
const Body knob{1000, {{.52, .030, -6}, {1.25, .024, 0}, {2.3, .016, -5}, {3.9, .010, -10}}};
const Body box{100, {{1.5, .12, 0}, {2.4, .10, -2}, {3.9, .07, -4}, {6.2, .05, -8}, {10.5, .03, -12}}};
const Body wicker{1000, {{.7, .03, -3}, {1.1, .025, 0}, {1.9, .02, -3}, {3.1, .012, -7}}};
const Body clay{1000, {{1.05, .08, -3}, {1.8, .08, 0}, {2.7, .06, -2}, {4.4, .05, -4}, {8.6, .03, -9}}};
// A heavy gold coin, with the modes of a round plate.
const Body coin{3700, {{1, .24, 0}, {1.013, .22, -4}, {1.73, .17, -3}, {2.33, .14, -4}, {3.91, .08, -9}}};
const Body crystal{1500, {{1, .7, 0}, {1.004, .7, -13}, {2.32, .4, -7}, {4.25, .2, -13}, {6.63, .1, -20}}};

// Instruments. The modes describe the note at `hz`; higher notes fade sooner.
const Body brass{440, {{1, 2.1, 0}, {1.003, 1.9, -9}, {2.76, .4, -17}, {3.98, .7, -7}, {9.8, .14, -12}}};
const Body wood{440, {{1, .34, 0}, {2.4, .05, -8}, {3.92, .10, -4}, {6.3, .03, -7}, {9.2, .03, -7}}};
// An electric piano. Its pickup adds overtones to the pure tone of a tine; overtone n fades n times as fast.
// The last mode is the ping of the hammer.
const Body tines{262, {{1, 4.4, 0}, {2, 2.2, -1}, {3, 1.45, -5}, {4, 1.1, -9}, {5, .9, -13}, {7.1, .2, -12}}};
const Body bass = String(65, 2.4, .21, .00006);
const Body guitar = String(330, 2.0, .27, .00002);
const Body drum{100, {{1.85, .10, 0}, {2.95, .08, -4}, {4.2, .06, -8}, {6.1, .04, -12}}};

// -----------------------------------------------------------------------------------------------------------
// Effects. All notes are G, A, B, D or E, so that effects that play at the same time are in harmony.

const std::vector<Sound> sounds = {
  // The table. These are the hardest hits; the game plays slower hits more quietly.
  {"bump_ball", -25, -15, {
    Hit{.on = ball, .contact = .15},
    Rub{.on = air, .level = -12, .attack = .0002, .decay = .005, .from = 8000, .to = 5000, .narrow = .5},
    Hit{.on = slate, .level = -24, .contact = 1}}},
  // The thud of the rubber. Phones play nothing below 500 Hz, so the wood of the rail must be audible too.
  {"bump_table", -24, -17, {
    Hit{.on = rubber, .level = -7, .contact = 4},
    Hit{.on = rail, .level = 1, .contact = .45, .pitch = 1.35},
    Rub{.on = air, .level = -12, .attack = .002, .decay = .05, .from = 1400, .to = 700}}},
  {"pot", -19, -15, {
    Hit{.on = leather, .level = -2, .contact = .9},
    Hit{.on = rail, .at = .035, .level = -2, .contact = .35, .pitch = 1.2, .times = 3, .gap = .05, .fade = -3,
        .loose = .4},
    Rub{.on = leather, .level = -12, .attack = .02, .decay = .2, .from = 900, .to = 500, .grains = 900},
    Hit{.on = box, .at = .2, .level = -4, .contact = .7},
    Hit{.on = ball, .at = .31, .level = -7, .contact = .25, .pitch = .85},
    Rub{.on = box, .at = .2, .level = -11, .attack = .1, .decay = .9, .from = 900, .to = 400, .flutter = 9}}},
  // Leather and chalk from the tip, wood from the shaft; in harder shots also the ball.
  {"shot_light", -28, -19, {
    Hit{.on = cue, .contact = .7},
    Hit{.on = leather, .level = -7, .contact = 1.5},
    Rub{.on = air, .level = -18, .attack = .001, .decay = .02, .from = 3000, .to = 2000}}},
  {"shot_mid", -25, -18, {
    Hit{.on = cue, .contact = .5},
    Hit{.on = leather, .level = -6, .contact = 1.2},
    Hit{.on = ball, .level = -12, .contact = .3, .pitch = .85},
    Rub{.on = air, .level = -16, .attack = .001, .decay = .025, .from = 3500, .to = 2200}}},
  {"shot_heavy", -22, -17, {
    Hit{.on = cue, .contact = .36},
    Hit{.on = leather, .level = -8, .contact = .8},
    Hit{.on = ball, .level = -4, .contact = .22, .pitch = .85},
    Hit{.on = slate, .level = -17, .contact = 1.2},
    Rub{.on = air, .level = -14, .attack = .001, .decay = .03, .from = 4000, .to = 2500}}},
  // The cue ball is put down on the cloth.
  {"putBall", -30, -20, {
    Hit{.on = slate, .contact = 1.2},
    Hit{.on = ball, .level = -5, .contact = .4, .pitch = .85}}},

  // Events in a match.
  {"matching", -29, -24, {
    Hit{.on = knob, .contact = .35, .pitch = .9},
    Hit{.on = brass, .level = -20, .contact = .2, .notes = "D6", .hold = .02}}},
  {"match_success", -15, -14, {
    Hit{.on = box, .level = -3, .contact = 1.2, .times = 2, .gap = .13},
    Hit{.on = brass, .at = .13, .level = -2, .contact = .25, .notes = "G4 D5 B5", .gap = .018, .hold = .5},
    Hit{.on = tines, .at = .13, .level = -4, .contact = .5, .notes = "G3 D4 A4", .gap = .01, .hold = .6}}},
  {"newTurn", -23, -18, {
    Hit{.on = wood, .contact = .25, .notes = "D5 G5", .gap = .11, .fade = 1},
    Hit{.on = brass, .at = .11, .level = -9, .contact = .25, .notes = "G5", .hold = .2}}},
  // Like `newTurn`, but heavier, and the second note is lower than the first.
  {"foul", -22, -17, {
    Hit{.on = wood, .contact = .35, .notes = "D5 A4", .gap = .13, .fade = 1},
    Hit{.on = box, .at = .13, .level = -3, .contact = 2, .pitch = .8},
    Hit{.on = tines, .at = .13, .level = -9, .contact = .7, .notes = "D4 A4", .gap = .01, .hold = .25}}},
  {"timeLeft", -18, -20, {
    Hit{.on = knob, .contact = .25, .pitch = 1.15},
    Hit{.on = box, .at = .004, .level = -3, .contact = .9, .pitch = 1.5},
    Hit{.on = brass, .level = -10, .contact = .2, .notes = "E6", .hold = .12}}},
  {"win", -14, -12, {
    Hit{.on = brass, .contact = .25, .notes = "D5 G5 B5 D6", .gap = .12, .fade = .5, .loose = .05},
    Hit{.on = tines, .at = .36, .level = -1, .contact = .5, .notes = "G3 B3 E4 A4", .gap = .012, .hold = 1.3},
    Hit{.on = bass, .at = .36, .level = -1, .contact = 3, .notes = "G2", .hold = 1.3},
    Hit{.on = tines, .level = -6, .contact = .5, .notes = "G3 B3 D4", .gap = .01, .hold = .3}}},
  {"lose", -17, -13, {
    Hit{.on = tines, .contact = .7, .notes = "B4 A4 E4", .gap = .24, .fade = -1, .loose = .04, .hold = .7},
    Hit{.on = tines, .at = .49, .level = -4, .contact = .8, .notes = "G3 B3 D4", .gap = .014, .hold = 1},
    Hit{.on = bass, .at = .48, .level = -3, .contact = 4, .notes = "E2", .hold = 1}}},
  {"defaultPot", -21, -16, {
    Hit{.on = wood, .contact = .2, .notes = "G5"},
    Hit{.on = brass, .level = -5, .contact = .25, .notes = "G5", .hold = .25}}},
  // For cues with special effects, by the level of the effects. The game also changes the pitch for each cue.
  {"cuePot0", -21, -16, {
    Hit{.on = wood, .contact = .2, .notes = "G5 D5", .gap = .07},
    Hit{.on = guitar, .level = -3, .contact = .4, .notes = "G4", .hold = .4}}},
  {"cuePot1", -20, -15, {
    Hit{.on = wood, .level = -3, .contact = .2, .notes = "G5"},
    Hit{.on = crystal, .contact = .15, .notes = "D6 G6", .gap = .06, .hold = .5}}},
  {"cuePot2", -19, -15, {
    Hit{.on = slate, .level = -6, .contact = 2.5},
    Hit{.on = brass, .contact = .2, .notes = "G5 D6", .gap = .05, .hold = .6},
    Hit{.on = crystal, .at = .1, .level = -5, .contact = .15, .notes = "B6", .hold = .6},
    Hit{.on = tines, .at = .05, .level = -6, .contact = .5, .notes = "G4 D5", .gap = .01, .hold = .6}}},
  {"combo2", -20, -15, {
    Hit{.on = wood, .contact = .2, .notes = "G5 B5", .gap = .085},
    Hit{.on = brass, .level = -5, .contact = .25, .notes = "G5 B5", .gap = .085, .hold = .3}}},
  {"combo3", -19, -15, {
    Hit{.on = wood, .contact = .2, .notes = "G5 B5 D6", .gap = .08},
    Hit{.on = brass, .level = -4, .contact = .22, .notes = "G5 B5 D6", .gap = .08, .hold = .4}}},
  {"combo4", -18, -14, {
    Hit{.on = wood, .contact = .2, .notes = "G5 B5 D6 E6", .gap = .075},
    Hit{.on = brass, .level = -3, .contact = .2, .notes = "G5 B5 D6 E6", .gap = .075, .hold = .6},
    Hit{.on = tines, .at = .225, .level = -5, .contact = .5, .notes = "G4 B4 D5", .gap = .01, .hold = .5}}},

  // Menus.
  {"button_click", -28, -24, {
    Hit{.on = knob, .contact = .45},
    Hit{.on = knob, .at = .028, .level = -13, .contact = .4, .pitch = 1.2}}},
  {"pop_up", -25, -20, {
    Rub{.on = air, .level = -9, .attack = .07, .decay = .16, .from = 450, .to = 1300},
    Hit{.on = box, .at = .07, .contact = 1.8, .pitch = 1.25},
    Hit{.on = knob, .at = .07, .level = -12, .contact = .8, .pitch = .7}}},

  // Coins and prizes.
  {"collect_coin", -21, -18, {
    Hit{.on = coin, .contact = .12, .times = 4, .gap = .085, .shrink = .8, .fade = -2.5, .loose = .5},
    Hit{.on = box, .level = -9, .contact = 1.5, .pitch = 1.4}}},
  {"collect_gem", -21, -15, {
    Hit{.on = crystal, .contact = .15, .notes = "B6 E7", .gap = .09, .fade = -1},
    Hit{.on = knob, .level = -8, .contact = .4}}},
  {"coinLight", -24, -21, {
    Hit{.on = coin, .contact = .12, .pitch = 1.12, .hold = .06},
    Hit{.on = coin, .at = .03, .level = -8, .contact = .12, .pitch = .97, .hold = .05}}},
  {"coinSplash", -15, -16, {
    Hit{.on = coin, .contact = .12, .times = 34, .gap = .07, .shrink = .955, .fade = -.25, .loose = 1},
    Hit{.on = coin, .at = .1, .level = -3, .contact = .2, .pitch = .8, .times = 14, .fade = -.8, .loose = 1},
    Hit{.on = box, .level = -7, .contact = 1, .pitch = 1.3, .times = 9, .gap = .14, .fade = -1, .loose = 1}}},
  {"newCue", -15, -14, {
    Hit{.on = cue, .level = -3, .contact = .8, .pitch = .8, .times = 2, .gap = .07, .fade = -5},
    Hit{.on = rail, .level = -3, .contact = 1.5},
    Hit{.on = brass, .at = .1, .contact = .22, .notes = "G4 D5 A5 B5", .gap = .07, .hold = .9},
    Hit{.on = tines, .at = .1, .level = -4, .contact = .5, .notes = "G3 D4 E4", .gap = .01, .hold = .9}}},
  {"open_box", -15, -15, {
    Hit{.on = knob, .contact = .2, .pitch = 1.3, .times = 2, .gap = .06, .fade = 2},
    Rub{.on = box, .at = .1, .level = -5, .attack = .2, .decay = .35, .from = 500, .to = 900, .grains = 130},
    Hit{.on = box, .at = .46, .level = -1, .contact = 2},
    Hit{.on = brass, .at = .5, .level = -4, .contact = .22, .notes = "D5 G5 A5 D6", .gap = .06, .hold = .8}}},
  {"open_cueFragment", -17, -16, {
    Rub{.on = air, .level = -10, .attack = .09, .decay = .25, .from = 700, .to = 2600, .narrow = 1},
    Hit{.on = cue, .at = .1, .contact = .7, .pitch = 1.25},
    Hit{.on = brass, .at = .1, .level = -5, .contact = .25, .notes = "E5 B5", .gap = .07, .hold = .4}}},
  {"uncover1", -21, -17, {
    Rub{.on = air, .level = -5, .attack = .03, .decay = .09, .from = 1500, .to = 3200},
    Hit{.on = knob, .at = .05, .contact = .6, .pitch = .8},
    Hit{.on = wood, .at = .05, .level = -2, .contact = .25, .notes = "G5"}}},
  {"uncover2", -18, -16, {
    Rub{.on = air, .level = -6, .attack = .03, .decay = .09, .from = 1500, .to = 3200},
    Hit{.on = knob, .at = .05, .level = -2, .contact = .6, .pitch = .8},
    Hit{.on = brass, .at = .05, .contact = .22, .notes = "G5 D6", .gap = .08, .hold = .5}}},
  {"uncover3", -16, -14, {
    Rub{.on = air, .level = -7, .attack = .03, .decay = .09, .from = 1500, .to = 3200},
    Hit{.on = knob, .at = .05, .level = -3, .contact = .6, .pitch = .8},
    Hit{.on = brass, .at = .05, .contact = .2, .notes = "G5 B5 D6 A6", .gap = .075, .hold = .8},
    Hit{.on = tines, .at = .05, .level = -4, .contact = .5, .notes = "G4 D5 E5", .gap = .01, .hold = .8}}},
  {"openHamper", -18, -16, {
    Rub{.on = wicker, .attack = .2, .decay = .35, .from = 900, .to = 1700, .grains = 260},
    Hit{.on = wicker, .at = .42, .contact = 1, .times = 2, .gap = .05, .fade = -5},
    Hit{.on = box, .at = .42, .level = -2, .contact = 2.5}}},
  // For 1.8 s, one piece coin after another starts to fly. `upgradeCueOver` is the burst at the end.
  {"upgradeCue", -18, -15, {
    Rub{.on = air, .level = -6, .attack = 1.7, .decay = .25, .from = 350, .to = 2200, .narrow = 1.2},
    Hit{.on = cue, .contact = .7, .pitch = 1.2, .times = 12, .gap = .23, .shrink = .91, .fade = .4},
    Hit{.on = brass, .level = -5, .notes = "G4 A4 B4 D5 E5 G5 A5 B5", .gap = .22, .hold = .3}}},
  {"upgradeCueOver", -16, -13, {
    Hit{.on = slate, .contact = 3},
    Hit{.on = cue, .level = -3, .contact = .6},
    Hit{.on = brass, .level = -1, .contact = .2, .notes = "G4 D5 B5 E6", .gap = .012, .hold = 1},
    Hit{.on = tines, .level = -3, .contact = .5, .notes = "G3 D4 A4", .gap = .01, .hold = 1},
    Rub{.on = air, .level = -16, .attack = .005, .decay = .6, .from = 5000, .to = 2000}}},
  // The hammer swings for a second, then the bank breaks.
  {"breakPiggy", -16, -14, {
    Rub{.on = air, .at = .45, .level = -17, .attack = .5, .decay = .1, .from = 250, .to = 1100, .narrow = 1},
    Hit{.on = clay, .at = 1, .contact = .3, .pitch = .6},
    Hit{.on = slate, .at = 1, .level = -3, .contact = 2.5},
    Hit{.on = clay, .at = 1, .level = -6, .contact = .2, .times = 16, .gap = .05, .fade = -1.1, .loose = 1},
    Hit{.on = coin, .at = 1, .level = -7, .contact = .12, .times = 30, .gap = .05, .fade = -.4, .loose = 1}}},
  {"winHamperCoin", -17, -15, {
    Hit{.on = coin, .contact = .12, .times = 3, .gap = .07, .shrink = .8, .fade = -3, .loose = .3},
    Hit{.on = brass, .at = .05, .level = -1, .contact = .22, .notes = "B4 E5 G5", .gap = .075, .hold = .6}}},
};

// -----------------------------------------------------------------------------------------------------------
// Menu music

constexpr double kMusicLoudness = -24;  // LUFS over the whole tune

const std::vector<Tune> tunes = {
  {"music_lamplight", 76, 4, .61, brass, -5,
   {"x - - - . . x -", "- - - . x - . .", "x - - . . x - -", "- - . . . . x -"}, {
    {"Gmaj9", "B3 D4 F#4 A4", "G2 - - - D2 - - .", ". . . B4 D5 - - -"},
    {"Cmaj9", "B3 D4 E4 G4", "C2 - - - G2 - - .", "- . . . D5 - E5 -"},
    {"Bm11", "A3 D4 E4 F#4", "B1 - - - F#2 - - .", "D5 - - - . . A4 -"},
    {"E7b9b13", "G#3 C4 D4 F4", "E2 - - - - - G#1 -", "C5 - - - D5 - . ."},
    {"Am9", "G3 B3 C4 E4", "A1 - - - E2 - - .", "E5 - - - - . . ."},
    {"D13", "F#3 B3 C4 E4", "D2 - - - A1 - - .", ". . . A4 B4 - - -"},
    {"Gmaj9", "F#3 A3 B3 D4", "G1 - - - D2 - - .", "- - A4 - . . . ."},
    {"D9sus", "G3 A3 C4 E4", "D2 - - - A1 - D2 -", ". . . . E5 - D5 -"},
    {"Gmaj9", "A3 B3 D4 F#4", "G2 - - - D2 - - .", "B4 - - - . . D5 -"},
    {"Cmaj9", "G3 B3 D4 E4", "C2 - - - E2 - - .", "E5 - - - . . B4 -"},
    {"Cm6/9", "G3 A3 D4 Eb4", "C2 - - - G1 - - .", "A4 - - - - . . ."},
    {"Bm11", "F#3 A3 D4 E4", "B1 - - - F#2 - - .", ". . . D5 E5 - D5 -"},
    {"Bbdim7", "G3 Bb3 C#4 E4", "Bb1 - - - E2 - - .", "C#5 - - - E5 - - -"},
    {"Am9", "G3 B3 C4 E4", "A1 - - - E2 - - .", "D5 - - - . . B4 -"},
    {"D13b9", "F#3 B3 C4 Eb4", "D2 - - - A1 - - .", "B4 - - - A4 - - -"},
    {"Gmaj9", "F#3 A3 B3 D4", "G1 - - - - - - .", "D5 - - - - - - .", "x - - - - - - ."}}},
  {"music_mahogany", 88, 4, .5, guitar, -3,
   {"x - . x - - . >", "- - . x - . x -", "x - . x - - . >", "- - x - . . x -"}, {
    {"Dmaj9", "C#4 E4 F#4 A4", "D2 - - A1 - - A1 .", ". . . . A4 - B4 -"},
    {"D6/9", "B3 E4 F#4 A4", "D2 - - A1 - - A1 .", "E5 - - - - - D5 -"},
    {"Em9", "B3 D4 F#4 G4", "E2 - - B1 - - B1 .", "B4 - - - . . . ."},
    {"A9sus", "B3 D4 E4 G4", "A1 - - E2 - - E2 .", ". . A4 - B4 - D5 -"},
    {"F#m11", "B3 C#4 E4 A4", "F#1 - - C#2 - - C#2 .", "E5 - - - - - C#5 -"},
    {"B7b9b13", "A3 C4 D#4 G4", "B1 - - D#2 - - B1 .", "B4 - - - . . . ."},
    {"Em9", "G3 B3 D4 F#4", "E2 - - B1 - - B1 .", ". . B4 - D5 - E5 -"},
    {"A13", "G3 B3 C#4 F#4", "A1 - - E2 - - A1 .", "C#5 - - - - - B4 -"},
    {"Dmaj9", "F#3 A3 C#4 E4", "D2 - - A1 - - A1 .", "A4 - - - . . . ."},
    {"Fdim7", "G#3 B3 D4 F4", "F1 - - B1 - - F1 .", ". . . . B4 - D5 -"},
    {"Em9", "G3 B3 D4 F#4", "E2 - - B1 - - B1 .", "E5 - - - D5 - B4 -"},
    {"A13b9", "G3 Bb3 C#4 F#4", "A1 - - E2 - - A1 .", "C#5 - - - . . . ."},
    {"Gmaj9", "A3 B3 D4 F#4", "G1 - - D2 - - D2 .", ". . D5 - E5 - F#5 -"},
    {"C13", "A3 Bb3 D4 E4", "C2 - - G1 - - C2 .", "E5 - - - - - D5 -"},
    {"F#m11", "A3 B3 C#4 E4", "F#1 - - C#2 - - C#2 .", "C#5 - - - . . A4 -"},
    {"B7b9b13", "G3 A3 C4 D#4", "B1 - - D#2 - - B1 .", "B4 - - - . . . ."},
    {"Em11", "G3 A3 B3 D4", "E2 - - B1 - - B1 .", ". . G4 - A4 - B4 -"},
    {"A9", "G3 B3 C#4 E4", "A1 - - E2 - - A1 .", "E5 - - - C#5 - B4 -"},
    {"Dmaj9", "F#3 A3 C#4 E4", "D2 - - A1 - - A1 .", "A4 - - - - - . ."},
    {"D6/9", "F#3 A3 B3 E4", "D2 - - - - - - .", "D5 - - - - - - .", "- - - - - - - ."}}},
  {"music_midnight", 66, 4, .64, tines, -4,
   {"x - - - - - . .", "x - - - . x - -", "x - - - - . . >", "- - - - . . x -"}, {
    {"Am9", "G3 B3 C4 E4", "A1 - - - - - E2 -", ". . E5 - D5 - B4 -"},
    {"Fmaj9", "G3 A3 C4 E4", "F1 - - - - - C2 -", "A4 - - - - - . ."},
    {"Dm9", "F3 A3 C4 E4", "D2 - - - - - A1 -", ". . A4 - C5 - E5 -"},
    {"G13", "F3 A3 B3 E4", "G1 - - - - - D2 -", "D5 - - - B4 - . ."},
    {"Cmaj9", "E3 G3 B3 D4", "C2 - - - - - G1 -", ". . G4 - B4 - D5 -"},
    {"A7b9b13", "F3 G3 Bb3 C#4", "A1 - - - - - C#2 -", "C#5 - - - - - . ."},
    {"Dm11", "F3 G3 A3 C4", "D2 - - - - - A1 -", ". . C5 - A4 - G4 -"},
    {"E7b9b13", "F3 G#3 C4 D4", "E2 - - - - - E1 -", "G#4 - - - - - . ."},
    {"Am9", "G3 B3 C4 E4", "A1 - - - - - E2 -", ". . B4 - E5 - G5 -"},
    {"D13", "F#3 B3 C4 E4", "D2 - - - - - A1 -", "E5 - - - - - . ."},
    {"Fmaj9", "G3 A3 C4 E4", "F1 - - - - - C2 -", ". . C5 - E5 - D5 -"},
    {"Bb13", "G3 Ab3 C4 D4", "Bb1 - - - - - F1 -", "C5 - - - - - . ."},
    {"Em11", "G3 A3 B3 D4", "E2 - - - - - B1 -", ". . . . B4 - D5 -"},
    {"A7b9b13", "G3 Bb3 C#4 F4", "A1 - - - - - C#2 -", "C#5 - - - A4 - . ."},
    {"Dm9 G9sus", "F3 A3 C4 E4", "D2 - - - G1 - - -", ". . A4 - C5 - A4 -"},
    {"Cmaj9", "E3 G3 B3 D4", "C2 - - - - - - .", "G4 - - - - - - .", "- - - - - - - ."}}},
  {"music_last_rack", 96, 3, .6, brass, -5,
   {"x - - - . .", ". . x - x -", "x - - - - .", ". . x - . ."}, {
    {"Em9", "G3 B3 D4 F#4", "E2 - - - - .", ". . B4 - D5 -"},
    {"Em9/D", "G3 B3 D4 F#4", "D2 - - - - .", "E5 - - - - -"},
    {"C#m7b5", "G3 B3 C#4 E4", "C#2 - - - - .", "- . . . . ."},
    {"Cmaj9", "G3 B3 D4 E4", "C2 - - - G1 -", ". . D5 - B4 -"},
    {"Am9", "G3 B3 C4 E4", "A1 - - - - .", "A4 - - - - -"},
    {"D13", "F#3 B3 C4 E4", "D2 - - - A1 -", "- . B4 - A4 -"},
    {"Gmaj9", "F#3 A3 B3 D4", "G1 - - - - .", "D5 - - - - -"},
    {"G6/9", "A3 B3 D4 E4", "G1 - - - D2 -", "- . . . . ."},
    {"F#m7b5", "A3 C4 E4 F#4", "F#1 - - - - .", ". . A4 - C5 -"},
    {"B7b9b13", "A3 C4 D#4 G4", "B1 - - - D#2 -", "B4 - - - - -"},
    {"Em9", "G3 B3 D4 F#4", "E2 - - - - .", ". . B4 - E5 -"},
    {"A13", "G3 B3 C#4 F#4", "A1 - - - E2 -", "C#5 - - - - -"},
    {"Am9", "G3 B3 C4 E4", "A1 - - - - .", ". . E5 - D5 -"},
    {"D13b9", "F#3 B3 C4 Eb4", "D2 - - - A1 -", "B4 - - - A4 -"},
    {"Gmaj9", "F#3 A3 B3 D4", "G1 - - - - .", "B4 - - - - -"},
    {"Cmaj9", "E3 G3 B3 D4", "C2 - - - G1 -", "- . . . . ."},
    {"F#m7b5", "E3 A3 C4 E4", "F#1 - - - - .", ". . A4 - E5 -"},
    {"B7b9", "D#3 A3 C4 F#4", "B1 - - - F#2 -", "D#5 - - - B4 -"},
    {"Em9", "D3 G3 B3 F#4", "E2 - - - - .", "D5 - - - - -"},
    {"A13", "C#3 G3 B3 F#4", "A1 - - - E2 -", ". . B4 - C#5 -"},
    {"Cmaj7#11", "E3 G3 B3 F#4", "C2 - - - - .", "D5 - - - B4 -"},
    {"B7b9b13", "D#3 A3 C4 G4", "B1 - - - D#2 -", "A4 - - - - -"},
    {"Em9", "D3 G3 B3 F#4", "E2 - - - - -", "B4 - - - - -", "x - - - - -"},
    {"Em9", "D3 G3 B3 F#4", "- - - - . .", "- - - - . .", "- - - - . ."}}},
};
// clang-format on

// -----------------------------------------------------------------------------------------------------------
// Striking and rubbing

using Signal = std::vector<double>;

double Gain(double db) { return std::pow(10, db / 20); }
constexpr double kFade60dB = 6.91;  // exp(-kFade60dB) is -60 dB
/// Returns the factor from sample to sample for a sound that fades by 60 dB in this time.
double FadePerSample(double seconds) { return std::exp(-kFade60dB / (seconds * kRate)); }
size_t Samples(double seconds) { return size_t(std::lround(std::max(seconds, 0.0) * kRate)); }

/// Random numbers that are the same on every machine and in every build.
class RandomNumbers {
 public:
  explicit RandomNumbers(std::string_view seed) {
    for (char c : seed) state_ = (state_ ^ uint8_t(c)) * 1099511628211u;
  }
  /// Returns a number from -1 to 1, all equally likely.
  double Uniform() {
    state_ = state_ * 6364136223846793005u + 1442695040888963407u;
    return double(state_ >> 11) / double(1ull << 52) - 1;
  }
  /// Returns a number from -1.5 to 1.5, mostly near 0.
  double NearZero() { return (Uniform() + Uniform() + Uniform()) / 2; }

 private:
  uint64_t state_ = 14695981039346656037u;
};

std::vector<std::string> Words(std::string_view text) {
  std::istringstream in{std::string(text)};
  return {std::istream_iterator<std::string>(in), {}};
}

/// Returns the MIDI number of a note: 69 for "A4".
int Key(std::string_view note) {
  constexpr std::array steps{9, 11, 0, 2, 4, 5, 7};  // A to G
  int key = steps.at(size_t(note.at(0) - 'A'));
  if (note[1] == '#') ++key;
  if (note[1] == 'b') --key;
  return key + 12 * (note.back() - '0' + 1);
}
double Hertz(std::string_view note) { return 440 * std::pow(2, (Key(note) - 69) / 12.0); }

/// Adds the sound of a body to `out`. The force `push` makes the body vibrate at the pitch `hz`. After `hold`
/// seconds, a hand damps it. Each mode is a resonator with two poles.
void Ring(Signal& out, double at, const Body& body, double hz, const Signal& push, double gain,
          double hold = 99) {
  const size_t start = Samples(at), damped = Samples(hold);
  const double damping = FadePerSample(0.25);
  const double scale = hz / body.hz;
  double side = 1;  // the sign changes from mode to mode
  for (const Mode& mode : body.modes) {
    const double turn = 2 * kPi * body.hz * scale * mode.ratio / kRate;
    if (turn > 0.85 * kPi) continue;  // too high for this sample rate
    const double seconds = mode.seconds / std::sqrt(scale);
    const double radius = FadePerSample(seconds);
    const double a = 2 * radius * std::cos(turn), b = -radius * radius;
    const double in = side * std::sin(turn) * gain * Gain(mode.level);
    side = -side;
    const size_t length = push.size() + std::min(Samples(seconds * 1.2), damped + Samples(0.3));
    if (out.size() < start + length) out.resize(start + length);
    double y1 = 0, y2 = 0, hand = 1;
    for (size_t i = 0; i < length; ++i) {
      const double y = a * y1 + b * y2 + (i < push.size() ? in * push[i] : 0);
      y2 = y1;
      y1 = y;
      if (i > damped) hand *= damping;
      out[start + i] += y * hand;
    }
  }
  if (!body.modes.empty()) return;
  if (out.size() < start + push.size()) out.resize(start + push.size());
  for (size_t i = 0; i < push.size(); ++i) out[start + i] += gain * push[i];
}

/// Returns the force while two bodies touch. By Hertz's law, it grows with the 1.5th power of the dent.
Signal Contact(double milliseconds) {
  Signal push(std::max<size_t>(Samples(milliseconds / 1000), 2) + 1);
  double sum = 0;
  for (size_t i = 0; i < push.size(); ++i)
    sum += push[i] = std::pow(std::sin(kPi * double(i) / double(push.size())), 1.5);
  for (double& force : push) force /= sum;
  return push;
}

/// A band-pass filter whose frequency can change: a state variable filter with trapezoidal integration.
struct BandPass {
  double low = 0, band = 0;
  double operator()(double x, double hz, double narrow) {
    const double g = std::tan(kPi * std::min(hz, 20000.0) / kRate), k = 1 / narrow;
    const double now = (g * (x - low) + band) / (1 + g * (g + k));
    low += 2 * g * now;
    band = 2 * now - band;
    return k * now;
  }
};

Signal Friction(const Rub& rub, RandomNumbers& random) {
  Signal push(Samples(rub.attack + rub.decay * 1.1));
  BandPass first, second;
  for (size_t i = 0; i < push.size(); ++i) {
    const double t = double(i) / kRate, late = t - rub.attack;
    double level = t < rub.attack ? 0.5 - 0.5 * std::cos(kPi * t / rub.attack) : 1;
    if (late > 0) level *= std::exp(-kFade60dB * late / rub.decay);
    if (rub.flutter > 0) level *= 0.6 + 0.4 * std::sin(2 * kPi * rub.flutter * t);
    double noise = random.NearZero();
    if (rub.grains > 0 && 0.5 + 0.5 * random.Uniform() > rub.grains / kRate) noise = 0;
    const double hz = rub.from * std::pow(rub.to / rub.from, double(i) / double(push.size()));
    push[i] = level * second(first(noise, hz, rub.narrow), hz, rub.narrow);
  }
  return push;
}

Signal Play(const Hit& hit, RandomNumbers& random) {
  Signal out;
  const std::vector<std::string> notes = Words(hit.notes);
  const Signal push = Contact(hit.contact);
  double at = hit.at, gap = hit.gap;
  for (int i = 0; i < std::max(hit.times, int(notes.size())); ++i) {
    const double hz = notes.empty() ? hit.on.hz : Hertz(notes[size_t(i) % notes.size()]);
    const double pitch = hit.pitch * (1 + (notes.empty() ? 0.12 : 0) * hit.loose * random.Uniform());
    const double late = i > 0 ? 0.5 * gap * hit.loose * random.Uniform() : 0;
    Ring(out, at + late, hit.on, hz * pitch, push, Gain(i * hit.fade + 5 * hit.loose * random.Uniform()),
         hit.hold);
    at += gap;
    gap *= hit.shrink;
  }
  return out;
}

Signal Play(const Rub& rub, RandomNumbers& random) {
  Signal out;
  Ring(out, rub.at, rub.on, rub.on.hz, Friction(rub, random), 1);
  return out;
}

double Peak(const Signal& signal) {
  double peak = 0;
  for (double x : signal) peak = std::max(peak, std::abs(x));
  return peak;
}

void Add(Signal& sum, const Signal& part, double gain) {
  if (sum.size() < part.size()) sum.resize(part.size());
  for (size_t i = 0; i < part.size(); ++i) sum[i] += gain * part[i];
}

// -----------------------------------------------------------------------------------------------------------
// The room

using Stereo = std::complex<double>;  // real part: left; imaginary part: right

Stereo Multiply(Stereo a, Stereo b) {  // faster than the operator, which also handles infinity
  return {a.real() * b.real() - a.imag() * b.imag(), a.real() * b.imag() + a.imag() * b.real()};
}

/// Replaces `data` by its spectrum (fast Fourier transform). Its size must be a power of two.
void Fourier(std::vector<Stereo>& data) {
  const size_t size = data.size();
  thread_local std::vector<Stereo> turns;  // the factors for the stage `half` begin at the index `half`
  if (turns.size() != size) {
    turns.assign(size, 1);
    for (size_t half = 1; half < size; half *= 2)
      for (size_t i = 0; i < half; ++i) turns[half + i] = std::polar(1.0, -kPi * double(i) / double(half));
  }
  for (size_t i = 1, j = 0; i < size; ++i) {
    size_t bit = size >> 1;
    for (; j & bit; bit >>= 1) j ^= bit;
    j ^= bit;
    if (i < j) std::swap(data[i], data[j]);
  }
  for (size_t half = 1; half < size; half *= 2)
    for (size_t start = 0; start < size; start += 2 * half)
      for (size_t i = start; i < start + half; ++i) {
        const Stereo a = data[i], b = Multiply(data[i + half], turns[half + i - start]);
        data[i] = a + b;
        data[i + half] = a - b;
      }
}

/// The echo of a panelled room. The sounds come from a table in the middle, the player stands at its end.
class Room {
 public:
  Room() {
    constexpr std::array size{7.3, 5.7, 3.1}, table{3.9, 2.7, 0.9}, player{1.9, 3.1, 1.6};  // metres
    std::vector<Stereo> echo(kEchoLength);
    const double direct = std::hypot(table[0] - player[0], table[1] - player[1], table[2] - player[2]);
    // Each wall reflects the sound like a mirror, but weaker, and with less treble. x, y and z count the
    // reflections between opposite walls.
    for (int x = -2; x <= 2; ++x)
      for (int y = -2; y <= 2; ++y)
        for (int z = -2; z <= 2; ++z) {
          const std::array mirror{x, y, z};
          const int walls = std::abs(x) + std::abs(y) + std::abs(z);
          if (walls == 0 || walls > 3) continue;
          std::array<double, 3> offset;
          for (size_t i = 0; i < 3; ++i)
            offset[i] = mirror[i] * size[i] + (mirror[i] % 2 ? size[i] - table[i] : table[i]) - player[i];
          const double distance = std::hypot(offset[0], offset[1], offset[2]),
                       side = 0.5 * offset[1] / distance;
          constexpr double kSpeedOfSound = 343;  // m/s
          const size_t at = Samples((distance - direct) / kSpeedOfSound), width = size_t(2 + 3 * walls);
          const Stereo tap =
              std::pow(0.62, walls) * direct / distance * Stereo(1 - side, 1 + side) / double(width);
          for (size_t i = 0; i < width; ++i) echo[at + i] += tap;
        }
    // Later echoes are so dense that they are like noise, which fades and loses its treble.
    RandomNumbers random("room");
    Stereo smooth = 0;
    for (size_t i = Samples(0.012); i < echo.size(); ++i) {
      const double t = double(i) / kRate, treble = 0.10 + 0.45 * std::exp(-t / 0.09);
      smooth += treble * (Stereo(random.NearZero(), random.NearZero()) - smooth);
      echo[i] += 0.035 * std::min(1.0, (t - 0.012) / 0.02) * std::exp(-kFade60dB * t / 0.42) * smooth;
    }
    // Makes the echo as strong as the sound itself. `Sound::room` then sets its level.
    double power = 0;
    for (const Stereo& stereo : echo) power += std::norm(stereo) / 2;
    for (Stereo& stereo : echo) stereo /= std::sqrt(power);
    echo.resize(kBlockLength);
    Fourier(echo);
    echo_ = echo;
  }

  /// Returns the echo of a sound, without the sound itself.
  std::vector<Stereo> EchoOf(const Signal& sound) const {
    std::vector<Stereo> echo(sound.size() + kEchoLength), block;
    const size_t step = kBlockLength - kEchoLength;
    for (size_t start = 0; start < sound.size(); start += step) {
      block.assign(kBlockLength, 0);
      std::copy_n(sound.begin() + long(start), std::min(step, sound.size() - start), block.begin());
      Fourier(block);
      for (size_t i = 0; i < kBlockLength; ++i) block[i] = std::conj(Multiply(block[i], echo_[i]));
      Fourier(block);  // of conjugates: this is the inverse transform
      for (size_t i = 0; i < std::min(kBlockLength, echo.size() - start); ++i)
        echo[start + i] += std::conj(block[i]) / double(kBlockLength);
    }
    return echo;
  }

 private:
  static constexpr size_t kEchoLength = size_t(0.4 * kRate), kBlockLength = 1 << 16;
  std::vector<Stereo> echo_;  // spectrum of the room's echo
};

// -----------------------------------------------------------------------------------------------------------
// Loudness and files

using Clip = std::vector<Signal>;  // one or two channels

/// A second-order filter.
struct Biquad {
  double b0, b1, b2, a1, a2, z1 = 0, z2 = 0;
  double operator()(double x) {
    const double y = b0 * x + z1;
    z1 = b1 * x - a1 * y + z2;
    z2 = b2 * x - a2 * y;
    return y;
  }
};

/// Returns the loudness in LUFS (ITU-R BS.1770), of the loudest 0.4 s or of the whole clip.
double Loudness(const Clip& clip, bool whole) {
  const size_t window = Samples(0.4);
  Signal power(clip[0].size() + window);
  for (const Signal& channel : clip) {
    Biquad head{1.53512485958697, -2.69169618940638, 1.19839281085285, -1.69065929318241, 0.73248077421585};
    Biquad low_cut{1, -2, 1, -1.99004745483398, 0.99007225036621};
    // A mono clip is played by both speakers.
    for (size_t i = 0; i < channel.size(); ++i)
      power[i] += std::pow(low_cut(head(channel[i])), 2) * (clip.size() == 1 ? 2 : 1);
  }
  double all = 0, now = 0, loudest = 0;
  for (size_t i = 0; i < power.size(); ++i) {
    all += power[i];
    now += power[i] - (i >= window ? power[i - window] : 0);
    loudest = std::max(loudest, now);
  }
  return -0.691 + 10 * std::log10(whole ? all / double(clip[0].size()) : loudest / double(window));
}

/// Removes the frequencies below `hz`, which are inaudible but move the speakers.
void CutRumble(Signal& signal, double hz) {
  const double k = std::tan(kPi * hz / kRate), norm = 1 / (1 + std::numbers::sqrt2 * k + k * k);
  Biquad cut{norm, -2 * norm, norm, 2 * (k * k - 1) * norm, (1 - std::numbers::sqrt2 * k + k * k) * norm};
  for (double& x : signal) x = cut(x);
}

void Save(const std::filesystem::path& path, const Clip& clip) {
  const uint32_t channels = uint32_t(clip.size()), frames = uint32_t(clip[0].size());
  std::string data;
  const auto put = [&](uint32_t value, int bytes) {
    for (int i = 0; i < bytes; ++i) data += char(value >> (8 * i) & 255);
  };
  data += "RIFF", put(36 + frames * channels * 2, 4), data += "WAVEfmt ";
  put(16, 4), put(1, 2), put(channels, 2), put(uint32_t(kRate), 4), put(uint32_t(kRate) * channels * 2, 4);
  put(channels * 2, 2), put(16, 2), data += "data", put(frames * channels * 2, 4);
  for (size_t i = 0; i < frames; ++i)
    for (const Signal& channel : clip)
      put(uint32_t(std::lround(std::clamp(channel[i], -1.0, 1.0) * 32767)), 2);
  if (!(std::ofstream(path, std::ios::binary) << data))
    throw std::runtime_error("cannot write " + path.string());
}

// -----------------------------------------------------------------------------------------------------------
// Effects and tunes

Clip Make(const Sound& sound, const Room& room) {
  RandomNumbers random(sound.name);
  Signal mix;
  for (const Layer& layer : sound.layers)
    std::visit(
        [&](const auto& recipe) {
          const Signal part = Play(recipe, random);
          Add(mix, part, Gain(recipe.level) / Peak(part));
        },
        layer);
  const std::vector<Stereo> echo = room.EchoOf(mix);
  mix.resize(echo.size());
  for (size_t i = 0; i < mix.size(); ++i) mix[i] += Gain(sound.room) * echo[i].real();
  CutRumble(mix, 40);

  // The clip ends where it becomes inaudible.
  const double silence = Peak(mix) * Gain(-62);
  while (std::abs(mix.back()) < silence) mix.pop_back();
  const size_t fade = std::min(Samples(0.02), mix.size());
  for (size_t i = 0; i < fade; ++i)
    mix[mix.size() - 1 - i] *= 0.5 - 0.5 * std::cos(kPi * double(i) / double(fade));
  return {mix};
}

struct Note {
  double at, to;  // seconds: start and end
  size_t bar;
  std::string sign;
};

/// Returns the notes of one line of the music, such as the bass, for all bars.
template <class Line>
std::vector<Note> Read(const Tune& tune, Line line) {
  const auto time = [&](size_t half) {
    return 60 / tune.bpm * (double(half / 2) + (half % 2 ? tune.swing : 0));
  };
  std::vector<Note> notes;
  bool rings = false;
  size_t half = 0;
  for (size_t bar = 0; bar < tune.bars.size(); ++bar) {
    const std::vector<std::string> signs = Words(line(bar));
    if (signs.size() != size_t(tune.beats) * 2)
      throw std::runtime_error(std::string(tune.name) + ": a bar of wrong length: " + std::string(line(bar)));
    for (const std::string& sign : signs) {
      if (sign != "-") rings = sign != ".";
      if (rings && sign != "-") notes.push_back({time(half), 0, bar, sign});
      ++half;
      if (rings) notes.back().to = time(half);
    }
  }
  return notes;
}

Clip Make(const Tune& tune, const Room& room) {
  RandomNumbers random(tune.name);
  const size_t count = tune.bars.size();
  const double beat = 60 / tune.bpm;
  // Real musicians don't play exactly on time, nor always equally loud.
  const auto when = [&](double at, double late) {
    return std::max(0.0, at + late + 0.006 * random.NearZero());
  };
  const auto touch = [&] { return Gain(1.6 * random.NearZero()); };

  Signal chords, low, lead, brushes;
  for (const Note& note : Read(tune, [&](size_t bar) {
         return tune.bars[bar].comp.empty() ? tune.comp[bar % tune.comp.size()] : tune.bars[bar].comp;
       })) {
    const double start = when(note.at, 0.008), force = touch();
    int finger = 0;
    for (const std::string& key : Words(tune.bars[(note.bar + (note.sign == ">")) % count].voicing))
      Ring(chords, start + 0.007 * finger++, tines, Hertz(key), Contact(0.45 / force), force * touch(),
           note.to - note.at);
  }
  for (const Note& note : Read(tune, [&](size_t bar) { return tune.bars[bar].bass; })) {
    const double start = when(note.at, 0), force = touch();
    Ring(low, start, bass, Hertz(note.sign), Contact(1.2), force, note.to - note.at);
    Ring(low, start, box, box.hz, Contact(3), 0.12 * force);
  }
  for (const Note& note : Read(tune, [&](size_t bar) { return tune.bars[bar].lead; }))
    Ring(lead, when(note.at, 0.014), tune.lead, Hertz(note.sign), Contact(0.4), touch(),
         note.to - note.at + 0.1);

  CutRumble(low, 60);  // the body of a double bass is too small for lower frequencies

  // The drummer's left brush circles on the drum; the right brush taps the off-beats, sometimes twice.
  const auto brush = [&](double at, double force, const Rub& rub) {
    Ring(brushes, at, air, air.hz, Friction(rub, random), force);
  };
  const auto tap = [&](double at, double force) {
    Ring(brushes, at, drum, drum.hz, Contact(1.6), 0.25 * force);
    brush(at, force, {.on = air, .attack = .004, .decay = .12, .from = 3600, .to = 2600});
  };
  for (int i = 0; i <= int(count - 1) * tune.beats; ++i) {
    const bool off = i % tune.beats % 2 == 1 || i % tune.beats == tune.beats - 1;
    const double high = off ? 3400 : 2300, low_end = off ? 2300 : 3400;
    brush(i * beat, .5, {.on = air, .attack = beat * .45, .decay = beat * .9, .from = high, .to = low_end});
    if (off) tap(when(i * beat, 0.004), touch());
    if (off && random.Uniform() > 0.2) tap(when((i + tune.swing) * beat, 0.004), 0.35 * touch());
  }

  // The mix.
  struct Part {
    const Signal& signal;
    double level;  // dB: loudness relative to the chords
    double place;  // position: -1 left, 1 right
    double sway;   // how far it moves to both sides of its position
    double room;   // strength of its echo
  };
  Clip clip(2);
  Signal heard;
  for (const Part& part : {Part{chords, 0, 0, .3, 1},
                           {low, -3, 0, 0, .3},
                           {lead, tune.lead_level, .25, 0, 1.4},
                           {brushes, -14, -.35, 0, .8}}) {
    const double gain = Gain(part.level - Loudness({part.signal}, true));
    Add(heard, part.signal, gain * part.room);
    for (Signal& channel : clip) channel.resize(heard.size());
    for (size_t i = 0; i < part.signal.size(); ++i) {
      const double side = part.place + part.sway * std::sin(2 * kPi * 3.1 * double(i) / kRate);
      clip[0][i] += gain * (1 - side) * part.signal[i];
      clip[1][i] += gain * (1 + side) * part.signal[i];
    }
  }
  const std::vector<Stereo> echo = room.EchoOf(heard);
  const size_t length = Samples(double(count) * tune.beats * beat);
  for (int ear : {0, 1}) {
    Signal& channel = clip[size_t(ear)];
    channel.resize(echo.size());
    for (size_t i = 0; i < channel.size(); ++i)
      channel[i] += Gain(-16) * (ear ? echo[i].imag() : echo[i].real());
    CutRumble(channel, 30);
    // The tune repeats, so notes that still ring at its end are added to its beginning.
    for (size_t i = length; i < channel.size(); ++i) channel[i % length] += channel[i];
    channel.resize(length);
  }
  return clip;
}

/// Prints the chords, how many semitones their voices move from chord to chord, and the notes that clash.
void PrintScore(const Tune& tune) {
  std::printf("\n%s\n", tune.name.data());
  std::vector<std::string> before = Words(tune.bars.back().voicing);
  std::string held;
  for (const Bar& bar : tune.bars) {
    const std::vector<std::string> voicing = Words(bar.voicing), bass_line = Words(bar.bass);
    int semitones = 0;
    for (size_t i = 0; i < std::min(voicing.size(), before.size()); ++i)
      semitones += std::abs(Key(voicing[i]) - Key(before[i]));
    std::printf("  %-10s %-16s moves %2d", bar.chord.data(), bar.voicing.data(), semitones);
    // Prints the notes of the chord that are a semitone and one or more octaves from `note`.
    // `withNeighbours`: also those that are only a semitone from it.
    const auto printClashes = [&](const std::string& note, bool withNeighbours) {
      for (const std::string& key : voicing) {
        const int semitonesApart = std::abs(Key(note) - Key(key));
        if (semitonesApart % 12 == 1 && (semitonesApart > 1 || withNeighbours))
          std::printf("  %s clashes with %s", note.data(), key.data());
      }
    };
    for (const std::string& key : voicing) printClashes(key, false);
    for (const std::string& sign : Words(bar.lead)) {
      if (sign != "-") held = sign == "." ? "" : sign;
      if (!held.empty()) printClashes(held, true);
    }
    for (const std::string& sign : bass_line)  // the first is the root, which may clash with a flat ninth
      if (sign.size() > 1 && (Key(sign) - Key(bass_line[0])) % 12 != 0) printClashes(sign, true);
    std::printf("\n");
    before = voicing;
  }
}

/// Limits peaks smoothly, so that the values fit into the range of the file.
double Soften(double x) {
  constexpr double knee = 0.6, room = 0.29;
  const double over = std::abs(x) - knee;
  return over < 0 ? x : std::copysign(knee + room * std::tanh(over / room), x);
}

/// A clip that has to be made and saved.
struct Product {
  std::filesystem::path file;
  std::function<Clip()> make;
  double lufs;
  bool isMusic;
  std::string report;
  bool isPeakAllowed = false;
};

/// Makes the clip, brings it to its loudness and saves it. `Product::isPeakAllowed` becomes false when the
/// peaks are too high at this loudness.
void MakeAndSave(Product& product) {
  Clip clip = product.make();
  const double gain = Gain(product.lufs - Loudness(clip, product.isMusic));
  double peak = 0;
  for (Signal& channel : clip) {
    peak = std::max(peak, gain * Peak(channel));
    for (double& x : channel) x = Soften(gain * x);
  }
  product.isPeakAllowed = peak < Gain(3);
  char line[200];
  std::snprintf(line, sizeof line, "%-18s %6.2f s %6.1f LUFS, peak %5.1f dB%s\n", product.file.stem().c_str(),
                double(clip[0].size()) / kRate, Loudness(clip, product.isMusic),
                20 * std::log10(Soften(peak)), product.isPeakAllowed ? "" : "  TOO LOUD for its peaks");
  product.report = line;
  Save(product.file, clip);
}

int main(int count, char** arguments) try {
  if (count == 2 && arguments[1] == std::string_view("--score")) {
    for (const Tune& tune : tunes) PrintScore(tune);
    return 0;
  }
  if (count != 4)
    throw std::runtime_error("expects the folders EFFECTS and MUSIC and the file LIST, or --score");
  const std::filesystem::path effects = arguments[1], music = arguments[2];
  std::filesystem::create_directories(effects);
  std::filesystem::create_directories(music);
  const Room room;
  std::vector<Product> products;  // the longest first
  for (const Tune& tune : tunes)
    products.push_back({music / (std::string(tune.name) + ".wav"),
                        [&] { return Make(tune, room); },
                        kMusicLoudness,
                        true,
                        {}});
  for (const Sound& sound : sounds)
    products.push_back({effects / (std::string(sound.name) + ".wav"),
                        [&] { return Make(sound, room); },
                        sound.loudness,
                        false,
                        {}});

  std::atomic<size_t> next = 0;
  std::vector<std::future<void>> workers;
  for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
    workers.push_back(std::async(std::launch::async, [&] {
      for (size_t at; (at = next++) < products.size();) MakeAndSave(products[at]);
    }));
  for (auto& worker : workers) worker.get();
  bool good = true;
  std::ofstream list(arguments[3]);
  for (const Product& product : products) {
    (product.isPeakAllowed ? list : std::cerr) << product.report;
    good &= product.isPeakAllowed;
  }
  return good ? 0 : 1;
} catch (const std::exception& error) {
  std::fprintf(stderr, "soundmaker: %s\n", error.what());
  return 1;
}
