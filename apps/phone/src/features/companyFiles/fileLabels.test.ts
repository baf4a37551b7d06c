import { expect, test } from "vitest";
import { sizeLabel } from "./fileLabels";

test("sizes change their unit at 1,024", () => {
  expect([undefined, 1023, 1024, 1_048_575, 1_048_576].map((size) => sizeLabel(size))).toEqual([
    "0 B",
    "1023 B",
    "1 KB",
    "1024 KB",
    "1.0 MB",
  ]);
});
