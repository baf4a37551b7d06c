/*
 * Checks the naming helpers with tables of input and expected output: the extension kept by a
 * rename, the extension read for a key, the object key itself, and the name of a phone's file on
 * download. No database or store is involved, and the key builder takes its date as an argument.
 */
import { expect, test } from "vitest";
import { downloadName, keepExtension } from "./fileNames.ts";
import { buildR2Key, extensionOf } from "./objectKey.ts";

test.each([
  ["report.pdf", "summary", "summary.pdf"],
  ["report.PDF", "summary.docx", "summary.pdf"],
  ["report.pdf", "summary.PDF", "summary.PDF"],
  ["report.pdf", ".hidden", ".hidden.pdf"],
  [".profile", "notes.txt", "notes.txt"],
])("%s renamed to %s is %s", (stored, typed, expected) => {
  // ".profile" has only a leading dot, hence no extension to enforce, and "notes.txt" stays as
  // typed.
  expect(keepExtension(stored, typed)).toBe(expected);
});

test.each([
  ["a.tar.GZ", "gz"],
  ["no dot", ""],
  ["a./%2e%2e/x", ""],
  [`a.${"x".repeat(17)}`, ""],
  ["a.şey", ""],
])("the extension of %s is %j", (name, extension) => {
  // Seventeen characters after the dot, a slash or a non-ASCII letter give an empty extension.
  expect(extensionOf(name)).toBe(extension);
});

test.each([
  [{ pool: "pool", ext: "pdf" }, "pool/agent/A/O/2026/06/F.pdf"],
  [{ pool: "support" }, "support/agent/A/O/2026/06/F"],
  [{ pool: "documents", companyId: "C", employeeId: "E" }, "documents/agent/A/O/employee/E/F"],
  [{ pool: "documents", companyId: "C" }, "documents/agent/A/O/company/C/F"],
  [{ pool: "documents" }, "documents/agent/A/O/F"],
  [{ pool: "mobile", companyId: "C" }, "payslips/agent/A/O/company/C/employee/unknown/2026/06/F"],
] as const)("the key of %j", (parts, key) => {
  // Already July in London.
  const now = new Date("2026-06-30T23:30:00Z");
  expect(buildR2Key({ fileId: "F", agentId: "A", ownerId: "O", ...parts }, now)).toBe(key);
});

test.each([
  ["Payslip October.exe", "pdf", "Payslip October.pdf"],
  ["Report v1.2", "pdf", "Report v1.2.pdf"],
  ["photo.JPG", "jpeg", "photo.JPG"],
  ["notes", "docx", "notes.docx"],
])("a phone's %s of type %s is downloaded as %s", (originalName, extension, name) => {
  expect(downloadName({ pool: "mobile", originalName, extension })).toBe(name);
  // The same input outside the mobile pool keeps its name, even with a wrong ending.
  expect(downloadName({ pool: "pool", originalName, extension })).toBe(originalName);
});
