/** An employee's home address as the FPS carries it: up to four lines, and a UK postcode or a foreign country. */
import { MAX_LINE, MAX_LINES, packLines } from "./addressLines.ts";
import { CHARSET_G, fits } from "./characterSets.ts";
import { collapseSpaces, inBothLanguages, quotable, textOf, type Texts } from "./fieldText.ts";
import { normaliseNino } from "./nino.ts";
import { normaliseUkPostcode } from "./postcode.ts";
import { rtiEmpLine, toAscii } from "./rtiText.ts";
import { isCrownDependencyPostcode, isUkCountryName } from "./ukPlaces.ts";

/** A stored or typed address; old records and forms may lack any of it. */
export interface AddressFields {
  fullAddress?: unknown;
  city?: unknown;
  postcode?: unknown;
  addressAbroad?: unknown;
  foreignCountry?: unknown;
}

/** What a checked address is stored as, with the lines that the FPS makes of it. */
export interface CheckedAddress {
  lines: string[];
  postcode: string;
  addressAbroad: boolean;
  foreignCountry: string;
}

export type AddressField = "fullAddress" | "city" | "postcode" | "foreignCountry";

export type AddressCode =
  | "FOREIGN_COUNTRY_REQUIRED"
  | "FOREIGN_COUNTRY_IS_UK"
  | "FOREIGN_COUNTRY_INVALID"
  | "POSTCODE_CROWN_DEPENDENCY"
  | "POSTCODE_INVALID"
  | "ADDRESS_TOO_MANY_LINES"
  | "ADDRESS_LINE_TOO_LONG"
  | "CITY_TOO_LONG"
  | "ADDRESS_LINES_MIN"
  | "STARTER_ADDRESS";

export interface AddressProblem {
  code: AddressCode;
  field: AddressField;
  /** `line` is the one that is too long. */
  params: { line?: string };
}

const ABROAD_TEXTS: readonly string[] = ["true", "yes", "y", "evet", "e", "1"];
/** For a starter, these are all reported as one problem: the address that HMRC requires is missing. */
const LINE_CODES: readonly AddressCode[] = [
  "ADDRESS_LINES_MIN",
  "ADDRESS_LINE_TOO_LONG",
  "CITY_TOO_LONG",
  "ADDRESS_TOO_MANY_LINES",
];

export function abroadFlag(value: unknown): boolean {
  return (
    value === true ||
    (typeof value === "string" && ABROAD_TEXTS.includes(value.trim().toLowerCase()))
  );
}

function linesOfBox(fullAddress: unknown): string[] {
  return textOf(fullAddress)
    .split(/\r\n|\r|\n/u)
    .flatMap((row) => packLines(row.split(",").map(rtiEmpLine).filter(Boolean)));
}

/**
 * Builds the FPS address lines. A line break in the input always starts a new line; a comma does so only if
 * the line is too long. The town is added last, unless it is already one of the lines.
 */
export function employeeAddressLines(
  fullAddress: unknown,
  city: unknown,
): { lines: string[]; tooLong: string[] } {
  const lines = linesOfBox(fullAddress);
  const town = rtiEmpLine(city);
  const named = lines.some((line) => line.toLowerCase() === town.toLowerCase());
  if (town !== "" && !named) lines.push(town);
  return { lines, tooLong: lines.filter((line) => line.length > MAX_LINE) };
}

function countryProblem(country: string): AddressCode | null {
  if (country === "") return "FOREIGN_COUNTRY_REQUIRED";
  if (isUkCountryName(country)) return "FOREIGN_COUNTRY_IS_UK";
  const sent = toAscii(country);
  const fitsFps = sent.length <= MAX_LINE && /^[A-Za-z]/u.test(sent) && fits(CHARSET_G, sent);
  return fitsFps ? null : "FOREIGN_COUNTRY_INVALID";
}

function postcodeProblem(postcode: string): AddressCode | null {
  if (postcode === "") return null;
  if (isCrownDependencyPostcode(postcode)) return "POSTCODE_CROWN_DEPENDENCY";
  return normaliseUkPostcode(postcode) === null ? "POSTCODE_INVALID" : null;
}

function linesProblem(
  fields: AddressFields,
  lines: readonly string[],
  requireTwo: boolean,
): AddressProblem | null {
  if (lines.length > MAX_LINES) {
    return { code: "ADDRESS_TOO_MANY_LINES", field: "fullAddress", params: {} };
  }
  const line = linesOfBox(fields.fullAddress).find((one) => one.length > MAX_LINE);
  if (line !== undefined) {
    return { code: "ADDRESS_LINE_TOO_LONG", field: "fullAddress", params: { line } };
  }
  if (rtiEmpLine(fields.city).length > MAX_LINE) {
    return { code: "CITY_TOO_LONG", field: "city", params: {} };
  }
  return requireTwo && lines.length < 2
    ? { code: "ADDRESS_LINES_MIN", field: "fullAddress", params: {} }
    : null;
}

/** The first problem of an address, or the values to store for it. */
export function validateEmployeeAddress(
  fields: AddressFields,
  { requireTwo = true }: { requireTwo?: boolean } = {},
): { ok: true; value: CheckedAddress } | ({ ok: false } & AddressProblem) {
  const addressAbroad = abroadFlag(fields.addressAbroad);
  const foreignCountry = addressAbroad ? collapseSpaces(textOf(fields.foreignCountry)) : "";
  const postcode = addressAbroad ? "" : textOf(fields.postcode).trim();
  const code = addressAbroad ? countryProblem(foreignCountry) : postcodeProblem(postcode);
  if (code !== null) {
    const field = addressAbroad ? "foreignCountry" : "postcode";
    return { ok: false, code, field, params: {} };
  }
  const { lines } = employeeAddressLines(fields.fullAddress, fields.city);
  const problem = linesProblem(fields, lines, requireTwo);
  if (problem !== null) return { ok: false, ...problem };
  const stored = normaliseUkPostcode(postcode) ?? "";
  return { ok: true, value: { lines, postcode: stored, addressAbroad, foreignCountry } };
}

/** The FPS business rules that ask for two address lines of this employee. */
function twoLineRules(employee: AddressFields, hasNino: boolean, starting: boolean): string[] {
  const rules: [string, boolean][] = [
    ["7823", !hasNino],
    ["7829", starting],
    ["7825", abroadFlag(employee.addressAbroad)],
  ];
  return rules.flatMap(([rule, applies]) => (applies ? [rule] : []));
}

/**
 * Whether a record can only be saved with two address lines. HMRC already has the start of somebody who moves from other
 * software, whose `starterSource` is "existing". Anybody else's may have to be reported.
 */
export function needsTwoLines(
  record: AddressFields & { nicNumber?: unknown },
  starterSource: unknown,
): boolean {
  const hasNino = normaliseNino(record.nicNumber) !== "";
  return twoLineRules(record, hasNino, starterSource !== "existing").length > 0;
}

/**
 * The address problem that blocks an employee's FPS, or null. `starting` means that the FPS reports the
 * start.
 */
export function addressProblemFor(
  employee: AddressFields,
  { hasNino = true, starting = false }: { hasNino?: boolean; starting?: boolean } = {},
): (AddressProblem & { rules: string[] }) | null {
  const rules = twoLineRules(employee, hasNino, starting);
  const checked = validateEmployeeAddress(employee, { requireTwo: rules.length > 0 });
  if (checked.ok) return null;
  const { code, field, params } = checked;
  const reported = starting && LINE_CODES.includes(code) ? "STARTER_ADDRESS" : code;
  return { code: reported, field, params, rules };
}

const MESSAGES: Readonly<Record<AddressCode, Texts>> = {
  FOREIGN_COUNTRY_REQUIRED: {
    tr: "Yurt dışındaki adres için ülke zorunlu",
    en: "An address abroad needs its country",
  },
  FOREIGN_COUNTRY_IS_UK: {
    tr: "Birleşik Krallık, Manş Adaları ve Man Adası yurt dışı sayılmaz; “yurt dışı” seçimini kaldırın",
    en: "The UK, the Channel Islands and the Isle of Man are not abroad; untick “address abroad”",
  },
  FOREIGN_COUNTRY_INVALID: {
    tr: "Ülke adı harfle başlamalı, en fazla 35 karakter olmalı ve # @ _ gibi işaretler içermemeli",
    en: "The country must start with a letter, have at most 35 characters and no marks such as # @ _",
  },
  POSTCODE_CROWN_DEPENDENCY: {
    tr: "HMRC Jersey, Guernsey ve Man Adası posta kodlarını kabul etmez; posta kodunu boş bırakıp adres satırına yazın",
    en: "HMRC takes no Jersey, Guernsey or Isle of Man postcode; leave it empty and write it in the address",
  },
  POSTCODE_INVALID: {
    tr: "Posta kodu geçerli bir UK posta kodu olmalı (ör. SW1A 1AA)",
    en: "The postcode must be a valid UK postcode (e.g. SW1A 1AA)",
  },
  ADDRESS_TOO_MANY_LINES: {
    tr: "Adres şehirle birlikte en fazla 4 satır olabilir",
    en: "The address can have at most 4 lines, the town or city included",
  },
  ADDRESS_LINE_TOO_LONG: {
    tr: "Adres satırı en fazla 35 karakter olabilir: “{line}”",
    en: "An address line can have at most 35 characters: “{line}”",
  },
  CITY_TOO_LONG: {
    tr: "Şehir en fazla 35 karakter olabilir",
    en: "The town or city can have at most 35 characters",
  },
  ADDRESS_LINES_MIN: {
    tr: "HMRC en az iki adres satırı istiyor (ör. sokak ve şehir)",
    en: "HMRC needs at least two address lines (e.g. street and town)",
  },
  STARTER_ADDRESS: {
    tr: "İşe giriş bildirimi için adres eksik: her biri en fazla 35 karakter olan 2 ile 4 arası satır gerekli",
    en: "Reporting a starter needs a full address: 2 to 4 lines of at most 35 characters each",
  },
};

/** The message of an address code in both languages; an unknown code is its own message. */
export function addressMessage(code: string, params: AddressProblem["params"] = {}): string {
  if (!Object.hasOwn(MESSAGES, code)) return code;
  const line = quotable(params.line ?? "");
  return inBothLanguages(MESSAGES[code as AddressCode]).replaceAll("{line}", () => line);
}
