#pragma once

class ClassRegistry;

// Names every class of the engine that a scene may use.
void add_engine_classes(ClassRegistry& classes);
