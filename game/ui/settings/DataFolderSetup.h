#pragma once

#include "engine/interface/Dialog.h"

class InterfaceFontController;
class PictureBox;
class PlayerDataRoot;
struct DataFolderResult;

// The very first thing that a player is asked: where shall the game keep his data? It asks again when that
// place can't be found. Until he has answered, nothing else of the game runs.
class DataFolderSetup : public Dialog {
public:
    DataFolderSetup();

    void setup(PlayerDataRoot& data_root, InterfaceFontController& fonts);
    void ask();

    Signal<> folder_ready;

protected:
    void on_ready() override;

private:
    // The animal that everybody begins with leans over the edge.
    void _seat_newcomer();

    void _open(float height);
    void _use_default();
    void _choose_another();
    void _keep_current();
    void _activate(const std::string& path, bool app_data = false);
    // There are two data sets, and one must be chosen.
    void _ask_for_data_set(const std::string& path);
    void _finish(bool is_ready, const std::string& message);

    PlayerDataRoot* _data_root = nullptr;
    InterfaceFontController* _fonts = nullptr;
    Button *_choose = nullptr, *_keep = nullptr;
    Label* _default_folder = nullptr; // above the button that takes it, when the text tells of other things
    PictureBox* _newcomer = nullptr;
};
