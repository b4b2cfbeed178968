#pragma once
#include "engine/assets/Picture.h"
#include "tools/city/courses/Course.h"

// Draws all courses side by side and to the same scale, with the streets around them and the figures of each course, so
// that courses that are too similar stand out.
engine::Picture DrawCourseSheet(const std::vector<Course>& courses, const PlanLayout& layout);
// The same figures as text, one line per course.
std::string ListCourses(const std::vector<Course>& courses);
