# How the managed side is built: C# becomes an assembly (NAME.dll), an assembly becomes native code (its module).
# The player never compiles at run time: every assembly that it touches, the class library included, comes with
# its module. Scripts keep to mscorlib, for nothing else of the class library has one.

find_program(MCS mcs REQUIRED)
find_program(MONO mono REQUIRED)
pkg_check_modules(MONO_RUNTIME REQUIRED IMPORTED_TARGET mono-2)

set(SCRIPT_CLASS_LIBRARY /usr/lib/mono/4.5/mscorlib.dll)
# The engine's own assemblies, with the class library: what the runtime takes as its assembly folder.
set(SCRIPT_ASSEMBLY_FOLDER ${PROJECT_BINARY_DIR}/Assemblies)
set(SCRIPT_CALL_ROOM ${CMAKE_CURRENT_LIST_DIR}/ScriptCallRoom.cmake)

# script_assembly(NAME SOURCES a.cs ... [REFERENCES assembly ...] [FOLDER folder] [CHECKED])
# Compiles NAME.dll and its line table into FOLDER (the engine's assembly folder unless told otherwise).
# CHECKED: numbers that overflow throw. Warnings are errors only in the engine's own assemblies.
# Scripts are recorded by their path within the project, which is how errors name them.
function(script_assembly NAME)
    cmake_parse_arguments(SCRIPT "CHECKED" "FOLDER" "SOURCES;REFERENCES" ${ARGN})
    set(WARNINGS)
    if(NOT SCRIPT_FOLDER)
        set(SCRIPT_FOLDER ${SCRIPT_ASSEMBLY_FOLDER})
        set(WARNINGS -warnaserror)
    endif()
    set(ASSEMBLY ${SCRIPT_FOLDER}/${NAME}.dll)
    set(CALL_ROOM ${CMAKE_CURRENT_BINARY_DIR}/${NAME}.CallRoom.cs)
    set(CHECKED)
    if(SCRIPT_CHECKED)
        set(CHECKED -checked)
    endif()
    set(REFERENCES)
    set(REFERENCED_ASSEMBLIES)
    foreach(REFERENCE IN LISTS SCRIPT_REFERENCES)
        get_target_property(REFERENCED ${REFERENCE} SCRIPT_ASSEMBLY)
        list(APPEND REFERENCES -r:${REFERENCED})
        list(APPEND REFERENCED_ASSEMBLIES ${REFERENCED})
    endforeach()
    file(RELATIVE_PATH FOLDER_IN_PROJECT ${PROJECT_SOURCE_DIR} ${CMAKE_CURRENT_SOURCE_DIR})
    file(MAKE_DIRECTORY ${SCRIPT_FOLDER})
    add_custom_command(OUTPUT ${ASSEMBLY}
        BYPRODUCTS ${CALL_ROOM} ${ASSEMBLY}.mdb
        COMMAND ${CMAKE_COMMAND} -D OUTPUT=${CALL_ROOM} -P ${SCRIPT_CALL_ROOM} -- ${SCRIPT_SOURCES}
        COMMAND ${MCS} -nologo -target:library -out:${ASSEMBLY} -debug -optimize -unsafe ${CHECKED}
            -noconfig -nostdlib -r:${SCRIPT_CLASS_LIBRARY} ${REFERENCES}
            -pathmap:${CMAKE_CURRENT_SOURCE_DIR}/=${FOLDER_IN_PROJECT}/
            # Fields that only native code or the scene's data fills look unused to the compiler.
            -nowarn:0169,0414,0649 ${WARNINGS}
            ${SCRIPT_SOURCES} ${CALL_ROOM}
        DEPENDS ${SCRIPT_SOURCES} ${REFERENCED_ASSEMBLIES} ${SCRIPT_CALL_ROOM}
        WORKING_DIRECTORY ${CMAKE_CURRENT_SOURCE_DIR}
        COMMENT "Compiling the scripts of ${NAME}"
        VERBATIM)
    add_custom_target(${NAME} ALL DEPENDS ${ASSEMBLY})
    if(SCRIPT_REFERENCES)
        add_dependencies(${NAME} ${SCRIPT_REFERENCES})
    endif()
    set_target_properties(${NAME} PROPERTIES
        SCRIPT_ASSEMBLY ${ASSEMBLY}
        SCRIPT_FILES "${ASSEMBLY};${ASSEMBLY}.mdb"
        SCRIPT_REFERENCED_ASSEMBLIES "${REFERENCED_ASSEMBLIES}")
endfunction()

# The trampolines through which calls reach shared generic code, interfaces and delegates, all in mscorlib's module.
# The runtime cannot make more and aborts when one kind runs out: the compiler's default of 512 for some of them lasts
# for the collections of about twenty value types, this number for those of several hundred.
set(TRAMPOLINE_KINDS ntrampolines nrgctx-trampolines nimt-trampolines ngsharedvt-trampolines
    nunbox-arbitrary-trampolines)
list(TRANSFORM TRAMPOLINE_KINDS APPEND =65536 OUTPUT_VARIABLE TRAMPOLINES)
list(JOIN TRAMPOLINES , TRAMPOLINES)

# script_module(NAME)
# Native code of an assembly for linking into a program: the library NAME.module.
function(script_module NAME)
    get_target_property(ASSEMBLY ${NAME} SCRIPT_ASSEMBLY)
    get_target_property(REFERENCED ${NAME} SCRIPT_REFERENCED_ASSEMBLIES)
    set(OBJECT ${CMAKE_CURRENT_BINARY_DIR}/${NAME}.module.o)
    add_custom_command(OUTPUT ${OBJECT}
        COMMAND ${CMAKE_COMMAND} -E env MONO_PATH=${SCRIPT_ASSEMBLY_FOLDER}
            ${MONO} --debug --aot=full,static,${TRAMPOLINES},outfile=${OBJECT} ${ASSEMBLY} > ${OBJECT}.log
        DEPENDS ${ASSEMBLY} ${REFERENCED}
        COMMENT "Compiling ${NAME} to native code"
        VERBATIM)
    add_library(${NAME}.module STATIC ${OBJECT})
    set_source_files_properties(${OBJECT} PROPERTIES EXTERNAL_OBJECT ON GENERATED ON)
    set_target_properties(${NAME}.module PROPERTIES LINKER_LANGUAGE C)
    add_dependencies(${NAME}.module ${NAME})
endfunction()

# script_library_module(NAME), target NAME.library
# Native code of an assembly as a file beside it, where the runtime finds it by itself: for scripts that are
# not linked into the program that runs them.
function(script_library_module NAME)
    get_target_property(ASSEMBLY ${NAME} SCRIPT_ASSEMBLY)
    get_target_property(REFERENCED ${NAME} SCRIPT_REFERENCED_ASSEMBLIES)
    add_custom_command(OUTPUT ${ASSEMBLY}.so
        COMMAND ${CMAKE_COMMAND} -E env MONO_PATH=${SCRIPT_ASSEMBLY_FOLDER}
            ${MONO} --debug --aot=full,outfile=${ASSEMBLY}.so ${ASSEMBLY} > ${ASSEMBLY}.log
        DEPENDS ${ASSEMBLY} ${REFERENCED}
        COMMENT "Compiling ${NAME} to native code"
        VERBATIM)
    add_custom_target(${NAME}.library ALL DEPENDS ${ASSEMBLY}.so)
    add_dependencies(${NAME}.library ${NAME})
    set_property(TARGET ${NAME} APPEND PROPERTY SCRIPT_FILES ${ASSEMBLY}.so)
endfunction()

# embed_script_runtime(PROGRAM [GAME assembly])
# Links the modules into a program and gives it RegisterAOTModules, which tells the runtime of them.
function(embed_script_runtime PROGRAM)
    cmake_parse_arguments(EMBED "" "GAME" "" ${ARGN})
    set(ASSEMBLIES Boo.Lang OrvelScript.Lang mscorlib OrvelEngine ${EMBED_GAME})
    set(DECLARATIONS "")
    set(MODULES "")
    foreach(ASSEMBLY IN LISTS ASSEMBLIES)
        string(MAKE_C_IDENTIFIER ${ASSEMBLY} SYMBOL)
        string(APPEND DECLARATIONS "extern void* mono_aot_module_${SYMBOL}_info;\n")
        list(APPEND MODULES "{\"${ASSEMBLY}\", mono_aot_module_${SYMBOL}_info}")
        target_link_libraries(${PROGRAM} PRIVATE ${ASSEMBLY}.module)
    endforeach()
    list(JOIN MODULES ", " MODULES)
    set(SOURCE ${CMAKE_CURRENT_BINARY_DIR}/${PROGRAM}.AOTModules.cpp)
    file(CONFIGURE OUTPUT ${SOURCE} CONTENT [[
#include "Runtime/Mono/AOTModules.h"

extern "C" {
@DECLARATIONS@}

void RegisterAOTModules() { UseOnlyAOTModules({@MODULES@}); }
]] @ONLY)
    target_sources(${PROGRAM} PRIVATE ${SOURCE})
endfunction()
