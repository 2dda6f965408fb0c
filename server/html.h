#pragma once
#include <string>
#include <string_view>

#include "server/web.h"

namespace server {

std::string escape_html(std::string_view text);
// Answers a whole page in the platform's look; body is HTML, title is plain text. Pages run no scripts, load
// nothing from elsewhere and are never kept by the browser.
void answer_page(Response&, std::string_view title, std::string_view body, int status = 200);

}  // namespace server
