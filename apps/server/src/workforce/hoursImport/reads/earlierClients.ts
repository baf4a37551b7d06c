/** What an hours file has, for earlier desktops: they show a code that they have no text for as it is. */
import type { ImportApplied, ImportIssue, RowEntry } from "@quorvex/contracts/hoursImport";
import type { HourLine } from "@quorvex/contracts/hourLine";
import type { PayrollAdditions } from "@quorvex/contracts/payroll";
import { hasHours } from "@quorvex/rules/hours/hourLines";
import { addPounds, subtractPounds, sumPounds } from "@quorvex/rules/money/pounds";
import { type Desktop, needs } from "../../../core/access/clientRevision.ts";

interface EarlierIssue extends ImportIssue {
  /** The issue itself, for the desktops that have a text for it. */
  exact?: Pick<ImportIssue, "code" | "params">;
}

/** Every desktop has a text for the nearest code. */
const NEAREST: ReadonlyMap<string, string> = new Map([
  ["BREAK_IN_HOURS", "VALUE_INVALID"],
  ["COLUMN_NOT_IMPORTED", "VALUE_INVALID"],
  ["HOURS_INCLUDED", "VALUE_INVALID"],
  ["HOURS_NOT_INCLUDED", "HOURS_INVALID"],
  ["MERGED_CELLS", "VALUE_INVALID"],
  ["NAME_DIFFERS", "ID_NINO_CONFLICT"],
  ["OTHER_TABLE", "VALUE_INVALID"],
  ["SHIFTS_AT_ONCE", "TIME_INVALID"],
  ["TIME_HALF_UNCLEAR", "TIME_INVALID"],
]);
/** They go as an info, which the desktops without a text for it don't show. */
const HIDDEN = new Set([
  "AMOUNT_UNCLEAR",
  "CLOCKS_CHANGED",
  "HOURS_DIFFER",
  "HOURS_FROM_CLOCK",
  "HOURS_OLDER",
  "HOURS_OR_MINUTES",
  "HOURS_OR_MONEY",
  "KIND_UNCLEAR",
  "NORMAL_HOURS_MISSING",
  "OVERTIME_RATE",
  "PAY_DIFFERS",
  "REMARK",
  "ROWS_ADDED",
  "ROWS_CROSSED_OUT",
  "ROWS_HIDDEN",
  "SHIFT_LONG",
  "SHIFT_REPEATED",
]);
/** Revision 61 has a text for these. */
const IN_LAST_REVISION = new Set([
  "BREAK_IN_HOURS",
  "COLUMN_NOT_IMPORTED",
  "HOURS_FROM_CLOCK",
  "MERGED_CELLS",
  "NAME_DIFFERS",
  "ROWS_HIDDEN",
  "SHIFT_REPEATED",
]);

function withKnownCode(issue: ImportIssue): EarlierIssue {
  const { code, level, params } = issue;
  if (HIDDEN.has(code)) return { code, level: "info", params };
  const nearest = NEAREST.get(code);
  if (nearest === undefined) return issue;
  const column = params["column"] ?? params["header"];
  const known = { code: nearest, level, params: column === undefined ? {} : { column } };
  return IN_LAST_REVISION.has(code) ? { ...known, exact: { code, params } } : known;
}

interface PreviewItem {
  entries?: Pick<RowEntry, "kind">[];
  issues?: ImportIssue[];
  /** Only of people. */
  applicable?: boolean;
}

function withNoteWarnings<Item extends PreviewItem>(item: Item): Item {
  const issues = item.issues?.map(({ code, level, params }) => {
    const { header, notes } = params;
    if (code !== "NOTES" || !Array.isArray(notes)) return { code, level, params };
    // The sentence puts its text in quotation marks.
    const text = notes.join(", ").slice(1, -1);
    return { code: "COLUMN_NOT_IMPORTED", level: "warning" as const, params: { header, text } };
  });
  return issues ? { ...item, issues } : item;
}

function withBonusEntries<Item extends PreviewItem>(item: Item): Item {
  const entries = item.entries?.map((entry) =>
    entry.kind === "overtimePay" ? { ...entry, kind: "bonus" } : entry,
  );
  return entries ? { ...item, entries } : item;
}

interface LinedPay<Additions> {
  hourLines: HourLine[];
  additions: Additions;
}

/** With overtime that has no hours as a bonus, if the desktop needs that. */
export function linedPayFor<Additions extends PayrollAdditions>(
  desktop: Desktop,
  { hourLines, additions }: LinedPay<Additions>,
): LinedPay<Additions> {
  const alone = hourLines.filter((line) => line.kind === "overtime" && !hasHours(line));
  if (alone.length === 0 || !needs(desktop, "needsOvertimeHours")) return { hourLines, additions };
  const totalOf = (lines: readonly HourLine[]) => sumPounds(lines.map(({ amount }) => amount));
  const pounds = totalOf(alone);
  // An addition that lines carry is their total, so a typed bonus needs a line, too.
  const typed = subtractPounds(
    additions.bonus,
    totalOf(hourLines.filter(({ kind }) => kind === "bonus")),
  );
  return {
    hourLines: [
      ...hourLines.map((line) =>
        alone.includes(line) ? { ...line, kind: "bonus" as const } : line,
      ),
      ...(typed > 0 ? [{ kind: "bonus" as const, amount: typed }] : []),
    ],
    additions: {
      ...additions,
      overtimePay: subtractPounds(additions.overtimePay, pounds),
      bonus: addPounds(additions.bonus, pounds),
    },
  };
}

/** `apply` pays these hours without being told. */
function withFrequencyWarning<Item extends PreviewItem>(item: Item): Item {
  const { issues = [], applicable } = item;
  if (!issues.some(({ code }) => code === "OTHER_FREQUENCY")) return item;
  const warned = issues.map((issue) =>
    issue.code === "OTHER_FREQUENCY" ? { ...issue, level: "warning" as const } : issue,
  );
  const isReady = warned.every(({ level }) => level !== "error");
  return { ...item, issues: warned, ...(applicable !== undefined && { applicable: isReady }) };
}

/** The rows or the people of a preview. */
export function previewFor<Page extends { items: PreviewItem[] }>(
  desktop: Desktop,
  page: Page,
): Page {
  if (!needs(desktop, "hidesNotes")) return page;
  const noted = page.items.map(withNoteWarnings).map(withBonusEntries);
  if (!needs(desktop, "cannotTickFrequency")) return { ...page, items: noted };
  const items = noted.map(withFrequencyWarning);
  if (!needs(desktop, "knowsFewerImportIssues")) return { ...page, items };
  return {
    ...page,
    items: items.map((item) => {
      return { ...item, ...(item.issues && { issues: item.issues.map(withKnownCode) }) };
    }),
  };
}

/** The review of the pay run repeats these doubts. */
export function appliedFor(
  desktop: Desktop,
  { inSalary, rows: all, ...rest }: ImportApplied,
): ImportApplied {
  const others = { ...rest, rows: all.map((row) => ({ ...row, ...linedPayFor(desktop, row) })) };
  const applied =
    inSalary && needs(desktop, "knowsNoImportedSalaries") ? { ...others, inSalary } : others;
  if (!needs(desktop, "knowsFewerImportIssues")) return applied;
  const rows = applied.rows.map(({ doubts, ...row }) => {
    const known = doubts?.filter(({ code }) => IN_LAST_REVISION.has(code)) ?? [];
    return { ...row, ...(known.length > 0 && { doubts: known }) };
  });
  return { ...applied, rows };
}
