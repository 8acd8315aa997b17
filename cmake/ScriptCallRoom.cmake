# Writes a source file that keeps an assembly's module whole.
#
# The compiler of modules reserves no place for the wrappers of internal calls: with N of them declared, up to N-1
# of the assembly's last methods, iterators and closures first, would find no room and be missing at run time.
# Generic instances get places of their own behind those methods, so as many of them as there are internal calls
# take the loss instead.
#
# cmake -D OUTPUT=file.cs -P ScriptCallRoom.cmake -- source.cs ...

set(COUNT 0)
set(IS_SOURCE FALSE)
math(EXPR LAST "${CMAKE_ARGC} - 1")
foreach(INDEX RANGE ${LAST})
    if(IS_SOURCE)
        file(READ ${CMAKE_ARGV${INDEX}} TEXT)
        string(REGEX MATCHALL "MethodImpl\\(" CALLS "${TEXT}")
        list(LENGTH CALLS CALLS)
        math(EXPR COUNT "${COUNT} + ${CALLS}")
    elseif(CMAKE_ARGV${INDEX} STREQUAL "--")
        set(IS_SOURCE TRUE)
    endif()
endforeach()

if(COUNT EQUAL 0)
    file(WRITE ${OUTPUT} "// No internal calls are declared here.\n")
    return()
endif()

# Every instance needs types of its own: the digits of its number pick them.
set(TYPES bool byte sbyte short ushort int uint long ulong char float double)
list(LENGTH TYPES BASE)
set(USES "")
foreach(NUMBER RANGE 1 ${COUNT})
    set(REST ${NUMBER})
    set(KEY "")
    foreach(DIGIT RANGE 1 4)
        math(EXPR PICKED "${REST} % ${BASE}")
        math(EXPR REST "${REST} / ${BASE}")
        list(GET TYPES ${PICKED} TYPE)
        list(APPEND KEY ${TYPE})
    endforeach()
    list(JOIN KEY ", " KEY)
    string(APPEND USES "        Hold<Key<${KEY}>>();\n")
endforeach()

file(WRITE ${OUTPUT} "internal static class InternalCallRoom {
    struct Key<A, B, C, D> {}

    static void Hold<T>() {}

    static void HoldAll() {
${USES}    }
}
")
