import { EMPLOYEE_IMPORT_FIELDS, type FieldKey, type Matches } from "./fields.ts";

/** Already normalised. A field also matches its own key and its label. */
export const HEADER_SYNONYMS: Partial<Record<FieldKey, readonly string[]>> = {
  payrollId: [
    "payrollid",
    "payrollno",
    "payrollnumber",
    "payrollref",
    "payid",
    "worksno",
    "worksnumber",
    "worksnum",
    "employeeno",
    "employeenumber",
    "employeeid",
    "empno",
    "empid",
    "staffno",
    "staffnumber",
    "staffid",
    "clock",
    "clockno",
    "clocknumber",
    "personelno",
    "personelnumarasi",
    "sicilno",
    "sicilnumarasi",
    "bordrono",
    "bordronumarasi",
    "calisanno",
  ],
  nicNumber: [
    "nino",
    "ninumber",
    "nationalinsurancenumber",
    "nationalinsurance",
    "ni",
    "nicnumber",
  ],
  dateOfBirth: ["dob", "birthdate", "dateofbirth", "dogumtarihi"],
  firstName: ["forename", "firstname", "givenname", "ad"],
  middleName: ["middlename", "middlenames", "secondname", "secondforename", "ikinciad"],
  gender: ["sex", "cinsiyet"],
  title: ["ttl", "hitap", "unvan"],
  irregularPayment: ["irregularemployment", "irremp", "irregular"],
  offPayrollWorker: ["offpayroll", "ir35"],
  lastName: ["surname", "lastname", "familyname", "soyad"],
};

const TURKISH_LETTERS = "ışçğöü";
const PLAIN_LETTERS = "iscgou";

/** "SİCİL NO" gives "sicilno". In lower case, İ is an i followed by the combining dot U+0307. */
export function _norm(header: string | number | null | undefined): string {
  return String(header ?? "")
    .toLowerCase()
    .replaceAll("\u0307", "")
    .replaceAll(/[\s._\-#/()]/gu, "")
    .replaceAll(/[ışçğöü]/gu, (letter) => PLAIN_LETTERS.charAt(TURKISH_LETTERS.indexOf(letter)));
}

export function autoMatchHeaders(
  headers: readonly string[],
  labelOf?: (key: FieldKey) => string,
): Matches {
  const free = new Map(headers.map((header) => [header, _norm(header)]));
  const matches: Matches = {};
  for (const { key } of EMPLOYEE_IMPORT_FIELDS) {
    const names = new Set([
      _norm(key),
      _norm(labelOf?.(key) ?? key),
      ...(HEADER_SYNONYMS[key] ?? []),
    ]);
    const header = [...free].find(([, normalised]) => names.has(normalised))?.[0];
    if (header === undefined) continue;
    matches[key] = header;
    free.delete(header);
  }
  return matches;
}
