// Where the checkout and its build lie, for tests that read shipped files or start programs.
#pragma once

#include <string>

std::string sourceFolder();
std::string buildFolder();
