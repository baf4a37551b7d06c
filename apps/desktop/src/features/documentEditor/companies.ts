/** The companies as the picker, the cards and the variables see them. */
import type { CompanyRow } from "@quorvex/contracts/api/companies";
import type { LetterSender } from "@quorvex/contracts/api/documents";
import { idText } from "@quorvex/rules/rti/fieldText";
import { containsText } from "@quorvex/rules/text/search";
import { isOwnVariable, type VariableSource } from "./page/variables.ts";
import { type T, texts } from "./texts.ts";

/** `logo` has no source: no company has one. Letters from earlier releases can hold it. */
const FIELDS = [
  "companyName",
  "companyNo",
  "directorName",
  "taxNo",
  "utr",
  "address",
  "city",
  "postcode",
  "phone",
  "email",
  "logo",
] as const;

/**
 * All values are optional, so this type fits a full company row, the few fields of a sender and an
 * empty object alike. `vat` and `vrn` aren't in FIELDS, so they are searched and shown as chips
 * but never become variables.
 */
export type CardCompany = Partial<Record<(typeof FIELDS)[number] | "_id" | "vat" | "vrn", string>>;
type Values = Record<string, string | undefined>;

function toSender(row: LetterSender): CardCompany {
  return {
    companyName: row.companyName,
    address: row.companyFullAddress,
    city: row.companyCity,
    postcode: row.companyPostcode,
    phone: row.companyTelephone,
    email: row.companyEmail,
  };
}

/**
 * Takes the shared fields from `toSender` and adds those that only a full row has. Only the first
 * director counts; with an empty list, `directorName` is undefined.
 */
export function toCardCompany(row: CompanyRow): CardCompany {
  return {
    ...toSender(row),
    _id: idText(row._id),
    companyNo: row.companyNo,
    directorName: row.directorNames[0],
    taxNo: row.taxNumber,
    utr: row.utrNumber,
  };
}

/**
 * "utr" becomes "ownUtr" and "companyName" becomes "ownCompanyName".
 */
const ownName = (field: string) => `own${field.charAt(0).toUpperCase()}${field.slice(1)}`;

/** What a variable without a value holds, in the language of whoever wrote the letter. */
export const MISSING_VALUES: ReadonlySet<string> = new Set([
  "",
  ...Object.values(texts).flatMap((t) => [
    t("documentEditor.variables.noInfo"),
    t("documentEditor.variables.noCompany"),
  ]),
]);

/** The values of the "Your company" variables. */
export function ownValuesOf(company: CardCompany): Values {
  // Each field gets a key even if the company lacks it. Its value is then undefined, which
  // `filled` drops and `lookUp` turns into "".
  return Object.fromEntries(FIELDS.map((field) => [ownName(field), company[field]]));
}

function filled(values: Values): Values {
  // The default turns undefined into "", which is in the set, so absent, blank and placeholder
  // values in any of the languages go the same way.
  const isFilled = (value = "") => !MISSING_VALUES.has(value.trim());
  return Object.fromEntries(Object.entries(values).filter(([, value]) => isFilled(value)));
}

/** A team member may not see the firm's record. What letters don't name of it stays as this one already holds it. */
export function memberOwnValues(sender: LetterSender, held: Values): Values {
  // Later spreads win, so city and postcode are split off to rank below what the letter holds, and
  // the other fields above it. A held "York" beats the sender's "Leeds", but a held "Old name"
  // gives way to "Harbour". Each part is filtered first, so that a blank never replaces a value.
  const { city, postcode, ...firm } = toSender(sender);
  return {
    ...filled(ownValuesOf({ city, postcode })),
    ...filled(held),
    ...filled(ownValuesOf(firm)),
  };
}

export function variableDescriptionsOf(t: T): Record<string, string> {
  const fields = FIELDS.map(
    (name) => [name, t(`documentEditor.variables.fields.${name}`)] as const,
  );
  const own = fields.map(
    ([name, field]) => [ownName(name), t("documentEditor.variables.ownField", { field })] as const,
  );
  return Object.fromEntries([...fields, ...own]);
}

export function isOffered(variable: string): boolean {
  return variable !== "logo" && variable !== "ownLogo";
}

/** A typed name can be anything, such as "toString". */
function lookUp(values: Values, name: string): string {
  // Without the own-property check, "toString" would find the inherited function, which has no
  // `trim`, and the call would throw.
  return Object.hasOwn(values, name) ? (values[name]?.trim() ?? "") : "";
}

export function variableSource(
  company: CardCompany | undefined,
  own: Values,
  t: T,
): VariableSource {
  const descriptions = variableDescriptionsOf(t);
  return {
    descriptionOf: (name) => lookUp(descriptions, name) || name,
    valueOf(name) {
      // `own` is always given, so the "no company" text appears only for a variable of the chosen
      // company while none is chosen.
      const values = isOwnVariable(name) ? own : company;
      if (!values) return t("documentEditor.variables.noCompany");
      return lookUp(values, name) || t("documentEditor.variables.noInfo");
    },
  };
}

const SEARCHED = [
  "companyName",
  "directorName",
  "taxNo",
  "utr",
  "vat",
  "vrn",
  "companyNo",
  "city",
  "email",
] as const;

export function searchCompanies(companies: CardCompany[], typed: string): CardCompany[] {
  return companies.filter((company) =>
    containsText(
      SEARCHED.map((field) => company[field]),
      typed,
    ),
  );
}

export interface Chip {
  kind: "number" | "tax" | "place";
  text: string;
}

export function chipsOf({ companyNo, taxNo, vat, vrn, utr, city, postcode }: CardCompany): Chip[] {
  // The first id that is set wins, in the order written: `vat` "2" with `utr` "3" gives "VAT 2".
  // Without any id, the empty array leaves both names undefined and the tax text "".
  const [prefix, taxId] =
    Object.entries({ TAX: taxNo, VAT: vat, VRN: vrn, UTR: utr }).find(([, id]) => id) ?? [];
  const chips: Chip[] = [
    { kind: "number", text: companyNo?.trim() ?? "" },
    { kind: "tax", text: taxId?.trim() ? `${prefix} ${taxId}` : "" },
    { kind: "place", text: [city, postcode].filter((part) => part?.trim()).join(", ") },
  ];
  // A blank part has the text "" by now, so it leaves no chip, and an empty company has none.
  return chips.filter(({ text }) => text);
}
