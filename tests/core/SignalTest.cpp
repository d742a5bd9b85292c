/*
 * Checks who hears a signal when listeners or the signal itself go away, before an emission or in
 * the middle of one. A connection made with a node ends with that node, so nobody has to
 * disconnect by hand. Listeners add a letter or a number when called, which makes the order
 * comparable.
 */
#include "tests/TestGame.h"

namespace {

struct Listener : Node {
    void hear(int value) { heard.push_back(value); }
    void hear_nothing() { heard.push_back(-1); }
    std::vector<int> heard;
};

TEST(Signal, ConnectionsEndWithEitherSide) {
    Signal<int> signal;
    Listener once;
    {
        // Destroyed at the end of this block while still connected; the emission below must not
        // reach it.
        Listener gone;
        signal.connect(&gone, &Listener::hear);
        signal.connect(&once, &Listener::hear);
        signal.connect(&once, &Listener::hear); // the same again changes nothing
        signal.connect(&once, &Listener::hear_nothing);
    }
    signal.emit(1);
    // Ends both connections of this listener, whichever method they call.
    signal.disconnect(&once);
    signal.emit(2);
    EXPECT_EQ(once.heard, (std::vector<int>{1, -1}));
    EXPECT_EQ(signal.listener_count(), 0u);
}

TEST(Signal, KeepsNothingOfThoseWhoHaveGone) {
    Signal<> never_emitted;
    const auto kept = std::make_shared<int>();
    // The listener dies at the end of the statement. Were dead connections cleared only by
    // emitting, 100 copies of kept would pile up here.
    for (int i = 0; i < 100; ++i) never_emitted.connect(std::make_unique<Listener>().get(), [kept] {});
    EXPECT_LT(kept.use_count(), 5);
}

TEST(Signal, ListenersMayConnectDisconnectEmitAndFreeInsideTheCall) {
    TestGame game;
    Signal<int> signal;
    std::string heard;
    auto& victim = game.root().add_new<Node>("victim");
    Connection second;
    // Traced: the outer call says "a", cuts off "b" and "v", and emits again. The inner emission
    // gives "a", "z" and the new "n". Then the outer one goes on with "z" but skips "n", which
    // came after it had begun.
    signal.connect([&](int depth) {
        heard += "a";
        if (depth > 0) return;
        second.disconnect();
        victim.free();
        signal.connect([&](int) { heard += "n"; }); // hears the next one
        signal.emit(1);
    });
    second = signal.connect([&](int) { heard += "b"; });
    signal.connect(&victim, [&](int) { heard += "v"; });
    signal.connect([&](int) { heard += "z"; });
    signal.emit(0);
    EXPECT_EQ(heard, "aaznz"); // the inner emission runs whole within the outer one
}

TEST(Signal, MayGoWithItsOwnerInsideTheCall) {
    auto signal = std::make_unique<Signal<>>();
    int heard = 0;
    // Destroys the signal during its own emission. The second listener is still called, so the
    // emission must not depend on the signal's own memory.
    signal->connect([&] { signal.reset(); });
    signal->connect([&] { ++heard; });
    signal->emit();
    EXPECT_EQ(heard, 1);
}

} // namespace
