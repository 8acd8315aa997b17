# What every test runs with, on whatever machine: no display, no sound card.
set(ENV{SDL_VIDEODRIVER} offscreen)
set(ENV{ALSOFT_DRIVERS} null)
set(ENV{UBSAN_OPTIONS} print_stacktrace=1)
