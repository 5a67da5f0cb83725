# Tells the game which version it is: cmake -D OUT=<folder> -P tools/version.cmake
# That is the last commit and its day. In an archive git has put them here; without either there is only today.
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
