import { expect, test } from "vitest";
import { formOf, hasNoAlertLeft, type NoteForm } from "./noteForm.ts";

const NOW = new Date(2026, 9, 26, 12).getTime();

test.each<[string, Partial<NoteForm>, boolean]>([
  ["the first alert was a day before", { day: "2026-10-27", time: "09:00" }, true],
  [
    "the last of several is still to come",
    { day: "2026-10-27", time: "09:00", repeat: "5" },
    false,
  ],
  ["the first alert is to come", { day: "2026-10-28", time: "09:00" }, false],
  ["there is no reminder", { hasReminder: false, day: "2026-10-01" }, false],
])("a note whose alerts have all passed: %s", (_case, values, expected) => {
  expect(hasNoAlertLeft({ ...formOf(), hasReminder: true, ...values }, formOf(), NOW)).toBe(
    expected,
  );
});
