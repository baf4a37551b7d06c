/** The pay runs of a company, and one of them with its payrolls. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { QueryFilter, Types } from "mongoose";
import { payrollsOfRun } from "../../workforce/payrollHistory/runLink.ts";
import { Refused, refusedInWords } from "../../platform/requests/refused.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { pick } from "../../platform/database/pick.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { scopeOfPath, type StoredPayroll } from "../runFrame.ts";
import { addedSince } from "./addedSince.ts";
import { companyBlock } from "./blocks.ts";
import { asked, askedFields, askedFlag, pagingOf, paginationOf } from "./listQuery.ts";
import { LISTED } from "./payrollReads.ts";
import { changedRuns } from "./changedRuns.ts";
import { creatorLookup, hideForeignAgentContact, hideForeignCreators } from "./previousAgents.ts";
import { replacedParts } from "./replacedParts.ts";

type WholeRun = PayrollBatch & { _id: Types.ObjectId };

/** The HMRC messages can be megabytes long, and no list shows them. */
const MESSAGES = ["fpsJSON", "requestXML", "responseXML"] as const;
/**
 * The type matches the projection below, so code that reads a message from a listed run doesn't
 * compile.
 */
type ListedRun = Omit<WholeRun, (typeof MESSAGES)[number]>;

/**
 * Reads one page of runs first, then gathers what the list adds to them, once for the whole page
 * and not run by run.
 */
export const getPayrollBatches = routeHandler<typeof payrollApi.listRuns>(
  "Batch listesi çekilirken hata",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company } = scope;
    const key = asked(req, "search");
    // An empty search spreads to nothing, so it leaves the runs unfiltered by key.
    const filter = {
      company: company._id,
      ...askedFields(req),
      ...askedFlag(req, "multi"),
      ...(key && { batchId: containing(key) }),
    } as QueryFilter<PayrollBatch>;
    const paging = pagingOf(req);
    // Count and page share one filter, so the total fits the pages. `_id` settles the order of
    // runs made in the same millisecond; without it a run could show up on two pages or on none.
    const [total, runs] = await Promise.all([
      PayrollBatches.countDocuments(filter),
      PayrollBatches.find(filter)
        .select(MESSAGES.map((field) => `-${field}`))
        .sort({ createdAt: -1, _id: -1 })
        .skip(paging.skip)
        .limit(paging.limit)
        .lean<ListedRun[]>(),
    ]);
    const [shown, replacedPartOf, changed, newcomers] = await Promise.all([
      hideForeignCreators(company, runs),
      replacedParts(company._id, runs),
      changedRuns(company, runs),
      addedSince(company._id, runs),
    ]);
    // The extras are matched by `batchId`, and a run without any gets no extra keys. `unfinished`
    // is internal and is taken out here.
    const batches = shown.map(({ unfinished: _lock, ...run }) => ({
      ...run,
      ...replacedPartOf(run),
      ...changed.get(run.batchId),
      ...newcomers.get(run.batchId),
    }));
    return res.json({
      success: true,
      data: { company: companyBlock(company), batches },
      pagination: paginationOf(paging, "totalBatches", total),
    });
  },
);

/** The format of the pay run summary's header: "123/AB456". */
function payeRefOf(company: CompanyRecord): string {
  // A missing part is dropped together with the slash: "123" alone gives "123".
  const { officeNo, payeRef } = normalizeRefs(company);
  return [officeNo, payeRef].filter(Boolean).join("/");
}

/**
 * Reads the payrolls in creation order and their employees in one further query, then joins them
 * by id. The payrolls' order is kept, and a payroll whose employee no longer exists stays in the
 * list with null.
 */
async function payrollsWithNames(run: WholeRun, company: CompanyRecord) {
  const payrolls = await Payrolls.find(payrollsOfRun(run))
    .select(LISTED)
    .sort({ createdAt: 1, _id: 1 })
    .lean<StoredPayroll[]>();
  const people = await pick(Employees, [
    "firstName",
    "lastName",
    "email",
    "jobTitle",
    "payrollId",
  ]).find({
    _id: { $in: payrolls.map(({ employee }) => employee) },
  });
  const byId = new Map(people.map((person) => [String(person._id), person]));
  const named = payrolls.map((payroll) => ({
    ...payroll,
    employee: byId.get(idText(payroll.employee)) ?? null,
  }));
  // Each payroll has its own creator, who is treated in the same way as the run's.
  return hideForeignCreators(company, named);
}

/**
 * Access to the company is settled before the run is read. The run then goes two ways: the `shown`
 * copy into the response, and the stored one into the search for its payrolls.
 */
export const getPayrollBatchDetail = routeHandler<typeof payrollApi.getRun>(
  "Batch detayı çekilirken hata",
  async (req, res) => {
    const scope = await scopeOfPath(req);
    if (scope instanceof Refused) return scope;
    const { company } = scope;
    // The company is part of the search, so a run of another company is as good as missing.
    const run = await PayrollBatches.findOne({
      _id: req.params.batchId,
      company: company._id,
    }).lean<WholeRun>();
    if (!run) return refusedInWords(404, "Batch bulunamadı");
    // Gives a copy without `unfinished`, and without the contact of an agent who no longer has the
    // company.
    const shown = await hideForeignAgentContact(company, run);
    const [withCreator, payrolls] = await Promise.all([
      creatorLookup(company, [shown]),
      payrollsWithNames(run, company),
    ]);
    // Has to work on `shown`: filling in the creator of `run` would bring the hidden contact back.
    const batch = withCreator(shown);
    const { companyEmail = "", companyTelephone = "" } = company;
    const contact = { payeRef: payeRefOf(company), companyEmail, companyTelephone };
    const data = { company: { ...companyBlock(company), ...contact }, batch, payrolls };
    return res.json({ success: true, data });
  },
);
