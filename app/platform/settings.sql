-- area_settings: the settings of one main area, no row when it has none of its own
SELECT * FROM Settings WHERE AVAILABLE_AREA<>'' AND instr(AVAILABLE_AREA,'['||'@@Available_Area@@'||']')>0
ORDER BY ID LIMIT 1;

-- general_settings: the settings that hold everywhere else
SELECT * FROM Settings WHERE AVAILABLE_AREA='' ORDER BY ID LIMIT 1;
