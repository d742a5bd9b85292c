/*
 * Shows a label's text letter by letter at a rate that is shared or given for one call.
 */
#include "game/ui/TypewriterReveal.h"

#include "engine/interface/Label.h"

void TypewriterReveal::set_characters_per_second(double value) {
    _characters_per_second = std::clamp(value, MIN_CHARACTERS_PER_SECOND, MAX_CHARACTERS_PER_SECOND);
}

double TypewriterReveal::start(Label* label, double characters_per_second) const {
    if (!label) return 0;
    label->motion.stop();
    const int count = int(label->character_count());
    // Here -1 stands for the whole text, so an empty label isn't left with a limit of 0.
    label->set_visible_characters(count > 0 ? 0 : -1);
    if (count == 0) return 0;

    // 56 characters at the default 28 take 2 seconds.
    const double duration =
        count / (characters_per_second > 0 ? characters_per_second : _characters_per_second);
    // In the end all of them, so that another text isn't cut off.
    label->motion =
        label->animate()
            .change(*label, &Label::visible_characters, &Label::set_visible_characters, count, duration)
            .finished([label] { label->set_visible_characters(-1); });
    return duration;
}
