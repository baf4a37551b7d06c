import { expect, test } from "vitest";
import { digestOf, isChangedMeanwhile } from "./digest.ts";

const VAN = { vanID: "VN70 AAA", status: true, availFrom: new Date("2026-05-01"), availTo: null };

test("a record has one digest in memory and as it arrives at a client", () => {
  const { status, ...rest } = JSON.parse(JSON.stringify(VAN)) as typeof VAN;
  expect(digestOf([{ ...rest, availTo: "", status }])).toBe(digestOf([VAN]));
  expect(digestOf("")).toMatch(/^[\da-f]{16}$/u);
  expect(digestOf(undefined)).toBe(digestOf(""));
});

test("similar contents have different digests", () => {
  const texts = Array.from({ length: 5000 }, (_, index) => `<p>Net pay £1${index}.00</p>`);
  const lists = [
    [],
    [VAN],
    [VAN, VAN],
    [{ ...VAN, status: false }],
    [{ ...VAN, vanID: "VN70 AAB" }],
  ];
  const contents = [...texts, "ab", "ba", ...lists];
  expect(new Set(contents.map(digestOf)).size).toBe(contents.length);
});

test.each([
  ["nobody has changed it", { loaded: "a", stored: "a", wanted: "b" }, false],
  ["a colleague has", { loaded: "a", stored: "c", wanted: "b" }, true],
  ["the save comes a second time", { loaded: "a", stored: "b", wanted: "b" }, false],
])("%s", (_case, { loaded, ...save }, isChanged) => {
  expect(isChangedMeanwhile({ ...save, loadedDigest: digestOf(loaded) })).toBe(isChanged);
  expect(isChangedMeanwhile({ ...save, loadedDigest: undefined })).toBe(false);
});
