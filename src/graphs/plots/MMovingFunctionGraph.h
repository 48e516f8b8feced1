// A function that changes by itself, such as the response of a dynamic equalizer. It remembers where its curve runs, so
// that following it costs only the part of the plot in which the curve has moved, and nothing while it rests.
#pragma once

#include <vector>

#include "graphics/MRect.h"
#include "graphs/plots/MFunctionGraph.h"

class MMovingFunctionGraph : public MFunctionGraph {
 public:
  // Takes the function anew, and invalidates what that changes. Invalidating the whole editor also takes it anew.
  void Follow();
  void UpdateMapping(MGraphEditor& editor) override;
  void AddMarks(MDrawer& drawer, std::vector<MRect>& marks) const override;

 protected:
  // Copies what Evaluate needs. False when there is no curve now.
  virtual bool TakeFunction() = 0;

 private:
  bool PrepareToPaint(MGraphEditor& editor, MDrawer& drawer) final;
  double GetRow(int32_t column) final;
  std::vector<double> TakeRows(const MRect& plot);

  std::vector<double> m_rows;  // as they are shown, for each column of the plot; none without a curve
};
