#pragma once

#include "engine/interface/Control.h"
#include "game/player/Belongings.h"

class LogbookCatalog;
struct FishData;

// The right page of the logbook: all that the player knows of one species.
class SpeciesRecord : public Control {
public:
    void setup(const Belongings& owned, std::shared_ptr<const LogbookCatalog> catalog);

    Signal<const std::string&> portrait_pressed; // path of the picture

    void show_no_selection();
    void show_unknown();
    void show_species(std::shared_ptr<const FishData> fish, bool fades);
    void focus_portrait();

protected:
    void on_ready() override;

private:
    void _show_view(std::string_view name);
    void _end_fade();
    void _fill(const FishData& fish);
    void _show_qualities(const std::string& fish_id);
    void _show_statistics(const FishData& fish);

    Belongings _owned;
    std::shared_ptr<const LogbookCatalog> _catalog;
    std::string _picture;
};
