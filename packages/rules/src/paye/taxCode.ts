/** Parses HMRC tax codes and normalises them for storage. */

export type TaxRegion = "england" | "scotland" | "wales";

/** The letter before a code that names its regime; the rest of the UK has none. */
export type TaxRegime = "S" | "C";

export interface ParsedTaxCode {
  region: TaxRegion;
  kind: "NT" | "BR" | "D" | "K" | "suffix";
  /** The code number: 1257 of 1257L; 0 where the code has none. */
  number: number;
  /** D codes only: the digit. */
  dIndex?: number;
}

export type TaxCode =
  | {
      ok: true;
      /** Upper case, no blanks, with its regime letter and without a Week1/Month1 marker: "S1257L". */
      code: string;
      /** As the FPS carries it: without the regime letter. */
      fpsCode: string;
      regime: TaxRegime | null;
      /** The input carried a Week1/Month1 marker. */
      basisNonCumulative: boolean;
    }
  | { ok: false; reason: "EMPTY" | "FORMAT" | "D_RATE" };

/** The tax-code item of the FPS schema. */
export const FPS_TAX_CODE = /^(?:[1-9]\d{0,5}[LMNT]|K[1-9]\d{0,5}|0T|BR|NT|D\d)$/;

/** The highest D code of each region. */
export const MAX_D: Readonly<Record<TaxRegion, number>> = { england: 1, wales: 1, scotland: 3 };

/** Unusual codes that should be double-checked on an employee's record. */
export const NON_STANDARD_CODES: ReadonlySet<string> = new Set(
  "BR D0 D1 NT 0T S0T C0T SBR SD0 SD1 SD2 SD3 CBR CD0 CD1".split(" "),
);

const REGIMES: Readonly<Record<TaxRegion, TaxRegime | null>> = {
  england: null,
  scotland: "S",
  wales: "C",
};

const WEEK1_MONTH1_MARKER = /(?:W1\/M1|W1|M1|X)$/;
const CODE_BODY = /^(?:(BR)|D(\d)|K(\d+)|(\d+)[LMNT])$/;

function compact(raw: unknown): string {
  return typeof raw === "string" ? raw.toUpperCase().replaceAll(/\s+/g, "") : "";
}

function regionOf(code: string): TaxRegion {
  if (code.length > 1 && code.startsWith("S")) return "scotland";
  if (code.length > 1 && code.startsWith("C")) return "wales";
  return "england";
}

/** Null if the input isn't a valid tax code. */
export function parseTaxCode(raw: unknown): ParsedTaxCode | null {
  const code = compact(raw).replace(WEEK1_MONTH1_MARKER, "");
  if (code === "NT") return { region: "england", kind: "NT", number: 0 };
  const region = regionOf(code);
  const match = CODE_BODY.exec(region === "england" ? code : code.slice(1));
  if (!match) return null;
  const [, basicRate, dIndex, additionalPay, freePay] = match;
  if (basicRate) return { region, kind: "BR", number: 0 };
  if (dIndex) return { region, kind: "D", number: 0, dIndex: Number(dIndex) };
  if (freePay) return { region, kind: "suffix", number: Number(freePay) };
  const number = Number(additionalPay);
  return number > 0 ? { region, kind: "K", number } : null;
}

/** The region whose rates a code uses; null when the text is no code. */
export function regionOfCode(raw: unknown): TaxRegion | null {
  return parseTaxCode(withStandardCode(compact(raw)))?.region ?? null;
}

/** The regime letter that a record's `taxRegime` names; null for the rest of the UK or no choice. */
export function regimeLetter(taxRegime: { regime?: unknown } | null | undefined): TaxRegime | null {
  const letter = taxRegime?.regime;
  return letter === "S" || letter === "C" ? letter : null;
}

/** Older employee records keep a bare "S" or "C" for the standard code of Scotland or Wales. */
export function withStandardCode(code: string): string {
  return code === "S" || code === "C" ? `${code}1257L` : code;
}

function withoutMarker(text: string): string {
  const code = text.replace(WEEK1_MONTH1_MARKER, "");
  return parseTaxCode(code) ? code : text;
}

/** Turns a typed tax code into the form that records keep, or says what is wrong with it. */
export function normaliseTaxCode(raw: unknown): TaxCode {
  const text = compact(raw);
  if (text === "") return { ok: false, reason: "EMPTY" };
  const unmarked = withoutMarker(text);
  const code = withStandardCode(unmarked);
  const parsed = parseTaxCode(code);
  if (!parsed) return { ok: false, reason: "FORMAT" };
  const regime = REGIMES[parsed.region];
  const fpsCode = regime ? code.slice(1) : code;
  if (!FPS_TAX_CODE.test(fpsCode)) return { ok: false, reason: "FORMAT" };
  if ((parsed.dIndex ?? 0) > MAX_D[parsed.region]) return { ok: false, reason: "D_RATE" };
  return { ok: true, code, fpsCode, regime, basisNonCumulative: unmarked !== text };
}
