/*
 * Keeps an element as pieces of finished text: attributes and children are turned into text the
 * moment they are added, and ToText only puts the tag around them. A child must be complete before
 * Add, because later changes to it don't reach the parent.
 */
#include "Xml.h"

#include <charconv>
#include <cmath>

namespace {

std::string NumberText(double number) {
  char text[64];
  // Writes the shortest digits that read back as the same number, without an exponent: 0.45 stays
  // "0.45" and 20 becomes "20".
  return {text, std::to_chars(text, std::end(text), number, std::chars_format::fixed).ptr};
}

std::string ColorText(const Color& color) {
  std::string text;
  for (const double channel : {color.red, color.green, color.blue, color.alpha}) {
    // A channel of 0.5 gives 127.5, rounded to 128 and written as "80".
    const long byte = std::lround(channel * 255);
    for (const long digit : {byte >> 4, byte & 15}) text += "0123456789ABCDEF"[digit];
  }
  return text;
}

}  // namespace

Xml::Attribute::Attribute(std::string name, std::string value) : text(' ' + name + "=\"" + value + '"') {}
Xml::Attribute::Attribute(std::string name, double number) : Attribute(name, NumberText(number)) {}
Xml::Attribute::Attribute(std::string name, const Color& color) : Attribute(name, ColorText(color)) {}

Xml::Xml(std::string name, const Attributes& attributes) : m_name(std::move(name)) { Set(attributes); }

Xml& Xml::Set(const Attributes& attributes) {
  for (const Attribute& attribute : attributes) m_attributes += attribute.text;
  return *this;
}

Xml& Xml::Add(const Xml& child) {
  m_children += child.ToText();
  return *this;
}

std::string Xml::ToText() const {
  return '<' + m_name + m_attributes + (m_children.empty() ? "/>\n" : ">\n" + m_children + "</" + m_name + ">\n");
}
