#include "engine/core/EngineClasses.h"

#include "engine/core/Fields.h"
#include "engine/core/Node3D.h"
#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/ItemList.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/ProgressBar.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/ShadedBox.h"
#include "engine/interface/Slider.h"
#include "engine/interface/Stack.h"
#include "engine/interface/TextField.h"

void add_engine_classes(ClassRegistry& classes) {
    classes.add<Button>("Button");
    classes.add<Column>("Column");
    classes.add<Control>("Control");
    classes.add<ControlLayer>("ControlLayer");
    classes.add<DropDown>("DropDown");
    classes.add<Flow>("Flow");
    classes.add<Grid>("Grid");
    classes.add<ItemList>("ItemList");
    classes.add<Label>("Label");
    classes.add<Node>("Node");
    classes.add<Node3D>("Node3D");
    classes.add<Panel>("Panel");
    classes.add<PictureBox>("PictureBox");
    classes.add<ProgressBar>("ProgressBar");
    classes.add<Row>("Row");
    classes.add<ScrollArea>("ScrollArea");
    classes.add<ShadedBox>("ShadedBox");
    classes.add<Slider>("Slider");
    classes.add<TextArea>("TextArea");
    classes.add<TextField>("TextField");
}
