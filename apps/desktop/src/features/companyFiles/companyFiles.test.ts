/*
 * Checks by table how a file name is cut into an editable and a locked part, and which icon kind a
 * MIME type gets.
 */
import { expect, test } from "vitest";
import { iconForMime } from "./fileIcons.ts";
import { splitFileName } from "./fileName.ts";

test.each([
  ["Contract - Demo Ltd.pdf", "Contract - Demo Ltd", ".pdf"],
  ["archive.tar.gz", "archive.tar", ".gz"],
  [".env", ".env", ""],
  ["README", "README", ""],
  ["notes.", "notes", "."],
])("renaming %s edits %j and locks %j", (name, base, extension) => {
  expect(splitFileName(name)).toEqual({ base, extension });
});

// The last two rows fix the limits of the matching: it minds upper case, and a parameter after
// "text/plain" loses the match.
test.each([
  [undefined, "generic"],
  ["image/svg+xml", "picture"],
  ["application/vnd.openxmlformats-officedocument.spreadsheetml.sheet", "spreadsheet"],
  ["application/vnd.ms-powerpoint", "presentation"],
  ["application/gzip", "archive"],
  ["text/csv", "csv"],
  ["Image/PNG", "generic"],
  ["text/plain; charset=utf-8", "generic"],
])("the type %s has the icon %s", (mime, icon) => {
  expect(iconForMime(mime)).toBe(icon);
});
