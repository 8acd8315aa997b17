# How a project's texts (GameData/README.md) become the Data folder that the player reads.

# Every Data folder has them: the class library, the script language's runtime, the engine's script API.
set(ENGINE_ASSEMBLIES mscorlib Boo.Lang OrvelScript.Lang OrvelEngine)
set(DEFAULT_RESOURCES ${PROJECT_SOURCE_DIR}/GameData/DefaultResources/resources.json)

# game_data(NAME PROJECT project.json [SCRIPTS assembly ...] [FOLDER folder] [LANDSCAPE])
# Builds FOLDER/Data, for which the player is told FOLDER (ORVEL_BUNDLE); NAME's property BUNDLE_FOLDER has it.
# SCRIPTS are the targets of the assemblies (script_assembly) whose scripts the project uses. LANDSCAPE: the phone is
# held on its side when the game starts.
function(game_data NAME)
    cmake_parse_arguments(GAME "LANDSCAPE" "PROJECT;FOLDER" "SCRIPTS" ${ARGN})
    if(NOT GAME_FOLDER)
        set(GAME_FOLDER ${CMAKE_CURRENT_BINARY_DIR}/${NAME})
    endif()
    cmake_path(ABSOLUTE_PATH GAME_PROJECT)
    set(DATA ${GAME_FOLDER}/Data)

    # Links, so that many small projects take little room. Line tables and native code lie beside an assembly.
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
    file(CONFIGURE OUTPUT ${GAME_FOLDER}/Info CONTENT "orientation=@ORIENTATION@\n" @ONLY)
    set(ASSEMBLIES)
    foreach(TARGET IN LISTS ENGINE_ASSEMBLIES GAME_SCRIPTS)
        get_target_property(ASSEMBLY ${TARGET} SCRIPT_ASSEMBLY)
        cmake_path(GET ASSEMBLY FILENAME FILE)
        list(APPEND ASSEMBLIES ${ASSEMBLY})
        foreach(ENDING "" .mdb .so)
            file(CREATE_LINK ${ASSEMBLY}${ENDING} ${DATA}/${FILE}${ENDING} SYMBOLIC)
        endforeach()
    endforeach()

    add_custom_command(OUTPUT ${DATA}/mainData
        COMMAND databuilder ${GAME_PROJECT} ${DATA} ${DEFAULT_RESOURCES} ${DATA}.d
        DEPENDS databuilder ${ASSEMBLIES}
        DEPFILE ${DATA}.d
        COMMENT "Building the data of ${NAME}"
        VERBATIM)
    add_custom_target(${NAME} ALL DEPENDS ${DATA}/mainData)
    add_dependencies(${NAME} ${ENGINE_ASSEMBLIES} ${GAME_SCRIPTS})
    set_target_properties(${NAME} PROPERTIES BUNDLE_FOLDER ${GAME_FOLDER})
endfunction()
