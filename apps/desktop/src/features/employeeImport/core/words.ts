/**
 * The words that files use for each kind of field, and what they mean. Written as `_norm` leaves them: "Opt-Out" and
 * "opt out" are both "optout".
 */
import { TITLE_WORDS } from "@quorvex/rules/rti/identity";
import type { FieldType } from "./fields.ts";
import { _norm } from "./headers.ts";

type Meaning = string | boolean;

const YES = "yes y true 1 x ✓ ✔ ☑ √ evet e var dogru";
const NO = "no n false 0 none nil na notapplicable hayir h yok";

const TABLES: Partial<Record<FieldType, readonly (readonly [Meaning, string])[]>> = {
  boolean: [[true, YES]],
  flag: [
    [true, `${YES} pg pgl postgrad postgraduate postgraduateloan`],
    [false, NO],
  ],
  yesNo: [
    ["yes", YES],
    ["no", NO],
  ],
  taxBasis: [
    [
      true,
      `${YES} w1m1 m1w1 wk1mth1 week1month1 w1 m1 wk1 mth1 week1 month1 noncumulative noncum nc`,
    ],
    [false, `${NO} cumulative cumul cum c normal`],
  ],
  pension: [
    ["opt-in", `${YES} optin optedin enrolled autoenrolled active activemember member joined`],
    // The name of a scheme. Those that count the whole pay, such as the LGPS, aren't here: the user decides.
    [
      "opt-in",
      "nest nestpension peoplespension people'spension thepeoplespension thepeople'spension nowpensions now:pensions smartpension aviva royallondon scottishwidows legal&general standardlife aegon",
    ],
    [
      "opt-out",
      `${NO} optout optedout notenrolled nonmember notmember notamember notinscheme noteligible ineligible noneligible`,
    ],
  ],
  gender: [
    ["female", "f female woman k kadin"],
    ["male", "m male man e erkek"],
  ],
  title: TITLE_WORDS,
  payFrequency: [
    ["W1", "w1 w wk wkly week weekly 1weekly everyweek haftalik"],
    [
      "W2",
      "w2 2w f fn fortnight fortnightly 2weekly 2wkly 2weeks twoweekly biweekly every2weeks everytwoweeks 2haftalik ikihaftalik",
    ],
    [
      "W4",
      "w4 4w 4weekly 4wkly 4weeks fourweekly lunar lunarmonth lunarmonthly every4weeks everyfourweeks 4haftalik dorthaftalik",
    ],
    [
      "M1",
      "m1 m mth mthly mnthly month monthly 1monthly calendarmonth calendarmonthly calmonthly everymonth pcm aylik",
    ],
    ["M3", "m3 q quarter quarterly 3monthly threemonthly every3months 3aylik ucaylik"],
    ["M6", "m6 halfyearly sixmonthly 6monthly every6months 6aylik altiaylik"],
    ["MA", "ma annual annually annum pa year yearly yillik"],
    ["IR", "ir irregular duzensiz"],
    ["IO", "io oneoff single tekseferlik"],
  ],
  salaryType: [
    [
      "fixed",
      "fixed s salary salaried annual annualsalary annum perannum year peryear sabit maasli",
    ],
    ["hourly", "hourly h hour hours hr hrly hourlypaid hourlyrate perhour saatlik"],
  ],
  reliefMethod: [
    ["net_pay", "net netpay netpayarrangement npa"],
    ["relief_at_source", "ras reliefatsource reliefatsourceras"],
    // A sacrifice has no relief: what the file says of it stands beside the person.
    [
      "",
      "company companysetting sirket sirketayari salarysacrifice salsacrifice salsac salaryexchange sacrifice",
    ],
  ],
  hoursBand: [
    ["E", "zerohours zerohour 0hours casual var variable varies irregular asrequired adhoc"],
    // What payroll programs write for whoever has no hours there.
    ["", "0 00 000"],
  ],
  // Somebody without a number yet.
  nino: [["", "tbc tba pending awaiting awaited appliedfor"]],
};

/** What old software writes for an empty date, and people for something that doesn't exist: "Left: No", "Status: Active". */
const EMPTY_DATE = /^(?:[0\W_]+|00\/01\/1900|no?|active|current|employed)$/iu;
const NOTHING = new Set(["na", "none", "nil", "notapplicable", "notknown", "unknown"]);

const MEANINGS = new Map(
  Object.entries(TABLES).map(([type, table]) => [
    type,
    new Map(table.flatMap(([meaning, words]) => words.split(" ").map((word) => [word, meaning]))),
  ]),
);

/** The words of a kind of field, longest first, with what they mean. */
export function wordsOf(type: FieldType): [word: string, meaning: Meaning][] {
  return [...(MEANINGS.get(type) ?? [])].toSorted(([a], [b]) => b.length - a.length);
}

/** Undefined if the text isn't one of the field's words. */
export function meaningOf(type: FieldType, text: string): Meaning | undefined {
  return MEANINGS.get(type)?.get(_norm(text));
}

/** "N/A" in a field that has a type. A name or a town may really be "Na". */
export function saysNothing(type: FieldType, text: string): boolean {
  return NOTHING.has(_norm(text)) || (type === "date" && EMPTY_DATE.test(text));
}
