/** Benefit records over HTTP: of an employee, or alone, or as sums. */
import type { benefitsApi } from "@quorvex/contracts/api/benefits";
import type { Refusal } from "@quorvex/contracts/refusal";
import { answersIn } from "@quorvex/rules/employment/typedAnswers";
import { textOf } from "@quorvex/rules/rti/fieldText";
import type { Request } from "express";
import { z } from "zod";
import {
  ensureCompanyAccess,
  ensureEmployeeAccess,
  ensureRecordAccess,
} from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { nameForLog } from "../employees/nameForLog.ts";
import { Refused, refused } from "../../platform/requests/refused.ts";
import { logFor } from "../../platform/log.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import {
  type EmployeeBenefitRecord,
  EmployeeBenefits,
} from "../../records/workforce/employeeBenefits.ts";
import { askedTaxYear, namedTaxYear } from "../../core/taxYears/askedTaxYear.ts";
import { getByEmployee, getById } from "./benefitQueries.ts";
import { create, remove, update } from "./benefitsService.ts";
import { getCompanySummary, getEmployeeSummary } from "./benefitSummaries.ts";

/**
 * Answers the HTTP requests for benefit records by checking access, calling the query or service
 * function and wrapping the result. The access check comes first in every handler and returns
 * either the loaded record or a Refused, which the handler returns rather than throws. The three
 * writing handlers then record the change through auditBenefit before they respond, so the log
 * entry describes what was stored and not what was sent. Refusals leave before that point and
 * write no entry.
 */
const log = logFor("benefits");
/** Large enough for all records of one employee: some have one for every trip. */
const LONGEST_PAGE = 10_000;

/**
 * Used when the access check has found the record but the following step no longer does, for
 * example because another request removed it in between.
 */
const NOT_FOUND: Refusal = {
  code: "BENEFIT_NOT_FOUND",
  tr: "Benefit bulunamadı",
  en: "Benefit not found",
};

/**
 * Bad values fall back instead of causing a refusal: sort=up becomes desc, and a missing or
 * repeated category becomes an empty string. isActive has three outcomes: absent stays undefined,
 * "true" gives true, and anything else, even "1", gives false.
 */
const listQuery = z.object({
  category: z.string().catch(""),
  isActive: z
    .unknown()
    .transform((value) => (value === undefined ? undefined : value === "true"))
    .optional(),
  sort: z.enum(["asc", "desc"]).catch("desc"),
});

/**
 * Access to a benefit is decided through the company stored on it, so the path needs no employee
 * or company id. The result is the benefit record itself, which the handlers go on to use.
 */
function ensureBenefitAccess(req: Request<{ benefitId: string }>) {
  return ensureRecordAccess(req, {
    model: EmployeeBenefits,
    id: req.params.benefitId,
    companyField: "company",
    notFoundMessage: "Benefit bulunamadı",
  });
}

/**
 * The caller supplies the action and the optional before, after and reason; the entity, company
 * and meta are derived from the benefit, so entries look alike for every action.
 */
async function auditBenefit(
  benefit: EmployeeBenefitRecord,
  entry: Pick<AuditEntry, "req" | "action" | "before" | "after" | "reason">,
): Promise<void> {
  const { _id, category, amount, company } = benefit;
  // A failed name lookup is logged through the callback. Without a name the entry is titled with
  // the category alone and meta has no employeeName; with one, the title is the category, a dash
  // and the name.
  const name = await nameForLog(benefit.employee, (error) => log.error("Log kayıt hatası:", error));
  await auditLog({
    ...entry,
    entity: { type: "Benefit", id: _id, name: name ? `${category} — ${name}` : category },
    companyId: company,
    meta: {
      benefitId: String(_id),
      employeeId: String(benefit.employee),
      ...(name && { employeeName: name }),
      category,
      amount,
    },
  });
}

export const createBenefit = routeHandler<typeof benefitsApi.create>(
  "benefitsController createBenefit",
  async (req, res) => {
    const employee = await ensureEmployeeAccess(req, req.params.employeeId);
    // This test must come before any use of employee: it narrows the type and stops the request.
    // The service can refuse as well, which is why benefit gets the same test below.
    if (employee instanceof Refused) return employee;
    const benefit = await create(employee, answersIn(req.body), callerId(req));
    if (benefit instanceof Refused) return benefit;
    // The benefit is already stored here, so this step records the creation and can't prevent it.
    await auditBenefit(benefit, { req, action: ACTIONS.BENEFIT_CREATED, after: benefit });
    const message = "Benefit başarıyla oluşturuldu";
    return res.status(201).json({ success: true, message, data: benefit });
  },
);

export const getEmployeeBenefits = routeHandler<typeof benefitsApi.list>(
  "benefitsController getEmployeeBenefits",
  async (req, res) => {
    const employee = await ensureEmployeeAccess(req, req.params.employeeId);
    if (employee instanceof Refused) return employee;
    // The parsed query is spread first, then the tax year and paging are added from the raw query.
    // Without a limit a page has 10 records; a client that wants all of them can ask for up to
    // LONGEST_PAGE.
    const data = await getByEmployee(employee, {
      ...listQuery.parse(req.query),
      taxYear: namedTaxYear(req.query.taxYear),
      paging: readPaging(req.query, 10, LONGEST_PAGE),
    });
    return res.json({ success: true, data });
  },
);

export const getEmployeeBenefitSummary = routeHandler<typeof benefitsApi.employeeSummary>(
  "benefitsController getEmployeeBenefitSummary",
  async (req, res) => {
    const employee = await ensureEmployeeAccess(req, req.params.employeeId);
    if (employee instanceof Refused) return employee;
    const data = await getEmployeeSummary(employee, askedTaxYear(req.query.taxYear));
    return res.json({ success: true, data });
  },
);

export const getCompanyBenefitSummary = routeHandler<typeof benefitsApi.companySummary>(
  "benefitsController getCompanyBenefitSummary",
  async (req, res) => {
    // Checks the company itself, since these sums cover all of its employees and no single
    // employee's access would be enough.
    const company = await ensureCompanyAccess(req, req.params.companyId);
    if (company instanceof Refused) return company;
    const data = await getCompanySummary(company._id, askedTaxYear(req.query.taxYear));
    return res.json({ success: true, data });
  },
);

export const getBenefit = routeHandler<typeof benefitsApi.get>(
  "benefitsController getBenefit",
  async (req, res) => {
    const allowed = await ensureBenefitAccess(req);
    if (allowed instanceof Refused) return allowed;
    // Takes the record that the access check loaded, not the id from the path, and can still come
    // back empty, which becomes a 404.
    const data = await getById(allowed);
    return data ? res.json({ success: true, data }) : refused(404, NOT_FOUND);
  },
);

export const updateBenefit = routeHandler<typeof benefitsApi.update>(
  "benefitsController updateBenefit",
  async (req, res) => {
    const allowed = await ensureBenefitAccess(req);
    if (allowed instanceof Refused) return allowed;
    // There are three outcomes: nothing if the record is gone, a Refused if the service rejects
    // the answers, or the updated benefit. Both of the others must be ruled out before the audit,
    // which reads the benefit's fields.
    const benefit = await update(allowed._id, answersIn(req.body), callerId(req));
    if (!benefit) return refused(404, NOT_FOUND);
    if (benefit instanceof Refused) return benefit;
    await auditBenefit(benefit, { req, action: ACTIONS.BENEFIT_UPDATED });
    return res.json({ success: true, message: "Benefit başarıyla güncellendi", data: benefit });
  },
);

export const deleteBenefit = routeHandler<typeof benefitsApi.remove>(
  "benefitsController deleteBenefit",
  async (req, res) => {
    const allowed = await ensureBenefitAccess(req);
    if (allowed instanceof Refused) return allowed;
    const removed = await remove(allowed._id, callerId(req));
    if (!removed) return refused(404, NOT_FOUND);
    // remove returns two versions: before goes only into the audit entry, while benefit identifies
    // the entry and is sent back to the client.
    const { before, benefit } = removed;
    // The reason is optional text from the body of the delete request. It is read only after the
    // removal, so it affects the log entry and not whether the benefit is deleted.
    const reason = textOf(answersIn(req.body)["reason"]);
    await auditBenefit(benefit, { req, action: ACTIONS.BENEFIT_DELETED, before, reason });
    return res.json({ success: true, message: "Benefit başarıyla silindi", data: benefit });
  },
);
