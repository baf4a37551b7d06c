import type { ColumnMapping, MappedPayCode, PayCodeFound } from "@quorvex/contracts/hoursImport";
import { kindOfAbsence, saysAbsence } from "../rows/absenceColumn.ts";
import { saysSalary } from "../words/harmlessColumns.ts";
import { normHeader } from "../cells/headers.ts";
import {
  isKindUnclear,
  isSurelyExtraPay,
  namedKind,
  namedMultiplier,
  ONLY_EXPENSES,
} from "../words/namedKind.ts";
import { isNamedHours, isPlainHours } from "../words/plainHours.ts";
import { payCodeKey } from "../cells/vocabulary.ts";
import { MAX_PAY_CODES } from "./checkMapping.ts";

/** As a pay code, "Back pay" and "Night allowance" can have hours. Only the clerk knows how these are paid. */
const MAY_HAVE_HOURS = /\bback ?pay\b|\b(?:first aid|night|shift) allowances?\b/iu;

function namedCode(source: string): MappedPayCode[] {
  // "Bonus - passed exams" says what for, too.
  const [name = ""] = source.split(/ [-–] |: /u);
  if (isSurelyExtraPay(name) && !MAY_HAVE_HOURS.test(source))
    return [{ source, kind: namedKind(source) === "commission" ? "commission" : "bonus" }];
  // `rowEntries` says where they are entered.
  const isUnpaid = kindOfAbsence(source) === "ignore";
  if (isUnpaid || ONLY_EXPENSES.test(source)) return [{ source, kind: "ignore" }];
  const named = isNamedHours(`${source} hours`) ? namedKind(source) : undefined;
  const isNormal =
    (isPlainHours(source) && !isKindUnclear(source)) || saysSalary(normHeader(source));
  const kind = named ?? (isNormal ? "normal" : undefined);
  if (!kind) return [];
  const multiplier = kind === "overtime" ? namedMultiplier(source) : undefined;
  return [{ source, kind, ...(multiplier !== undefined && { multiplier }) }];
}

/** Below "Absence", "H" and "Bank holiday" leave no doubt. "Dentist" is a remark: `rowEntries` names it beside the hours. */
function namedAbsence(source: string): MappedPayCode[] {
  const kind = kindOfAbsence(source);
  const named = kind ? [] : namedCode(source);
  return named.length > 0 ? named : [{ source, kind: kind ?? "normal" }];
}

/** Adds the pay codes that say themselves how they are paid, such as "Basic", "Bonus" and "Overtime x1.5", as far as there is room. */
export function withNamedCodes(
  mapping: ColumnMapping,
  codes: readonly PayCodeFound[],
): ColumnMapping {
  const known = new Set(mapping.payCodes.map(({ source }) => payCodeKey(source)));
  const open = codes.filter(({ source }) => !known.has(payCodeKey(source)));
  const { source: column = "" } = mapping.columns.find(({ target }) => target === "payCode") ?? {};
  const nameCode = saysAbsence(column) ? namedAbsence : namedCode;
  const named = open.flatMap(({ source }) => nameCode(source));
  return { ...mapping, payCodes: [...mapping.payCodes, ...named].slice(0, MAX_PAY_CODES) };
}
