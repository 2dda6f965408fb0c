find_package(PkgConfig REQUIRED)
pkg_check_modules(SODIUM REQUIRED IMPORTED_TARGET libsodium)

# "statements" turns each .sql file that the app sends from into build/generated/<file>.sql.h. Only the sources that
# include a header are compiled again when its file changes.
add_executable(statements statements.cpp ${CMAKE_SOURCE_DIR}/app/values/encoding.cpp)
target_include_directories(statements PRIVATE ${CMAKE_SOURCE_DIR} ${CMAKE_BINARY_DIR}/generated)
target_link_libraries(statements PRIVATE PkgConfig::SODIUM)

set(GENERATED_FOLDER ${CMAKE_BINARY_DIR}/generated)
file(MAKE_DIRECTORY ${GENERATED_FOLDER})
file(GLOB_RECURSE STATEMENT_FILES CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/app/*.sql ${CMAKE_SOURCE_DIR}/screens/*.sql)
list(APPEND STATEMENT_FILES ${CMAKE_SOURCE_DIR}/server/sql/numbered.sql)
foreach(source ${STATEMENT_FILES})
  get_filename_component(name ${source} NAME)
  if(first_${name})
    message(FATAL_ERROR "${source} and ${first_${name}} have the same name. Give one another.")
  endif()
  set(first_${name} ${source})
  add_custom_command(OUTPUT ${GENERATED_FOLDER}/${name}.h COMMAND statements ${source} ${GENERATED_FOLDER}/${name}.h
                     DEPENDS ${source} statements VERBATIM)
  list(APPEND STATEMENT_HEADERS ${GENERATED_FOLDER}/${name}.h)
endforeach()

file(GLOB SCREEN_FILES CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/screens/*/*_screen.cpp)
add_custom_command(OUTPUT ${GENERATED_FOLDER}/screen_names.h
  COMMAND ${CMAKE_COMMAND} -DFOLDER=${CMAKE_SOURCE_DIR}/screens -DOUTPUT=${GENERATED_FOLDER}/screen_names.h
          -P ${CMAKE_CURRENT_LIST_DIR}/screen_names.cmake
  DEPENDS ${SCREEN_FILES} ${CMAKE_CURRENT_LIST_DIR}/screen_names.cmake VERBATIM)
add_custom_target(statement_headers DEPENDS ${STATEMENT_HEADERS} ${GENERATED_FOLDER}/screen_names.h)
