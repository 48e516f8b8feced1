// A button that asks for its content whenever it is measured or painted, so that the pictures in it follow the style.
#pragma once

#include "widgets/buttons/MButton.h"

class MPictureButton final : public MButton {
 public:
  using Source = std::function<MContentDataRef(const MButton& button)>;

  MPictureButton(MControl* parentControl, const MString& buttonName, Source source)
      : MButton(parentControl, buttonName), m_source(std::move(source)) {}

  MContentDataRef GetContent() const override {
    MContentDataRef content = m_source(*this);
    content.MakeUnique().alignment = MAlignment::CenterCenter;
    return content;
  }

 private:
  const Source m_source;
};
