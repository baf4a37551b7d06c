/**
 * Automatic payroll IDs. Each number series of a company has a counter, which only goes up: a number that was given
 * out once is never given again, even if nobody has it any more.
 */
import type { SeriesText, PayrollIdPattern } from "@quorvex/contracts/payrollIds";
import { derivePrefix } from "@quorvex/rules/employment/payrollIdPrefix";
import {
  type CompanySeries,
  formatInPattern,
  nextInPattern,
  patternKey,
  seriesFor,
} from "@quorvex/rules/employment/payrollIdSeries";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Companies, type Company } from "../../../records/workforce/companies.ts";
import { type ClaimRequest, claimId, type GivenId, undoClaim } from "./claims.ts";
import type { PayrollIdRefusal } from "./payrollIdError.ts";
import { allCompanyIds } from "./usedIds.ts";

/** What a company's numbering is made from. */
export type NumberedCompany = Pick<
  Company,
  "_id" | "agentId" | "companyName" | "payrollIdSettings" | "payrollIdCounters" | "payrollSeq"
>;

const MOST_ATTEMPTS = 50;

/** Hex-encoded, because a field name can't contain every character of a series. */
function counterName(pattern: SeriesText): string {
  return Buffer.from(patternKey(pattern), "utf8").toString("hex");
}

/** The counter of a series within the company's record. */
function counterPath(pattern: SeriesText): string {
  return `payrollIdCounters.${counterName(pattern)}`;
}

/** The highest number ever reserved in a series. The company-name series also has the legacy `payrollSeq`. */
export function counterFloor(
  company: Pick<Company, "companyName" | "payrollIdCounters" | "payrollSeq">,
  pattern: SeriesText,
): number {
  const { prefix, sep, suffix } = pattern;
  const counter = company.payrollIdCounters?.[counterName(pattern)];
  const floor = Number.isFinite(counter) ? Number(counter) : 0;
  const isOfName =
    !sep && !suffix && prefix.toUpperCase() === derivePrefix(company.companyName ?? "");
  return isOfName ? Math.max(floor, company.payrollSeq ?? 0) : floor;
}

export interface Suggestion extends CompanySeries {
  payrollId: string;
  prefix: string;
  nextNumber: number;
}

/** The next free ID. Doesn't reserve it. */
export async function suggestNext(
  company: NumberedCompany,
  { pattern }: { pattern?: PayrollIdPattern } = {},
): Promise<Suggestion> {
  const ids = await allCompanyIds(company._id);
  const series: CompanySeries = pattern
    ? { pattern, ambiguous: false, candidates: [] }
    : seriesFor(company.companyName ?? "", ids);
  const next = nextInPattern(series.pattern, ids, counterFloor(company, series.pattern));
  return {
    ...series,
    payrollId: next.id,
    prefix: series.pattern.prefix,
    nextNumber: next.number,
  };
}

/** Raises the counter of a series to a number, where it is lower. */
export async function raiseCounter(
  companyId: AnyId,
  pattern: SeriesText,
  floor: number,
): Promise<void> {
  await Companies.updateOne({ _id: companyId }, { $max: { [counterPath(pattern)]: floor } });
}

async function takeNumber(companyId: AnyId, pattern: SeriesText): Promise<number> {
  const company = await Companies.findByIdAndUpdate(
    companyId,
    { $inc: { [counterPath(pattern)]: 1 } },
    { returnDocument: "after", projection: { payrollIdCounters: 1 } },
  )
    .orFail()
    .lean();
  return company.payrollIdCounters?.[counterName(pattern)] ?? Number.NaN;
}

/** Gives a number back, unless a later one has been given out: then it stays unused. */
async function returnNumber(companyId: AnyId, pattern: SeriesText, number: number): Promise<void> {
  const counter = counterPath(pattern);
  await Companies.updateOne({ _id: companyId, [counter]: number }, { $inc: { [counter]: -1 } });
}

export interface ReserveRequest extends Omit<ClaimRequest, "id"> {
  pattern: Omit<PayrollIdPattern, "key">;
}

/** One attempt. Refused with PAYROLL_ID_TAKEN if another request got the ID first. */
async function reserve(
  request: ReserveRequest,
  ids: readonly string[],
): Promise<GivenId | PayrollIdRefusal> {
  const { companyId, employeeId, pattern, source = "auto" } = request;
  const company = await Companies.findById(companyId)
    .select("companyName payrollSeq payrollIdCounters")
    .lean();
  if (!company) return { ok: false, code: "COMPANY_NOT_FOUND" };
  const next = nextInPattern(pattern, ids, counterFloor(company, pattern));
  await raiseCounter(companyId, pattern, next.number - 1);
  const number = await takeNumber(companyId, pattern);
  const valid = validatePayrollId(formatInPattern(pattern, number));
  if (!valid.ok) return { ...valid, code: "PAYROLL_ID_INVALID" };
  const claim = await claimId({ ...request, id: valid.id, source });
  if (!claim.ok) return claim;
  const release = async (): Promise<void> => {
    await undoClaim(claim, employeeId);
    await returnNumber(companyId, pattern, number);
  };
  return { ok: true, id: valid.id, release };
}

/** Takes the next free number of a series for an employee. */
export async function reserveNext(request: ReserveRequest): Promise<GivenId | PayrollIdRefusal> {
  let ids = request.used?.ids;
  for (let attempt = 1; attempt <= MOST_ATTEMPTS; attempt += 1) {
    // Sequential: each retry reloads the used IDs.
    const given = await reserve(request, ids ?? (await allCompanyIds(request.companyId)));
    if (given.ok || given.code !== "PAYROLL_ID_TAKEN") return given;
    ids = undefined;
  }
  return { ok: false, code: "PAYROLL_ID_NO_FREE_NUMBER" };
}
