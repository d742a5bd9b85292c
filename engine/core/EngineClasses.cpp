/*
 * Fills a ClassRegistry with the engine's node classes, so that a scene file can name them as
 * text. Each add() stores under the name a function that makes a new node and at once runs the
 * class's describe() to collect the fields that may be set. Later, find() with that name leads to
 * both.
 */
#include "engine/core/EngineClasses.h"

#include "engine/core/Fields.h"
#include "engine/core/Node3D.h"
#include "engine/drawing/BoneAttachment.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/EnvironmentNode.h"
#include "engine/drawing/Lamp.h"
#include "engine/drawing/LineNode.h"
#include "engine/drawing/LookAt.h"
#include "engine/drawing/MeshNode.h"
#include "engine/drawing/Model.h"
#include "engine/drawing/Particles.h"
#include "engine/drawing/PictureNode.h"
#include "engine/drawing/Skeleton.h"
#include "engine/drawing/StageView.h"
#include "engine/drawing/Sun.h"
#include "engine/interface/Button.h"
#include "engine/interface/ControlLayer.h"
#include "engine/interface/DropDown.h"
#include "engine/interface/ItemList.h"
#include "engine/interface/Label.h"
#include "engine/interface/Panel.h"
#include "engine/interface/PictureBox.h"
#include "engine/interface/Polygon.h"
#include "engine/interface/ProgressBar.h"
#include "engine/interface/Rows.h"
#include "engine/interface/ScreenFade.h"
#include "engine/interface/ScrollArea.h"
#include "engine/interface/ShadedBox.h"
#include "engine/interface/Slider.h"
#include "engine/interface/Stack.h"
#include "engine/interface/StageBox.h"
#include "engine/interface/TextField.h"
#include "engine/physics/Area.h"
#include "engine/physics/CharacterBody.h"
#include "engine/physics/CollisionShape.h"
#include "engine/physics/StaticBody.h"
#include "engine/sound/SoundPlayer.h"

void add_engine_classes(ClassRegistry& classes) {
    // The type must have a constructor without arguments, convert to Node by pointer and offer a
    // static describe(), its own or an inherited one. The order of these lines has no effect,
    // since the registry is a map sorted by name.
    classes.add<Area>("Area");
    classes.add<BoneAttachment>("BoneAttachment");
    classes.add<Button>("Button");
    classes.add<Camera>("Camera");
    // No header above bears this name, nor those of Column, Flow, Grid, Row, TextArea or Tiles;
    // they come in through others, so removing an include can take away more than the class it is
    // named after.
    classes.add<Cells>("Cells");
    classes.add<CharacterBody>("CharacterBody");
    classes.add<CollisionShape>("CollisionShape");
    classes.add<Column>("Column");
    classes.add<Control>("Control");
    classes.add<ControlLayer>("ControlLayer");
    classes.add<DropDown>("DropDown");
    classes.add<EnvironmentNode>("EnvironmentNode");
    classes.add<Flow>("Flow");
    classes.add<Grid>("Grid");
    classes.add<ItemList>("ItemList");
    classes.add<Label>("Label");
    classes.add<Lamp>("Lamp");
    classes.add<LineNode>("LineNode");
    classes.add<LookAt>("LookAt");
    classes.add<MeshNode>("MeshNode");
    classes.add<Model>("Model");
    classes.add<Node>("Node");
    classes.add<Node3D>("Node3D");
    classes.add<Panel>("Panel");
    classes.add<Particles>("Particles");
    classes.add<PictureBox>("PictureBox");
    classes.add<PictureNode>("PictureNode");
    classes.add<Polygon>("Polygon");
    classes.add<ProgressBar>("ProgressBar");
    // Names are matched whole and by case, so "Row" and "Rows" are separate entries. Nothing ties
    // the text to the type: a changed text still compiles, but find() then gives nullptr for
    // scenes that use the old one.
    classes.add<Row>("Row");
    classes.add<Rows>("Rows");
    classes.add<ScreenFade>("ScreenFade");
    classes.add<ScrollArea>("ScrollArea");
    classes.add<ShadedBox>("ShadedBox");
    classes.add<Slider>("Slider");
    classes.add<SoundPlayer>("SoundPlayer");
    classes.add<StageBox>("StageBox");
    classes.add<StageView>("StageView");
    classes.add<StaticBody>("StaticBody");
    classes.add<Sun>("Sun");
    classes.add<TextArea>("TextArea");
    classes.add<TextField>("TextField");
    classes.add<Tiles>("Tiles");
}
