/** The `{{variables}}` that users can put in the subject and body of a mail. */

const CATEGORY_ICONS = {
  date: "calendar",
  company: "building",
  employee: "user",
  sender: "paper-plane",
  document: "file",
} as const;
/**
 * Derived from the icon table, so a new category can't be added without an icon.
 */
export type VariableCategory = keyof typeof CATEGORY_ICONS;

/**
 * Each row is key, category and example. `as const` keeps the keys as literal types, from which
 * `VariableKey` is made. The order matters: a test compares it with the key order of
 * `buildValueMap`.
 */
const VARIABLES = [
  ["currentDate", "date", "24 May 2026"],
  ["currentTime", "date", "14:30"],
  ["currentMonth", "date", "Mayıs"],
  ["currentYear", "date", "2026"],
  ["companyName", "company", "Harbour Joinery Ltd"],
  ["companyEmail", "company", "accounts@harbour.example"],
  ["companyPhone", "company", "020 7946 0123"],
  ["companyAddress", "company", "12 Mill Lane"],
  ["companyCity", "company", "London"],
  ["companyPostcode", "company", "34100"],
  ["companyTaxNo", "company", "1234567890"],
  ["companyNo", "company", "12345678"],
  ["companyDirectorName", "company", "Helen Carter"],
  ["companyWebsite", "company", "www.harbour.example"],
  ["employeeName", "employee", "Tom Walker"],
  ["employeeFirstName", "employee", "Tom"],
  ["employeeLastName", "employee", "Walker"],
  ["employeeEmail", "employee", "tom.walker@example.com"],
  ["employeePhone", "employee", "07700 900123"],
  ["employeeRole", "employee", "Site manager"],
  ["employeeNiNumber", "employee", "AB123456C"],
  ["senderName", "sender", "Priya Shah"],
  ["senderEmail", "sender", "priya@bureau.example"],
  ["documentTitle", "document", "Employment contract"],
  ["documentType", "document", "Contract"],
  ["documentLink", "document", "https://documents.example/..."],
] as const satisfies readonly (readonly [string, VariableCategory, string])[];
/**
 * `buildValueMap` returns a record over this union, so a row added above doesn't compile until a
 * value is supplied there.
 */
export type VariableKey = (typeof VARIABLES)[number][0];

export interface MailVariable {
  key: VariableKey;
  category: VariableCategory;
  /** The clients' translation key. */
  labelKey: `emailVariables.${VariableKey}`;
  /**
   * A sample only; resolving a mail never reads it.
   */
  example: string;
}

/**
 * The first row becomes key "currentDate" with labelKey "emailVariables.currentDate".
 */
export const AVAILABLE_VARIABLES: readonly MailVariable[] = VARIABLES.map(
  ([key, category, example]) => ({ key, category, labelKey: `emailVariables.${key}`, example }),
);

/**
 * `Object.keys` is typed as plain strings, hence the cast. The categories come out in the order of
 * the icon table, starting with "date", "emailVariables.categories.date" and "calendar".
 */
export const VARIABLE_CATEGORIES = (Object.keys(CATEGORY_ICONS) as VariableCategory[]).map(
  (id) => ({ id, labelKey: `emailVariables.categories.${id}` as const, icon: CATEGORY_ICONS[id] }),
);
