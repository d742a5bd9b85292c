#pragma once

class Label;

// How fast texts appear letter by letter, and are spoken. A game has one, handed to all who show or speak a
// text.
class TypewriterReveal {
public:
    static constexpr double DEFAULT_CHARACTERS_PER_SECOND = 28;
    static constexpr double MIN_CHARACTERS_PER_SECOND = 12, MAX_CHARACTERS_PER_SECOND = 60;

    double get_characters_per_second() const { return _characters_per_second; }
    void set_characters_per_second(double value);

    // Lets the text of a label appear, and answers how many seconds that takes. A rate above 0 is taken as it
    // is.
    double start(Label* label, double characters_per_second = -1) const;

private:
    double _characters_per_second = DEFAULT_CHARACTERS_PER_SECOND;
};
