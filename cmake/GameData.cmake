# How a project's JSON files (GameData/README.md) become the Data folder that the player reads.

# Every Data folder has them: the class library, the script language's runtime, the engine's script API.
set(ENGINE_ASSEMBLIES mscorlib Boo.Lang OrvelScript.Lang OrvelEngine)
set(DEFAULT_RESOURCES ${PROJECT_SOURCE_DIR}/GameData/DefaultResources/resources.json)

# game_data(NAME PROJECT project.json [SCRIPTS a.cs ...] [ASSEMBLIES target ...] [FOLDER folder] [TITLE title] [LANDSCAPE])
# Compiles a game's scripts and builds its bundle: the folder that holds Data, which the player takes from ORVEL_BUNDLE.
# ASSEMBLIES: scripts that several games share (script_assembly with script_library_module).
# FOLDER: the bundle's place, if not Games/NAME in the build folder, where `./play NAME` looks for it.
# TITLE: names the window and the folder of the game's preferences and documents, if not NAME.
# LANDSCAPE: the phone is held on its side when the game starts.
function(game_data NAME)
    cmake_parse_arguments(GAME "LANDSCAPE" "PROJECT;FOLDER;TITLE" "SCRIPTS;ASSEMBLIES" ${ARGN})
    if(NOT GAME_FOLDER)
        set(GAME_FOLDER ${PROJECT_BINARY_DIR}/Games/${NAME})
    endif()
    if(NOT GAME_TITLE)
        set(GAME_TITLE ${NAME})
    endif()
    cmake_path(ABSOLUTE_PATH GAME_PROJECT)
    set(DATA ${GAME_FOLDER}/Data)

    if(GAME_SCRIPTS)
        script_assembly(${NAME}.Scripts FOLDER ${CMAKE_CURRENT_BINARY_DIR}/Scripts SOURCES ${GAME_SCRIPTS}
            REFERENCES Boo.Lang OrvelScript.Lang OrvelEngine ${GAME_ASSEMBLIES})
        script_library_module(${NAME}.Scripts)
        list(APPEND GAME_ASSEMBLIES ${NAME}.Scripts)
    endif()

    # Assemblies are linked, not copied, so that many small games take little room.
    file(MAKE_DIRECTORY ${DATA})
    file(GLOB OLD_LINKS ${DATA}/*.dll*)
    if(OLD_LINKS)
        file(REMOVE ${OLD_LINKS})
    endif()
    if(GAME_LANDSCAPE)
        set(ORIENTATION landscape)
    else()
        set(ORIENTATION upright)
    endif()
    file(CONFIGURE OUTPUT ${GAME_FOLDER}/Info CONTENT "name=@GAME_TITLE@\norientation=@ORIENTATION@\n" @ONLY)
    set(SCRIPT_FILES)
    foreach(TARGET IN LISTS ENGINE_ASSEMBLIES GAME_ASSEMBLIES)
        get_target_property(FILES ${TARGET} SCRIPT_FILES)
        list(APPEND SCRIPT_FILES ${FILES})
    endforeach()
    foreach(FILE IN LISTS SCRIPT_FILES)
        cmake_path(GET FILE FILENAME FILE_NAME)
        file(CREATE_LINK ${FILE} ${DATA}/${FILE_NAME} SYMBOLIC)
    endforeach()

    add_custom_command(OUTPUT ${DATA}/mainData
        COMMAND databuilder ${GAME_PROJECT} ${DATA} ${DEFAULT_RESOURCES} ${CMAKE_CURRENT_BINARY_DIR}/${NAME}.d
        DEPENDS databuilder ${SCRIPT_FILES}
        DEPFILE ${CMAKE_CURRENT_BINARY_DIR}/${NAME}.d
        COMMENT "Building the data of ${NAME}"
        VERBATIM)
    add_custom_target(${NAME} ALL DEPENDS ${DATA}/mainData)
    list(TRANSFORM GAME_ASSEMBLIES APPEND .library OUTPUT_VARIABLE GAME_MODULES)
    add_dependencies(${NAME} ${ENGINE_ASSEMBLIES} ${GAME_MODULES})
endfunction()
