import { expect, test } from "vitest";
import { plotOf } from "./themes.ts";

test("each correction is followed by a pay run, whose review can say what is still wrong", () => {
  const tooLate = Array.from({ length: 1000 }, (_, seed) => plotOf({ seed })).flatMap(
    ({ seed, events }) => {
      const lastRun = events.findLastIndex(({ kind }) => kind === "made");
      const isLate = events.slice(lastRun).some(({ kind }) => kind === "corrected");
      return isLate ? [seed] : [];
    },
  );
  expect(tooLate).toEqual([]);
});
