#pragma once
#include <functional>
#include <vector>

#include "engine/make.h"

namespace engine {

// A list of rows of any height. Only the rows in view exist as objects: `render` fills an empty row when it
// comes into view, and again after a reload. Positions count from 0. A heading stays at the top while the
// rows below it scroll, until the next one takes its place.
struct TableCalls {
    std::function<void(Object row, int position)> render;
    std::function<void(int position)> release;  // a tap on a row; a drag is none. Without it rows take none
};
struct TableRow {
    double height = 60;
    Color fill{1, 1, 1, 1};
    bool heading = false;  // a heading takes no taps
};

Object make_table(const Place&, TableCalls);
void set_table_calls(Object table, TableCalls);
void insert_row(Object table, const TableRow&);  // at the end
void delete_row(Object table, int position);
void delete_all_rows(Object table);
void reload_rows(Object table);
Object shown_row(Object table, int position);  // nothing while it is out of view
int row_at(Object table, double y);            // of its contents; -1 without rows
double row_top(Object table, int position);

}  // namespace engine
