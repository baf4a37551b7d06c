/** From a file's table to the companies that it describes. */
import type { CompanyType } from "@quorvex/contracts/company";
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { COMPANY_TYPES } from "@quorvex/rules/rti/employerRefs";
import { _norm } from "../../employeeImport/core/headers.ts";
import { type ImportTable, rowNumberOf } from "../../employeeImport/core/table.ts";
import { COMPANY_FIELDS, type CompanyField } from "../companyFields.ts";
import { texts } from "../texts.ts";

export const COMPANY_IMPORT_FIELDS = [...COMPANY_FIELDS, "payeReferenceFull" as const];
export type ImportField = (typeof COMPANY_IMPORT_FIELDS)[number];

export const NO_COLUMN = "no_column";

/** The header text of each field's column. */
export type ColumnMatches = Partial<Record<ImportField, string>>;

export interface CompanyImportRow {
  index: number;
  /** The row as a spreadsheet shows it. */
  rowNumber: number;
  name: string;
  /** As the file has it: the server checks every value. */
  payload: Partial<Record<CompanyField, string>>;
}

const TYPE_NAMES: Record<CompanyType, string[]> = {
  private_limited: [
    "Ltd",
    "Limited",
    "Private limited company",
    "Ltd company",
    "Private limited",
    "Ltd. Şti.",
  ],
  social_enterprise: ["CIC", "Community interest company"],
  solo_trader: ["Sole proprietor", "Şahıs", "Şahıs şirketi"],
  partnership: ["LLP", "Limited liability partnership", "Adi ortaklık"],
  freelancer: ["Freelance", "Self-employed", "Serbest meslek"],
};
const DAYS_FROM_1900_TO_1904 = 1462;

/** An unknown name stays as it is, so that the server refuses the row instead of a type being guessed. */
function companyTypeOf(text: string): string {
  const namesOf = (type: CompanyType) => [
    type,
    texts.en(`companyTypes.${type}`),
    texts.tr(`companyTypes.${type}`),
    ...TYPE_NAMES[type],
  ];
  return (
    COMPANY_TYPES.find((type) => namesOf(type).some((name) => _norm(name) === _norm(text))) ?? text
  );
}

export function autoMatchCompanyHeaders(
  headers: readonly string[],
  labelOf?: (field: ImportField) => string,
): ColumnMatches {
  const free = new Set(headers);
  const matches: ColumnMatches = {};
  for (const field of COMPANY_IMPORT_FIELDS) {
    const names = new Set([field, labelOf?.(field) ?? field].map(_norm));
    const header = [...free].find((one) => names.has(_norm(one)));
    if (header === undefined) continue;
    matches[field] = header;
    free.delete(header);
  }
  return matches;
}

/**
 * A workbook stores 083 as the number 83, so a cell is read as it is shown. The exceptions are a
 * date, whose display depends on the locale, and scientific notation, which drops digits.
 */
function cellText(table: ImportTable, row: number, column: number, field: ImportField): string {
  const raw = table.rows[row]?.[column] ?? "";
  const shown = table.textRows?.[row]?.[column] ?? raw;
  if (table.cellTypes?.[row]?.[column] !== "n") return shown.trim();
  if (field === "establishmentDate" && shown !== raw) {
    return parseDate(Number(raw) + (table.is1904 ? DAYS_FROM_1900_TO_1904 : 0)) ?? shown;
  }
  return /\dE[+-]\d/iu.test(shown) ? raw : shown;
}

function splitPayeReference(whole: string): CompanyImportRow["payload"] {
  const [, payeReference1, payeReference2] = /^(\d{3})\s*\/\s*(\S+)$/u.exec(whole) ?? [];
  return payeReference1 ? { payeReference1, payeReference2 } : { payeReference2: whole };
}

function payloadOf({ payeReferenceFull, ...cells }: Partial<Record<ImportField, string>>) {
  const { companyType, establishmentDate, payeReference1, payeReference2 } = cells;
  return {
    ...cells,
    ...(payeReferenceFull &&
      !payeReference1 &&
      !payeReference2 &&
      splitPayeReference(payeReferenceFull)),
    ...(companyType && { companyType: companyTypeOf(companyType) }),
    ...(establishmentDate && {
      establishmentDate: parseDate(establishmentDate) ?? establishmentDate,
    }),
  };
}

export function buildCompanyRows(table: ImportTable, matches: ColumnMatches): CompanyImportRow[] {
  const columns = COMPANY_IMPORT_FIELDS.flatMap((field) => {
    const header = matches[field] ?? NO_COLUMN;
    return header === NO_COLUMN ? [] : [{ field, column: table.headers.indexOf(header) }];
  });
  return table.rows.flatMap((_, index) => {
    const cells = columns
      .map(({ field, column }) => [field, cellText(table, index, column, field)] as const)
      .filter(([, text]) => text !== "");
    if (cells.length === 0) return [];
    const payload = payloadOf(Object.fromEntries(cells));
    const rowNumber = rowNumberOf(table, index);
    return [{ index, rowNumber, name: payload.companyName ?? `#${rowNumber}`, payload }];
  });
}
