/** What an EPS reports: the employer's choices with the scheme's figures. No figure is taken from a client. */
import type { RtiSettings } from "@quorvex/contracts/company";
import type { EpsCheck, EpsContent, EpsFigures, EpsInput } from "@quorvex/contracts/eps";
import { toPenny } from "@quorvex/rules/money/pounds";
import { cisEntered } from "@quorvex/rules/rti/cisSuffered";
import { LAST_STATE_AID_YEAR, STATE_AID_SECTORS } from "@quorvex/rules/rti/stateAid";

const PLAIN_NUMBER = /^\d+(?:\.\d+)?$/u;
/** Floating-point tolerance, in pence. */
const BINARY_ERROR = 0.000_001;

/**
 * An entry that isn't an exact amount in pence is returned unchanged, never rounded, so validation refuses
 * it.
 */
function amountTyped(typed: number | string): number | string {
  const isNumber = typeof typed === "number" || PLAIN_NUMBER.test(typed.trim());
  const pence = isNumber ? Number(typed) * 100 : Number.NaN;
  return Math.abs(pence - Math.round(pence)) < BINARY_ERROR ? toPenny(Number(typed)) : typed;
}

/** An amount that was reported once goes on being reported. */
function cisOf(
  typed: EpsInput["cisSuffered"],
  { cisLast }: EpsFigures["history"],
): EpsContent["cisSuffered"] {
  if (typed !== undefined && cisEntered(typed)) return amountTyped(typed);
  return cisLast ?? undefined;
}

function accountOf(settings: RtiSettings | undefined): EpsContent["account"] {
  const {
    holder = "",
    accountNo = "",
    sortCode = "",
    buildingSocRef,
  } = settings?.bankAccount ?? {};
  return { holder, accountNo, sortCode, ...(buildingSocRef && { buildingSocRef }) };
}

function finalOf({ final }: EpsInput): EpsContent["final"] {
  if (!final?.forYear && !final?.schemeCeased) return undefined;
  const { forYear, schemeCeased, dateCeased } = final;
  return { forYear, schemeCeased, ...(schemeCeased && { dateCeased: dateCeased.slice(0, 10) }) };
}

function sectorsOf({ taxYearStart, deMinimis }: EpsInput): EpsContent["deMinimis"] {
  if (taxYearStart > LAST_STATE_AID_YEAR || !deMinimis) return undefined;
  return Object.fromEntries(
    STATE_AID_SECTORS.flatMap((key) => (deMinimis[key] ? [[key, true]] : [])),
  );
}

export function contentFrom(
  input: EpsInput,
  figures: Pick<EpsFigures, "recoverable" | "levy" | "history">,
  company: { rtiSettings?: RtiSettings },
): EpsContent {
  const { taxMonth, noPayment, inactivity, empAllce, includeAccount } = input;
  const { recoverable, levy, history } = figures;
  const cisSuffered = cisOf(input.cisSuffered, history);
  const deMinimis = sectorsOf(input);
  const final = finalOf(input);
  return {
    taxMonth,
    ...(noPayment && { noPayment }),
    ...(inactivity && { inactivity }),
    ...(empAllce && { empAllce }),
    ...(deMinimis && { deMinimis }),
    ...(recoverable.included.length > 0 && { recoverable }),
    ...(cisSuffered !== undefined && { cisSuffered }),
    ...(levy && { levy }),
    ...(includeAccount && { account: accountOf(company.rtiSettings) }),
    ...(final && { final }),
  };
}

/** Canonical form: sorted keys, amounts rounded to the penny, and empty treated as absent. */
function normalised(value: unknown): unknown {
  if (typeof value === "number") return toPenny(value);
  if (typeof value !== "object" || value === null) return value ?? null;
  if (Array.isArray(value)) return value.map(normalised);
  const entries = Object.entries(value)
    .map(([key, item]) => [key, normalised(item)] as const)
    .filter(([, item]) => item !== null)
    .toSorted(([a], [b]) => (a < b ? -1 : 1));
  return entries.length > 0 ? Object.fromEntries(entries) : null;
}

/**
 * A fingerprint of what an EPS reports, so that HMRC only gets the figures the employer reviewed. It includes
 * the dates, because the period of inactivity depends on the day of calculation.
 */
export function contentKey(content: EpsContent, resolved: EpsCheck["resolved"] = {}): string {
  const { recoverable, cisSuffered } = content;
  const { noPayment, inactivity } = resolved;
  const parts = {
    tm: content.taxMonth,
    np: content.noPayment,
    in: content.inactivity,
    ea: content.empAllce,
    dm: content.deMinimis,
    npd: noPayment && [noPayment.from, noPayment.to],
    ind: inactivity && [inactivity.from, inactivity.to],
    rec: recoverable && { r: recoverable.recovered, k: recoverable.compensation },
    cis: cisEntered(cisSuffered) ? Number(cisSuffered) : null,
    levy: content.levy,
    acc: content.account,
    fin: content.final,
  };
  return JSON.stringify(
    Object.fromEntries(Object.entries(parts).map(([key, part]) => [key, normalised(part)])),
  );
}
