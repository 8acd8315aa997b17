# How the engine is put together: one object library a folder, all of them gathered in `engine`.

find_program(CCACHE ccache)
if(CCACHE)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CCACHE})
    set(CMAKE_C_COMPILER_LAUNCHER ${CCACHE})
endif()
find_program(LLD ld.lld)

find_package(PkgConfig REQUIRED)
find_package(Threads REQUIRED)
find_package(GTest REQUIRED)
find_package(benchmark REQUIRED)

# Flags that every program and folder shares.
add_library(engine_flags INTERFACE)
target_include_directories(engine_flags INTERFACE ${PROJECT_SOURCE_DIR})
target_compile_options(engine_flags INTERFACE
    -Wall -Wextra
    # Reports name files relative to the project, wherever it was built.
    -fmacro-prefix-map=${PROJECT_SOURCE_DIR}/=
    # The same results on every machine: no fused multiply-add.
    -ffp-contract=off)
target_link_libraries(engine_flags INTERFACE Threads::Threads)
if(ORVEL_WERROR)
    target_compile_options(engine_flags INTERFACE -Werror)
endif()
if(LLD)
    target_link_options(engine_flags INTERFACE -fuse-ld=lld)
endif()
if(ORVEL_SANITIZE)
    target_compile_options(engine_flags INTERFACE
        -fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
    target_link_options(engine_flags INTERFACE -fsanitize=address,undefined)
    target_compile_definitions(engine_flags INTERFACE ORVEL_ASSERTIONS)
    target_sources(engine_flags INTERFACE
        $<$<STREQUAL:$<TARGET_PROPERTY:TYPE>,EXECUTABLE>:${PROJECT_SOURCE_DIR}/cmake/SanitizerOptions.cpp>)
endif()

# The whole engine. Its folders are linked as object files, so that classes which only register
# themselves are never dropped.
add_library(engine INTERFACE)
target_link_libraries(engine INTERFACE engine_flags)

# engine_folder(NAME SOURCES a.cpp ... [LIBRARIES lib ...])
# One folder of the engine; LIBRARIES are the third-party libraries that only this folder includes.
function(engine_folder NAME)
    cmake_parse_arguments(FOLDER "" "" "SOURCES;LIBRARIES" ${ARGN})
    add_library(${NAME} OBJECT ${FOLDER_SOURCES})
    target_link_libraries(${NAME} PUBLIC engine_flags ${FOLDER_LIBRARIES})
    target_link_libraries(engine INTERFACE ${NAME} $<TARGET_OBJECTS:${NAME}>)
endfunction()

# engine_program(NAME SOURCES a.cpp ... [FOLDERS folder ...] [LIBRARIES lib ...])
# A program that links the whole engine, or only FOLDERS where those stand on their own.
function(engine_program NAME)
    cmake_parse_arguments(PROGRAM "" "" "SOURCES;FOLDERS;LIBRARIES" ${ARGN})
    if(NOT PROGRAM_FOLDERS)
        set(PROGRAM_FOLDERS engine)
    endif()
    add_executable(${NAME} ${PROGRAM_SOURCES})
    target_link_libraries(${NAME} PRIVATE ${PROGRAM_FOLDERS} ${PROGRAM_LIBRARIES})
endfunction()

set_property(DIRECTORY APPEND PROPERTY TEST_INCLUDE_FILES ${PROJECT_SOURCE_DIR}/cmake/TestEnvironment.cmake)

# engine_test(NAME [SHARDS count] ...), with the arguments of engine_program: a program of unit tests.
# SHARDS: its tests are dealt out to that many processes, which ctest runs side by side as NAME.1, NAME.2 and so on.
function(engine_test NAME)
    cmake_parse_arguments(TEST "" "SHARDS" "" ${ARGN})
    engine_program(${NAME} ${TEST_UNPARSED_ARGUMENTS})
    target_link_libraries(${NAME} PRIVATE GTest::gtest GTest::gtest_main)
    if(NOT TEST_SHARDS)
        add_test(NAME ${NAME} COMMAND ${NAME} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
        return()
    endif()
    foreach(SHARD RANGE 1 ${TEST_SHARDS})
        math(EXPR INDEX "${SHARD} - 1")
        add_test(NAME ${NAME}.${SHARD} COMMAND ${NAME} WORKING_DIRECTORY ${PROJECT_SOURCE_DIR})
        set_tests_properties(${NAME}.${SHARD} PROPERTIES
            ENVIRONMENT "GTEST_TOTAL_SHARDS=${TEST_SHARDS};GTEST_SHARD_INDEX=${INDEX}")
    endforeach()
endfunction()

# engine_benchmark(NAME ...), with the arguments of engine_program: a program of benchmarks.
function(engine_benchmark NAME)
    engine_program(${NAME} ${ARGN})
    target_sources(${NAME} PRIVATE ${PROJECT_SOURCE_DIR}/Benchmarks/Main.cpp)
    target_link_libraries(${NAME} PRIVATE benchmark::benchmark)
endfunction()
