/** Listing, opening, adding and editing companies. */
import type { companiesApi } from "@quorvex/contracts/api/companies";
import { companyTaxYearError } from "@quorvex/rules/calendar/companyTaxYear";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { ceasedDayOf } from "@quorvex/rules/rti/schemeCeased";
import { z } from "zod";
import { getUserType } from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS } from "../../core/audit/auditLog.ts";
import { hasArrivingTwin } from "../../core/transferLock/arrivingTwin.ts";
import { refusedField, refusedInWords } from "../../platform/requests/refused.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { ceasedSent } from "../payrollHistory/ceasedSent.ts";
import { auditCompany } from "./companyAudit.ts";
import {
  dateProblem,
  lengthProblem,
  nameProblem,
  normalisedReferences,
  pickCompanyUpdates,
  referencesProblem,
  storedForm,
} from "./companyDetails.ts";
import { editDetails } from "./companyEdit.ts";
import { ACTIVE, forCompany, NO_ACCOUNT, PRESENT } from "./companyHandler.ts";
import { companyPage } from "./companyList.ts";
import { setGatewayPassword } from "./gatewayPassword.ts";

/** Clients that let people choose a company ask for all of them at once. */
const LONGEST_LIST = 10_000;

/**
 * Nothing in the query string is refused: a value that fails its check takes the default beside
 * it. A repeated parameter such as ?status=active&status=inactive usually arrives as an array,
 * fails the string check and becomes "active", as does a status shorter than one character.
 */
const listQuery = z.object({
  search: z.string().catch(""),
  companyType: z.string().catch(""),
  status: z.string().min(1).catch("active"),
});

export const getAllCompanies = routeHandler<typeof companiesApi.list>(
  "companiesController getAllCompanies",
  async (req, res) => {
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, NO_ACCOUNT);
    const paging = readPaging(req.query, 10, LONGEST_LIST);
    return res.json({
      success: true,
      ...(await companyPage(caller, listQuery.parse(req.query), paging)),
    });
  },
);

/**
 * Loaded with PRESENT, so a deactivated company can still be opened, while a removed one answers
 * 404.
 */
export const getCompanyById = forCompany<typeof companiesApi.get>(
  "getCompanyById",
  PRESENT,
  async ({ res, company }) => {
    const { _id } = company;
    // Asks the database whether a password is stored, so this query brings back no password, only
    // a match or none.
    const withPassword = { _id, agentGatewayPassword: { $gt: "" } };
    const agentGatewayPasswordSet = (await Companies.exists(withPassword)) !== null;
    const ceasedOn = ceasedDayOf(company.schemeCeased);
    // The lookup runs only if a cessation day is recorded; without one the answer is false. It is
    // limited to the tax year of that day: 15 October 2026 falls in the year that starts on 6
    // April 2026.
    const isEndReported =
      ceasedOn !== null && (await ceasedSent(_id, { taxYearStart: taxYearStartOf(ceasedOn) }));
    const isArrivingAgain = await hasArrivingTwin(company);
    return res.json({
      success: true,
      data: { ...company.toJSON(), agentGatewayPasswordSet, isEndReported, isArrivingAgain },
    });
  },
);

export const createCompany = routeHandler<typeof companiesApi.create>(
  "companiesController createCompany",
  async (req, res) => {
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, NO_ACCOUNT);
    if (caller.userType !== "agent") {
      return refusedInWords(403, "Sadece agent kullanıcıları şirket oluşturabilir");
    }
    const details = pickCompanyUpdates(req.body);
    // The checks run in this order and stop at the first refusal, so the client gets one problem
    // at a time. A missing date passes, but a missing name or company type does not.
    const problem =
      nameProblem(details.companyName) ??
      lengthProblem(details) ??
      dateProblem(details.establishmentDate) ??
      referencesProblem(details) ??
      companyTaxYearError(details.taxYear);
    if (problem) return refusedField(400, problem);

    // Later spreads win: the normalised references replace the raw ones from the form. The owner
    // and status fields come last, so form values can't override them.
    const company = new Companies({
      ...storedForm(details),
      ...normalisedReferences(details),
      agentId: caller.user._id,
      registryType: "agent",
      owner: false,
      status: "active",
    });
    // The password isn't one of the editable details, so pickCompanyUpdates drops it and it has to
    // be passed on separately. It is set before the save so that both go into one write.
    const { agentGatewayPassword } = req.body;
    setGatewayPassword(company, { agentGatewayPassword });
    await company.save();
    const { registryType, status } = company;
    await auditCompany(req, ACTIONS.COMPANY_CREATED, company, {
      after: company,
      meta: { registryType, status },
    });
    const message = "Şirket başarıyla oluşturuldu";
    return res.status(201).json({ success: true, message, data: company });
  },
);

export const updateCompany = forCompany<typeof companiesApi.update>(
  "updateCompany",
  ACTIVE,
  async ({ req, res, company }) => {
    // The company in memory may already be changed when a problem comes back. Returning before the
    // save is what discards those changes.
    const { problem, before, after, updatedFields } = editDetails(company, req.body);
    if (problem) return refusedField(400, problem);
    // Only the field's name is recorded. The before and after values were taken earlier from the
    // editable details, so the audit entry doesn't contain the password.
    if (setGatewayPassword(company, req.body)) updatedFields.push("agentGatewayPassword");
    company.updatedAt = new Date();
    // Must come before the audit: if the company was deactivated after it was loaded, the save
    // throws, forCompany answers 404 and no entry is written.
    await company.save();
    const meta = { updatedFields };
    await auditCompany(req, ACTIONS.COMPANY_UPDATED, company, { before, after, meta });
    return res.json({ success: true, message: "Şirket başarıyla güncellendi", data: company });
  },
);
