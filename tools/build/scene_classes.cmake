# Writes OUTPUT, which names every class of the game that a scene below content/ uses. A class stands in the header
# that has its name.
cmake_minimum_required(VERSION 3.25)
set(root ${CMAKE_CURRENT_LIST_DIR}/../..)
file(GLOB_RECURSE headers RELATIVE ${root} ${root}/game/*.h)
file(GLOB_RECURSE scenes ${root}/content/*.scene)
foreach(scene ${scenes})
    file(STRINGS ${scene} nodes REGEX "^ *[A-Za-z0-9_]+: [A-Z]")
    list(TRANSFORM nodes REPLACE "^ *[A-Za-z0-9_]+: ([A-Za-z0-9_]+).*" "\\1")
    list(APPEND used ${nodes})
endforeach()
list(REMOVE_DUPLICATES used)
foreach(header ${headers})
    get_filename_component(class ${header} NAME_WE)
    if(class IN_LIST used)
        string(APPEND includes "#include \"${header}\"\n")
        string(APPEND names "    classes.add<${class}>(\"${class}\");\n")
    endif()
endforeach()
file(CONFIGURE OUTPUT ${OUTPUT} CONTENT [[
#include "engine/core/Fields.h"
#include "game/GameClasses.h"
${includes}
void add_game_classes(ClassRegistry& classes) {
${names}}
]])
