# Writes a C++ file that holds the texts of the SQL files by name.
set(text "#include \"server/schema.h\"\n\nnamespace server {\n\nconst std::map<std::string, std::string_view> sql_files = {\n")
foreach(file ${FILES})
  get_filename_component(name ${file} NAME_WE)
  file(READ ${file} content)
  string(APPEND text "{\"${name}\", R\"~~~(${content})~~~\"},\n")
endforeach()
string(APPEND text "};\n\n}  // namespace server\n")
file(WRITE ${OUTPUT} "${text}")
