#pragma once
#include "engine/assets/Picture.h"
#include "tools/city/Course.h"

// All courses side by side and to one scale, among the streets around them, each with what makes it different, so that
// no two become alike.
engine::Picture DrawCourseSheet(const std::vector<Course>& courses, const std::vector<StreetLine>& streets);
// The same numbers, a line for each course.
std::string ListCourses(const std::vector<Course>& courses);
