/** Pension contributions over HTTP: how much there is, what is still owed to the provider, and its payment. */
import type { pensionContributionsApi } from "@quorvex/contracts/api/pensionContributions";
import { isBlank } from "@quorvex/rules/employment/starterAnswers";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { z } from "zod";
import {
  ensureCompanyAccess,
  ensureEmployeeAccess,
  ensureRecordAccess,
} from "../../../core/access/companyAccess.ts";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import { nameForLog } from "../../employees/nameForLog.ts";
import { clock } from "../../../platform/clock.ts";
import { logFor } from "../../../platform/log.ts";
import { readPaging } from "../../../platform/requests/paging.ts";
import { routeHandler } from "../../../platform/requests/routes.ts";
import {
  INVALID_ID,
  sendServerError,
  VALIDATION_FAILED,
} from "../../../platform/requests/answers.ts";
import { Refused, refused, refusedInWords } from "../../../platform/requests/refused.ts";
import { isMalformedId } from "../../../platform/database/recordId.ts";
import { refuseLongText } from "../../../platform/limits/textLimits.ts";
import {
  type PensionContributionRecord,
  PensionContributions,
} from "../../../records/workforce/pensionContributions.ts";
import { askedTaxYear } from "../../../core/taxYears/askedTaxYear.ts";
import * as summaries from "./contributionSummaries.ts";
import * as payments from "./providerPayments.ts";
import { getYTDValues as ytdValues } from "./yearToDate.ts";

/**
 * Checks access before any other work in each handler, and returns a `Refused` from that check as
 * the answer. The query or body is used only afterwards, and the work itself is done by the
 * payment, summary and year-to-date modules. The two handlers that pay also write an audit entry,
 * once the payment call has returned and before the answer is sent.
 */
const log = logFor("pension contributions");
const NOT_FOUND = "Pension contribution bulunamadı";

/**
 * The calendar year as text, cut from the front of the date: "2027-02-10" gives "2027", although
 * the UK tax year then running began in 2026.
 */
function currentYear(): string {
  return clock.today().slice(0, 4);
}

export const getYTDValues = routeHandler<typeof pensionContributionsApi.yearToDate>(
  "pensionContributionController getYTDValues",
  async (req, res) => {
    const employee = await ensureEmployeeAccess(req, req.params.employeeId);
    if (employee instanceof Refused) return employee;
    const data = await ytdValues(employee._id, askedTaxYear(req.query.year));
    return res.json({ success: true, data });
  },
);

/**
 * Needs the contribution as the payment call returned it. `paidAmount` is the value from the
 * request body, unchecked here, hence `unknown`.
 */
async function auditPayment(
  req: Request,
  contribution: PensionContributionRecord,
  paidAmount: unknown,
): Promise<void> {
  const { _id, employee, company, totalContribution } = contribution;
  // A failed name lookup goes to the log through the callback. Without a name, the spread below
  // adds no `employeeName` key, and the ids still identify the record.
  const name = await nameForLog(employee, (error) => log.error("Pension log kayıt hatası:", error));
  await auditLog({
    req,
    action: ACTIONS.PENSION_PAYMENT_MADE,
    entity: { type: "PensionContribution", id: _id, name },
    companyId: company,
    meta: {
      contributionId: String(_id),
      employeeId: String(employee),
      ...(name && { employeeName: name }),
      totalContribution,
      paidAmount,
    },
  });
}

export const markAsPaid = routeHandler<typeof pensionContributionsApi.markPaid>(
  "pensionContributionController markAsPaid",
  async (req, res) => {
    // `companyField` names the field of the contribution that holds its company, so access is
    // decided by the stored record.
    const allowed = await ensureRecordAccess(req, {
      model: PensionContributions,
      id: req.params.contributionId,
      companyField: "company",
      notFoundMessage: NOT_FOUND,
    });
    if (allowed instanceof Refused) return allowed;
    const body = answersIn(req.body);
    const { paidAmount, paymentMethod, paymentReference, notes, paymentDate } = body;
    // Only these five fields are passed on; anything else in the body is dropped.
    const payment = { paidAmount, paymentMethod, paymentReference, notes, paymentDate };
    const data = await payments.markPaymentAsPaid(allowed._id, payment, callerId(req));
    await auditPayment(req, data, paidAmount);
    return res.json({ success: true, message: "Ödeme başarıyla kaydedildi", data });
  },
  (res, error, name) => {
    // The contribution can pass the access check and still be gone when the payment is stored, so
    // both cases answer with the same message. A refused amount becomes a 400 that names its
    // field, and every other error goes to `sendServerError`.
    if (error instanceof payments.ContributionGone) return refusedInWords(404, NOT_FOUND);
    return error instanceof payments.AmountRefused
      ? refused(400, VALIDATION_FAILED, { fields: ["paidAmount"] })
      : sendServerError(res, error, name);
  },
);

/** Every contribution that the batch pays gets a copy. */
const COPIED = { note: 2_000 };

export const batchPayment = routeHandler<typeof pensionContributionsApi.batchPayment>(
  "pensionContributionController batchPayment",
  async (req, res) => {
    const company = await ensureCompanyAccess(req, req.params.companyId);
    if (company instanceof Refused) return company;
    const batch = answersIn(req.body);
    const { contributionIds } = req.body;
    // One malformed id refuses the whole batch before anything is paid. A body without a list
    // passes this check.
    if (Array.isArray(contributionIds) && contributionIds.some(isMalformedId)) {
      return refused(400, INVALID_ID);
    }
    // The reference and the notes share one limit, because both are copied: lengths of 1,500 and
    // 600 add up to 2,100 and are refused, though each would fit alone.
    const note = `${textOf(batch["paymentReference"])}${textOf(batch["notes"])}`;
    const tooLong = refuseLongText(COPIED, { note });
    if (tooLong) return tooLong;
    // An invalid year must not default to the current one: that would pay the whole year.
    const sentYear = isBlank(batch["year"]) ? currentYear() : textOf(batch["year"]);
    // "2026" becomes 2026, while text that doesn't start with a number becomes NaN and is passed
    // on as such.
    const year = Number.parseInt(sentYear, 10);
    // `year` must come after the spread, so that the parsed number replaces the raw value from the
    // body.
    const data = await payments.batchPayment(company._id, { ...batch, year }, callerId(req));
    const { successful, total, failed } = data;
    // Written whatever the counts are, so a batch with failed payments is recorded too. `name`
    // keeps the year as text, and `meta` holds the parsed number.
    await auditLog({
      req,
      action: ACTIONS.PENSION_BATCH_PAYMENT_MADE,
      entity: { type: "PensionContribution", name: sentYear },
      companyId: company._id,
      meta: { year, successful, total, failed },
    });
    return res.json({ success: true, message: "Toplu ödeme işlemi tamamlandı", data });
  },
);

/**
 * `catch` replaces a missing or unusable value instead of throwing: `sort=up` gives "desc", and a
 * `status` sent twice, which arrives as an array, gives "".
 */
const summaryQuery = z.object({
  status: z.string().catch(""),
  sort: z.enum(["asc", "desc"]).catch("desc"),
});

/** No default year with a date range, which may span two calendar years. */
function summaryYear({ year, taxYear, startDate, endDate }: Request["query"]): unknown {
  // A given year wins even beside a date range. With only `startDate` the result is undefined, and
  // with none of the four it is the current year. Empty strings count as not given.
  return year || (taxYear || startDate || endDate ? undefined : currentYear());
}

export const getEmployeeSummary = routeHandler<typeof pensionContributionsApi.employeeSummary>(
  "pensionContributionController getEmployeeSummary",
  async (req, res) => {
    const employee = await ensureEmployeeAccess(req, req.params.employeeId);
    if (employee instanceof Refused) return employee;
    const { taxYear, startDate, endDate } = req.query;
    // `parse` keeps only `status` and `sort`, so the period fields have to be added by name.
    const data = await summaries.getEmployeePaymentSummary(employee, {
      ...summaryQuery.parse(req.query),
      year: summaryYear(req.query),
      taxYear,
      startDate,
      endDate,
      paging: readPaging(req.query, 10),
    });
    return res.json({ success: true, data });
  },
);

/** The company named in the path and the requested period. */
async function companyPeriod(req: Request<{ companyId: string }>) {
  // A refusal is returned, not thrown, so callers must test the result with `instanceof Refused`
  // before they read `company` or `asked`.
  const company = await ensureCompanyAccess(req, req.params.companyId);
  const { year, taxYear, asOfDate, startDate } = req.query;
  if (company instanceof Refused) return company;
  // Unlike `summaryYear`, this fills in the current year even when a tax year or a date is given,
  // so `year` is set in every case.
  return { company, asked: { year: year || currentYear(), taxYear, asOfDate, startDate } };
}

export const getCompanyDashboard = routeHandler<typeof pensionContributionsApi.dashboard>(
  "pensionContributionController getCompanyDashboard",
  async (req, res) => {
    const of = await companyPeriod(req);
    if (of instanceof Refused) return of;
    const data = await summaries.getCompanyPaymentDashboard(of.company._id, of.asked);
    return res.json({ success: true, data });
  },
);

export const getPendingPayments = routeHandler<typeof pensionContributionsApi.pending>(
  "pensionContributionController getPendingPayments",
  async (req, res) => {
    const of = await companyPeriod(req);
    if (of instanceof Refused) return of;
    const data = await summaries.getPendingPayments(of.company._id, of.asked);
    // `count` is taken from the returned list, so the two can't disagree.
    return res.json({ success: true, data, count: data.length });
  },
);
