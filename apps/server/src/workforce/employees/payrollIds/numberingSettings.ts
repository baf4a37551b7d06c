/**
 * How a company numbers new employees: by its own settings, by its account's defaults while it has no IDs, or
 * else by continuing its existing IDs. Settings never change an existing ID.
 */
import type {
  NumberingPreview,
  NumberingSettings,
  PayrollIdPattern,
  StoredNumbering,
} from "@quorvex/contracts/payrollIds";
import {
  BUILTIN,
  DIGIT_COUNTS,
  FORMATS,
  SEPARATORS,
} from "@quorvex/rules/employment/numberingChoices";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { derivePrefix, toBaseLetters } from "@quorvex/rules/employment/payrollIdPrefix";
import {
  type CompanySeries,
  dominantPattern,
  formatInPattern,
  maxInPattern,
  patternKey,
  seriesFor,
} from "@quorvex/rules/employment/payrollIdSeries";
import { textOf, withoutSpaces } from "@quorvex/rules/rti/fieldText";
import { PAY_ID_MAX, validatePayrollId } from "@quorvex/rules/rti/payId";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Companies, type Company } from "../../../records/workforce/companies.ts";
import { Users } from "../../../records/accounts/users.ts";
import { counterFloor, type NumberedCompany } from "./numbering.ts";
import { allCompanyIds } from "./usedIds.ts";

/**
 * Ceiling for the count a caller may ask for; previewedCount cuts larger requests down to it.
 */
const MOST_PREVIEWED = 2_000;
/** How many numbers of a series may be in use, above its highest one, before a preview gives up. */
const MOST_SKIPPED = 1_000;

export type SettingsCode =
  | "SETTINGS_DIGITS"
  | "SETTINGS_SEPARATOR"
  | "SETTINGS_PREFIX"
  | "SETTINGS_PREFIX_LETTERS"
  | "SETTINGS_PREFIX_NEEDS_SEPARATOR";

/**
 * The field names the input that the error belongs to. It can differ from the input that was
 * checked: a prefix ending in a digit is reported against the separator.
 */
export type NormalisedSettings =
  | { ok: true; value: NumberingSettings }
  | { ok: false; code: SettingsCode; field: "digits" | "separator" | "prefix" };

/**
 * The values are unknown because the settings arrive unchecked; normaliseSettings narrows each one
 * before use.
 */
type Raw = Readonly<Partial<Record<keyof NumberingSettings, unknown>>>;

/**
 * Expects a prefix that is already in capitals and without spaces. The checks run from general to
 * specific, and the first failure is returned; null means that the prefix can be stored.
 */
function prefixProblem(
  prefix: string,
  { format, separator }: Pick<NumberingSettings, "format" | "separator">,
): Extract<NormalisedSettings, { ok: false }> | null {
  // An empty prefix fails here too, so a format that needs a typed prefix can't be stored without
  // one.
  if (!/^[A-Z0-9]{1,10}$/u.test(prefix)) {
    return { ok: false, code: "SETTINGS_PREFIX", field: "prefix" };
  }
  // AB2 passes the check above but is refused for initials, which may hold letters only.
  if (format === "initials" && /\d/u.test(prefix)) {
    return { ok: false, code: "SETTINGS_PREFIX_LETTERS", field: "prefix" };
  }
  // AB2 and 15 would read AB215.
  return /\d$/u.test(prefix) && separator === ""
    ? { ok: false, code: "SETTINGS_PREFIX_NEEDS_SEPARATOR", field: "separator" }
    : null;
}

/** Returns the settings in stored form, or the first error. */
export function normaliseSettings(sent: unknown, companyName: string): NormalisedSettings {
  // Anything that isn't an object counts as settings without fields, so the lookups below can't
  // throw on null.
  const raw: Raw = typeof sent === "object" && sent !== null ? sent : {};
  // An unknown format falls back to detection, whereas an unknown separator or digit count is
  // refused below.
  const format = FORMATS.find((one) => one === raw.format) ?? "detected";
  const letters = textOf(raw.letters).trim() === "2" ? 2 : 3;
  // Number("") is 0, so blank text is turned into NaN and reads as missing, not as a count of
  // zero.
  const digits = Number(textOf(raw.digits).trim() || Number.NaN);
  const separator = SEPARATORS.find((one) => one === raw.separator);
  if (!DIGIT_COUNTS.includes(digits))
    return { ok: false, code: "SETTINGS_DIGITS", field: "digits" };
  // Compared with undefined because the empty string is itself a valid separator. The check comes
  // before the format is considered, so it also applies to formats that then drop the separator.
  if (separator === undefined) {
    return { ok: false, code: "SETTINGS_SEPARATOR", field: "separator" };
  }
  const settings = { auto: raw.auto !== false, format, letters, digits } as const;
  // These formats use neither separator nor prefix, so whatever was sent for them is blanked and
  // not stored.
  if (format === "detected" || format === "numbers") {
    return { ok: true, value: { ...settings, separator: "", prefix: "" } };
  }
  const typed = withoutSpaces(toBaseLetters(textOf(raw.prefix))).toUpperCase();
  // Only initials can fall back to the company name. The derived prefix goes through the same
  // check as a typed one.
  const prefix = typed || (format === "initials" ? derivePrefix(companyName, letters) : "");
  const problem = prefixProblem(prefix, { format, separator });
  return problem ?? { ok: true, value: { ...settings, separator, prefix } };
}

export interface EffectiveSettings {
  settings: NumberingSettings;
  from: "company" | "agent" | "builtin";
}

/** An account's defaults apply only to companies without IDs; the others continue their own series. */
export async function effectiveSettings(company: NumberedCompany): Promise<EffectiveSettings> {
  // Stored settings are laid over the built-in ones, so a field absent from the record still has a
  // value.
  const own = company.payrollIdSettings;
  if (own) return { settings: { ...BUILTIN, ...own }, from: "company" };
  const owner = await Users.findById(company.agentId).select("payrollIdDefaults").lean();
  const defaults = owner?.payrollIdDefaults;
  // The IDs are loaded only if there are defaults. A single existing ID is enough to set the
  // defaults aside.
  return defaults && (await allCompanyIds(company._id)).length === 0
    ? { settings: { ...BUILTIN, ...defaults }, from: "agent" }
    : { settings: BUILTIN, from: "builtin" };
}

export interface SettingsSeries extends CompanySeries {
  detected: boolean;
}

/**
 * Works without the database, so that patternFor and previewSettings derive the series by the same
 * rules. Only detection looks at the IDs; any other format gives one fixed series, which is never
 * ambiguous and has no candidates.
 */
function seriesOf(
  companyName: string,
  settings: NumberingSettings,
  ids: readonly string[],
): SettingsSeries {
  const { format, letters, digits: width, separator } = settings;
  if (format === "detected") return { ...seriesFor(companyName, ids), detected: true };
  const isNumber = format === "numbers";
  // Settings may carry an empty prefix, for example account defaults shared by many companies; the
  // company's own name then supplies it.
  const prefix = isNumber ? "" : settings.prefix || derivePrefix(companyName, letters);
  const series = { prefix, sep: isNumber ? "" : separator, suffix: "" };
  const pattern = { ...series, width, key: patternKey(series) };
  return { pattern, ambiguous: false, candidates: [], detected: false };
}

/** The number series that settings mean for a company. */
export async function patternFor(
  company: NumberedCompany,
  settings: NumberingSettings = BUILTIN,
  ids?: readonly string[],
): Promise<SettingsSeries> {
  // Only detection depends on the IDs, so the other formats skip the database read.
  const isNeeded = settings.format === "detected";
  const used = ids ?? (isNeeded ? await allCompanyIds(company._id) : []);
  return seriesOf(company.companyName ?? "", settings, used);
}

/** Replaces or removes a company's settings. Returns the company before the change, or null if it is gone. */
export async function storeSettings(
  companyId: AnyId,
  settings: StoredNumbering | null,
): Promise<Company | null> {
  // Removing the field, not emptying it, makes effectiveSettings look at the account's defaults
  // again.
  const change = settings
    ? { $set: { payrollIdSettings: settings } }
    : { $unset: { payrollIdSettings: 1 as const } };
  return Companies.findByIdAndUpdate(companyId, change, { returnDocument: "before" }).lean();
}

/**
 * Copies the account's defaults into the company's settings before its first employee, so that they keep
 * applying. Returns false if the company has settings or the account has no defaults.
 */
export async function adoptAgentDefaults(company: NumberedCompany): Promise<boolean> {
  // Also ends in false once the company has an ID, since the defaults no longer apply then.
  const { settings, from } = await effectiveSettings(company);
  if (from !== "agent") return false;
  const { format, letters, prefix } = settings;
  // Fixes the prefix derived from the present name. Left empty, it would be derived again at each
  // use, and renaming the company would change its series.
  const isUnnamed = format === "initials" && !prefix;
  const adopted = {
    ...settings,
    prefix: isUnnamed ? derivePrefix(company.companyName ?? "", letters) : prefix,
    adoptedFromAgent: true,
    updatedAt: new Date(),
  } as const;
  // In MongoDB a null condition matches a missing field as well. Settings stored since the read
  // above therefore win: nothing matches, and the result is false.
  const { matchedCount } = await Companies.updateOne(
    { _id: company._id, payrollIdSettings: null },
    { $set: { payrollIdSettings: adopted } },
  );
  return matchedCount === 1;
}

/**
 * Describes the dominant series of the IDs whatever the settings say; the example is its highest
 * ID.
 */
function detectedIn(ids: readonly string[]): NumberingPreview["detected"] {
  const { pattern, count, total, max } = dominantPattern(ids);
  if (!pattern) return null;
  const { prefix, sep, width } = pattern;
  return { prefix, sep, width, count, total, example: formatInPattern(pattern, max) };
}

/**
 * Walks upwards and skips numbers in use. With above 7 and count 3 it tries 8 to 1009 at most; if
 * 9 is in use, it gives 8, 10 and 11. It returns fewer than asked when the range runs out.
 */
function nextFree(
  pattern: PayrollIdPattern,
  ids: readonly string[],
  { above, count }: { above: number; count: number },
): string[] {
  // Compared by key, so an ID that is written differently but has the same key counts as used.
  const used = new Set(ids.map(payrollIdKey));
  const next: string[] = [];
  const end = above + count + MOST_SKIPPED;
  for (let number = above + 1; number < end && next.length < count; number += 1) {
    const id = formatInPattern(pattern, number);
    if (!used.has(payrollIdKey(id))) next.push(id);
  }
  return next;
}

/**
 * Text that isn't a number gives 3; numbers are held between 1 and the ceiling, so 0 gives 1 and
 * 5000 gives 2000.
 */
function previewedCount(count: unknown): number {
  const number = Number.parseInt(textOf(count), 10);
  return Number.isNaN(number) ? 3 : Math.min(Math.max(number, 1), MOST_PREVIEWED);
}

/**
 * Previews the IDs that the settings would give. `extraIds`, from a file about to be imported, count as used.
 */
export async function previewSettings(
  company: NumberedCompany,
  settings: NumberingSettings,
  count?: unknown,
  extraIds: readonly unknown[] = [],
): Promise<NumberingPreview> {
  const companyName = company.companyName ?? "";
  // Invalid IDs from the file are dropped, and valid ones enter in the form that validation
  // returns.
  const extra = extraIds.map(validatePayrollId).flatMap((check) => (check.ok ? check.id : []));
  const ids = [...(await allCompanyIds(company._id)), ...extra];
  const { pattern, ambiguous, candidates } = seriesOf(companyName, settings, ids);
  // The counter may be ahead of the IDs: with 7 the highest in use and a counter of 9, the preview
  // starts at 10. Nothing is reserved.
  const highestNumber = Math.max(maxInPattern(pattern, ids), counterFloor(company, pattern));
  const next = nextFree(pattern, ids, { above: highestNumber, count: previewedCount(count) });
  return {
    pattern,
    ambiguous,
    candidates,
    next,
    highestNumber,
    highestUsed: highestNumber > 0 ? formatInPattern(pattern, highestNumber) : null,
    tooLong: next.some((id) => id.length > PAY_ID_MAX),
    detected: detectedIn(ids),
    totalIds: ids.length,
    prefixFromName: { 2: derivePrefix(companyName, 2), 3: derivePrefix(companyName) },
  };
}
