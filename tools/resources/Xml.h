// An element of a package's index, built up in one expression:
//
//   Xml("button", {{"contentmovey", 1}}).Add(Xml("image"))
#pragma once

#include <string>
#include <vector>

#include "Color.h"

class Xml {
 public:
  // Texts are written as they are: they must need no escaping.
  struct Attribute {
    Attribute(std::string name, std::string value);
    Attribute(std::string name, double number);
    Attribute(std::string name, const Color& color);
    std::string text;
  };
  using Attributes = std::vector<Attribute>;

  explicit Xml(std::string name, const Attributes& attributes = {});

  Xml& Set(const Attributes& attributes);
  Xml& Add(const Xml& child);
  std::string ToText() const;

 private:
  std::string m_name;
  std::string m_attributes;
  std::string m_children;
};
