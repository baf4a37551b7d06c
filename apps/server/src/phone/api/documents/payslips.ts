/** Reads published payslips. A correction is a new version of the same payroll; a withdrawn version never shows. */
import type {
  EarningsLine,
  IssuedLine,
  IssuedPayslip,
  PayslipDetail,
  PayslipPeriod,
  PubSummary,
} from "@quorvex/contracts/api/mobile/payslips";
import { PAYROLL_ADDITIONS } from "@quorvex/contracts/payroll";
import { OPEN_STATUSES } from "@quorvex/contracts/serviceRequest";
import { subtractPounds, sumPounds, toPenny } from "@quorvex/rules/money/pounds";
import { lineName } from "@quorvex/rules/payslip/lineName";
import { paymentLines } from "@quorvex/rules/payslip/paymentLines";
import { payslipFigures } from "@quorvex/rules/payslip/payslipFigures";
import { isAmount } from "@quorvex/rules/payslip/payslipFormats";
import type { PayslipLabel } from "@quorvex/rules/payslip/payslipLabels";
import type { PayslipLine } from "@quorvex/rules/payslip/payslipSource";
import type { Types } from "mongoose";
import type { Serialisable } from "../../../platform/requests/routes.ts";
import { logged } from "../../../platform/log.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import {
  type PayslipPublication,
  PayslipPublications,
} from "../../../records/phone/payslipPublications.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { isSameSummary, summaryFromPayroll } from "../../services/publication/summary.ts";
import { idIn, integerIn } from "../frame/input.ts";
import { found } from "../frame/refusals.ts";

/** One employee at one company. */
export interface Employment {
  companyId: Types.ObjectId;
  employeeId: Types.ObjectId;
}

/** Without its page, which is large. */
export type Publication = Omit<PayslipPublication, "html"> & { publishedAt: Date };

/**
 * A link's employee id may be missing. It goes through `found` here so that the functions below
 * can take an `Employment` with both ids for granted.
 */
export function employmentOf({ companyId, employeeId }: MobileLink): Employment {
  return { companyId, employeeId: found(employeeId) };
}

/** The filter for an employment's P45 and P60 records. */
export function formsOf({ companyId, employeeId }: Employment) {
  // These records call the fields `company` and `employee`, whereas publications use `companyId`
  // and `employeeId`, so this filter and `visibleTo` can't stand in for each other.
  return { company: companyId, employee: employeeId };
}

/**
 * Each read of publications in this module goes through this filter. In MongoDB `withdrawnAt:
 * null` also matches a record without the field, and `$ne: null` leaves out one that was never
 * given a `publishedAt`.
 */
function visibleTo({ companyId, employeeId }: Employment) {
  return { companyId, employeeId, publishedAt: { $ne: null }, withdrawnAt: null };
}

/** Every visible version that matches `only`. */
export function visibleVersions(
  employment: Employment,
  only: { payrollId?: Types.ObjectId; _id?: string } = {},
) {
  // Returns the query, not its result, so that callers can still add a sort. The page is left out
  // because lists would otherwise load it for every version.
  return PayslipPublications.find({ ...visibleTo(employment), ...only })
    .select("-html")
    .lean<Publication[]>();
}

/** The tax years with a payslip, such as "26-27". */
export async function paidYears(employment: Employment): Promise<ReadonlySet<unknown>> {
  return new Set(await PayslipPublications.distinct("period.taxYear", visibleTo(employment)));
}

export async function findPublication(
  employment: Employment,
  pubId: unknown,
): Promise<Publication> {
  // The id is looked up together with the employment, so the id of somebody else's payslip gives
  // the same result as an unknown one.
  const [publication] = await visibleVersions(employment, { _id: idIn(pubId) });
  return found(publication);
}

/**
 * The pay date decides, and the time of publication stands in where the period has no pay date.
 */
const placeOf = ({ period, publishedAt }: Publication): number =>
  (period?.paymentDate ?? publishedAt).getTime();

/** The latest version of each payroll, newest pay date first: a correction keeps the place of its period. */
export async function visiblePublications(employment: Employment): Promise<Publication[]> {
  // Versions must rise: a later entry replaces an earlier one in the map, so of versions 1, 2 and
  // 3 the third remains. Replacing keeps the key's first position and the sort by date is stable,
  // so payrolls with the same date stay in the order of this query.
  const rising = await visibleVersions(employment).sort({ version: 1, _id: -1 });
  // Keyed by text, because a map compares ObjectIds by identity and two equal ones would count as
  // different payrolls.
  const latest = new Map(rising.map((publication) => [String(publication.payrollId), publication]));
  return [...latest.values()].toSorted((a, b) => placeOf(b) - placeOf(a));
}

export function periodOf({ period }: Publication): Serialisable<PayslipPeriod> {
  return {
    label: period?.label ?? "",
    paymentDate: period?.paymentDate ?? null,
    taxYear: period?.taxYear ?? "",
  };
}

function summaryOf(publication: Publication, hasOpenQuery: boolean): Serialisable<PubSummary> {
  const { _id, summary, version } = publication;
  return {
    pubId: _id,
    period: periodOf(publication),
    net: summary?.net ?? null,
    gross: summary?.gross ?? null,
    version,
    corrected: version > 1,
    hasOpenQuery,
  };
}

/** The ids of the account's open questions, by the id of the publication that each is about. */
async function openQueries(accountId: Types.ObjectId): Promise<Map<string, Types.ObjectId>> {
  const queries = await ServiceRequests.find({
    accountId,
    kind: "payslip_query",
    status: { $in: OPEN_STATUSES },
  })
    .select("publicationId")
    .lean();
  // If several open questions are about the same publication, the last one read is kept.
  return new Map(queries.map(({ _id, publicationId }) => [String(publicationId), _id]));
}

/**
 * An empty `taxYear` means all years.
 */
export async function listForLink(link: MobileLink, taxYear = "") {
  const [publications, queries] = await Promise.all([
    visiblePublications(employmentOf(link)),
    openQueries(link.accountId),
  ]);
  // Taken before the filter, so a request for "25-26" still gets the full list of years. `|| []`
  // drops publications whose year is missing or empty, and the set keeps the order of the list,
  // newest pay date first.
  const taxYears = [...new Set(publications.flatMap(({ period }) => period?.taxYear || []))];
  const shown = publications.filter(({ period }) => !taxYear || period?.taxYear === taxYear);
  return {
    taxYears,
    items: shown.map((publication) => summaryOf(publication, queries.has(String(publication._id)))),
  };
}

/** The payslip's lines of an earnings line. */
const PAYSLIP_LINES: Partial<Record<EarningsLine["key"], readonly PayslipLabel[]>> = {
  salary: ["basicPay", "normal"],
  overtimePay: ["overtimePay", "overtime"],
};

/** Left out if the hours don't account for the whole amount: basic pay may include statutory pay here. */
function withHours({ key, amount }: EarningsLine, lines: readonly PayslipLine[]): EarningsLine {
  // A salary of 360 with one "normal" line of 30 hours for 360 gets 30 hours. If the salary is
  // 400, the same line explains only part of it and the hours are left out. Keys without an entry
  // in `PAYSLIP_LINES` match no line, so they get none either.
  const paid = lines.filter(({ label, hours }) => hours && PAYSLIP_LINES[key]?.includes(label));
  const isWhole = paid.length > 0 && sumPounds(paid.map((line) => line.amount)) === amount;
  return isWhole
    ? { key, amount, hours: sumPounds(paid.map(({ hours }) => hours)) }
    : { key, amount };
}

/** The whole payroll: its payslip can't be worked out from some of the fields. */
async function payrollOf(payrollId: Types.ObjectId) {
  // A failed read is logged and gives null, so that the payslip's detail can still be answered
  // from the publication alone.
  return Payrolls.findById(payrollId)
    .select("-undo -payslipHtml")
    .lean()
    .catch(logged("mobile payslips", "payroll not read:", null));
}

type PaidPayroll = NonNullable<Awaited<ReturnType<typeof payrollOf>>>;

function earningsOf(payroll: PaidPayroll): EarningsLine[] {
  // The additions have lines of their own, so they are taken out of the gross: 2,336 with
  // additions of 36 leaves a salary of 2,300.
  const lines: EarningsLine[] = [
    { key: "salary", amount: subtractPounds(payroll.grossSalary, payroll.totalAdditions) },
    ...PAYROLL_ADDITIONS.map((key) => ({ key, amount: toPenny(payroll.additions?.[key]) })),
  ];
  const onPayslip = paymentLines(payroll);
  return lines.filter(({ amount }) => amount > 0).map((line) => withHours(line, onPayslip));
}

function issuedLines(lines: readonly PayslipLine[]): IssuedLine[] {
  // Lines whose amount `isAmount` turns down disappear, and an empty detail leaves no key. The
  // name is worked out from what remains of the line, once in each language.
  return lines.flatMap(({ amount, detail, ...line }) =>
    isAmount(amount)
      ? {
          name: { en: lineName(line), tr: lineName(line, "tr") },
          ...(detail && { detail }),
          amount: toPenny(amount),
        }
      : [],
  );
}

function issuedPayslip(payroll: PaidPayroll): IssuedPayslip {
  const figures = payslipFigures({ payroll });
  // Gives an empty text if the payslip has no such detail.
  const detail = (wanted: PayslipLabel) =>
    figures.details.find(({ label }) => label === wanted)?.text ?? "";
  return {
    taxCode: detail("taxCode"),
    niLetter: detail("niLetter"),
    payments: issuedLines(figures.payments),
    deductions: issuedLines(figures.deductions),
    totalDeductions: toPenny(figures.totalDeductions),
    adjustments: issuedLines(figures.adjustments),
    yearToDate: issuedLines(figures.yearToDate),
  };
}

/** Only the employee passes `askerId`: an employer never learns of an employee's questions. */
export async function payslipDetail(
  employment: Employment,
  pubId: string,
  askerId?: Types.ObjectId,
): Promise<Serialisable<PayslipDetail>> {
  // Has to come first: the payroll id that the other reads need is taken from it.
  const publication = await findPublication(employment, pubId);
  const { _id, payrollId, summary } = publication;
  // Without `askerId` no questions are read, `queries` is undefined and `hasOpenQuery` comes out
  // false.
  const [versions, payroll, queries] = await Promise.all([
    visibleVersions(employment, { payrollId }).sort({ version: -1 }),
    payrollOf(payrollId),
    askerId && openQueries(askerId),
  ]);
  const openQueryId = queries?.get(String(_id));
  // An earlier version shows what it said, not what the payroll says now.
  const isCurrent = payroll && isSameSummary(summary, summaryFromPayroll(payroll).summary);
  // Spreading null or false adds nothing, so `issued` is absent, not empty, if the payroll
  // couldn't be read or no longer agrees with the summary.
  return {
    ...summaryOf(publication, Boolean(openQueryId)),
    summary: summary ?? {},
    ...(isCurrent && { issued: issuedPayslip(payroll) }),
    ...(payroll && { earnings: earningsOf(payroll) }),
    versions: versions.map(({ version, publishedAt }) => ({ version, publishedAt })),
    openQueryId,
  };
}

/** A publication without a page of its own shows the payroll's, as its PDF does. */
export async function payslipHtml(
  employment: Employment,
  pubId: string,
  askedVersion: unknown,
): Promise<string> {
  // `pubId` leads to the payroll and `askedVersion` picks among its versions. With the id of
  // version 3 and "2" asked for, version 2 is looked up under the same visibility rule, so a
  // withdrawn one isn't found.
  const { payrollId, version: ownVersion } = await findPublication(employment, pubId);
  const version =
    askedVersion === undefined || askedVersion === "" ? ownVersion : found(integerIn(askedVersion));
  const { html } = found(
    await PayslipPublications.findOne({ ...visibleTo(employment), payrollId, version })
      .select("html")
      .lean(),
  );
  // An empty page counts as none and falls through to the payroll's. If that is missing or can't
  // be read, the answer is an empty text.
  if (html) return html;
  const payroll = await Payrolls.findById(payrollId)
    .select("payslipHtml")
    .lean()
    .catch(logged("mobile payslips", "page not read:", null));
  return payroll?.payslipHtml ?? "";
}
