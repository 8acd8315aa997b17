# Builds the first example of GameData/README.md from the very files that the page prints: each code block that
# follows a line "`MyGame/FILE`:".

set(GUIDE ${PROJECT_SOURCE_DIR}/GameData/README.md)
set(FIRST_GAME ${CMAKE_CURRENT_BINARY_DIR}/FirstGameSources)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${GUIDE})
file(READ ${GUIDE} REST)
# A reader who follows the page has a target of that name already.
string(REPLACE "game_data(MyGame " "game_data(FirstGame " REST "${REST}")
while(REST MATCHES "\n`MyGame/([^`]+)`:\n\n```[a-z]+\n([^`]*)```(.*)")
    set(CONTENT "${CMAKE_MATCH_2}")
    set(REST "${CMAKE_MATCH_3}")
    file(CONFIGURE OUTPUT ${FIRST_GAME}/${CMAKE_MATCH_1} CONTENT "@CONTENT@" @ONLY)
endwhile()
configure_file(${PROJECT_SOURCE_DIR}/GameData/Game/Pictures/Wood.png ${FIRST_GAME}/Wood.png COPYONLY)

add_subdirectory(${FIRST_GAME} FirstGame)
add_dependencies(PlayedTests FirstGame)
