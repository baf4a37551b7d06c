/** Guesses from keywords alone. They are shown to the user and never stored. */
import { after, afterEach, NUMBER, searchAll } from "./search.ts";

const KNOWN_COMPANY = "STRANDVALE LIMITED";
const FILE_MARKER = "Payroll Manager Data File";

/** The date is the file's first ten digits; nothing checks that they are one. */
export function extractMetadata(text: string) {
  const [, ...date] = /(\d{4})(\d{2})(\d{2})\d{2}/u.exec(text) ?? [];
  return {
    backupDate: date.join("-"),
    companyName: text.includes(KNOWN_COMPANY) ? KNOWN_COMPANY : "",
    fileType: text.includes(FILE_MARKER) ? FILE_MARKER : "",
  };
}

export function extractEmployees(text: string) {
  const names = searchAll(text, afterEach(["Employee", "Name", "Staff"], "[a-z ]+"), 3);
  return Array.from(new Set(names), (name) => ({ name, type: "employee" as const }));
}

export function extractCompanies(text: string) {
  const names = searchAll(text, afterEach(["Company", "Ltd", "Limited"], "[a-z &.,]+"), 3);
  return names.map((name) => ({ name, type: "company" as const }));
}

export function extractPayrolls(text: string) {
  const searches = [
    after("Payroll", String.raw`[a-z\d .,]+`),
    ...afterEach(["Salary", "Wage", "Amount"], NUMBER),
  ];
  return searchAll(text, searches).map((value) => ({ value, type: "payroll_data" as const }));
}

export function identifySections(text: string) {
  const markers = text.matchAll(/={10,}|~{3,}|-{5,}|employee|company|payroll|data/giu);
  return Array.from(markers, ({ 0: content, index: position }) => ({
    type: "section_marker" as const,
    content,
    position,
  }));
}
