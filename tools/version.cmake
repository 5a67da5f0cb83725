# Writes the game's version to version.txt: cmake -D OUT=<folder> -P tools/version.cmake
# The version is the last commit and its date. In an archive made by git, git has filled in the two lines below. Without
# git and without an archive, today's date serves as both.
set(commit "$Format:%h$")
set(day "$Format:%cs$")
if(commit MATCHES "Format")
  execute_process(COMMAND git -C ${CMAKE_CURRENT_LIST_DIR} log -1 --format=%h\;%cs
    OUTPUT_VARIABLE last OUTPUT_STRIP_TRAILING_WHITESPACE ERROR_QUIET)
  string(TIMESTAMP today %Y-%m-%d)
  list(APPEND last ${today} ${today})
  list(GET last 0 commit)
  list(GET last 1 day)
endif()
file(CONFIGURE OUTPUT ${OUT}/version.txt CONTENT [[{"version":"@commit@","buildDate":"@day@"}]] @ONLY)
