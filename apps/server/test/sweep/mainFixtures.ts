/**
 * The records that the sweep makes for each tenant of the main API. A key is the name of a path parameter or
 * of a field (`companyId` also serves `companyIds`). Where a name is ambiguous, the key is "feature.name" or the
 * path up to the parameter. Put `t.word` into a text of the record: a stranger must never see it.
 */
import type { MapInput } from "@quorvex/contracts/api/timesheetImports";
import { CODE_BYTES, makeAgentCode } from "@quorvex/rules/transfers/references";
import { randomBytes } from "node:crypto";
import { Types } from "mongoose";
import { Modules } from "../../src/records/accounts/modules.ts";
import { EmailOutbox } from "../../src/records/core/emailOutbox.ts";
import { Notifications } from "../../src/records/core/notifications.ts";
import { DocumentFolders } from "../../src/records/documents/documentFolders.ts";
import { Documents } from "../../src/records/documents/documents.ts";
import { FileFolders } from "../../src/records/documents/fileFolders.ts";
import { Files } from "../../src/records/documents/files.ts";
import { Announcements } from "../../src/records/office/announcements.ts";
import { ChatConversations } from "../../src/records/office/chatConversations.ts";
import { ChatMessages } from "../../src/records/office/chatMessages.ts";
import { DashboardPolls } from "../../src/records/office/dashboardPolls.ts";
import { Events } from "../../src/records/office/events.ts";
import { Notes } from "../../src/records/office/notes.ts";
import { SupportTickets } from "../../src/records/office/supportTickets.ts";
import { Tasks } from "../../src/records/office/tasks.ts";
import { KeptPayRuns } from "../../src/records/payRuns/keptPayRuns.ts";
import { PayRunDocuments } from "../../src/records/payRuns/payRunDocuments.ts";
import { PayrollBatches } from "../../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../src/records/payRuns/payrolls.ts";
import type { CompanyRecord } from "../../src/records/workforce/companies.ts";
import { EmployeeBenefits } from "../../src/records/workforce/employeeBenefits.ts";
import { type EmployeeRecord, Employees } from "../../src/records/workforce/employees.ts";
import { HolidayRecords } from "../../src/records/workforce/holidayRecords.ts";
import { PensionContributions } from "../../src/records/workforce/pensionContributions.ts";
import { TimesheetMappings } from "../../src/records/workforce/timesheetMappings.ts";
import type { TestApi } from "../api.ts";
import { makeEps } from "../epss.ts";
import { uploadHours } from "../hoursFiles.ts";
import { makeEmployee, makePayRun, type TestPayRun } from "../payRuns.ts";
import { payRunWizard } from "../payRunWizard.ts";
import { makeCompany, makeTeamMember, makeUser } from "../people.ts";
import { payReportably, reportableEmployee } from "../reportableRuns.ts";
import { TimesheetImports } from "../../src/records/workforce/timesheetImports.ts";
import { CompanyArchiveAccess } from "../../src/records/transfers/companyArchiveAccess.ts";
import { CompanyTransfers } from "../../src/records/transfers/companyTransfers.ts";
import { EmailTemplates } from "../../src/records/documents/emailTemplates.ts";
import { makeLink, makeRequest } from "../phone.ts";

export interface Tenant {
  api: TestApi;
  /** The account owner's token and id. */
  token: string;
  agentId: Types.ObjectId;
  company: CompanyRecord;
  employee: EmployeeRecord;
  word: string;
  /** The id of a fixture further up in the tables. */
  id: (key: string) => string;
}

type Made = string | { _id?: unknown } | null | undefined;
export type Fixtures = Readonly<Record<string, (tenant: Tenant) => Made | Promise<Made>>>;

export const TODAY = "2026-10-26";
const PAY_DATE = "2026-10-23";
const LAST_YEAR = "2026-03-27";

const owned = ({ agentId }: Tenant) => ({ agentId, ownerId: agentId, ownerType: "agent" }) as const;
const authored = ({ agentId }: Tenant) => ({ authorId: agentId, authorType: "agent" }) as const;
const sharedWith = (t: Tenant) =>
  ({ userId: t.id("toMemberId"), userType: "team", userName: t.word }) as const;
const employed = (t: Tenant) => ({
  company: t.company._id,
  employee: t.employee._id,
  createdBy: t.agentId,
});

export const HOURS_MAPPING = {
  start: "2026-10-01",
  end: "2026-10-31",
  freq: "M1",
  mapping: {
    template: null,
    layout: "shift",
    format: { dateFormat: "DD/MM/YYYY", hoursFormat: "decimal" },
    columns: [
      { source: "Payroll ID", target: "payrollId" },
      { source: "Name", target: "displayName" },
      { source: "Date", target: "date" },
      { source: "Start", target: "start" },
      { source: "End", target: "end" },
    ],
    payCodes: [],
    defaultKind: "normal",
  },
} satisfies MapInput;

/** A submission that HMRC may never have received. */
const STUCK = {
  submissionStatus: "submitting",
  hmrc: { submittedAt: new Date("2026-08-28") },
} as const;

/** A run that has paid the fixture `paidLeaver`, and has reported the leaving. */
async function sentRun(t: Tenant, payDate: string, fields: Partial<TestPayRun>): Promise<Made> {
  const employee = await Employees.findById(t.id("paidLeaver")).orFail();
  const payroll = { leavingDetails: { dateOfLeaving: PAY_DATE } };
  return (await payReportably(t.company, payDate, [{ employee, payroll }], fields)).run;
}

async function hoursImport(t: Tenant): Promise<Made> {
  const file = `Payroll ID,Name,Date,Start,End\nE1,${t.word},19/10/2026,09:00,17:00\n`;
  await uploadHours(t.api, t, { file, name: `${t.word}.csv`, freq: "M1" });
  const { id } = await TimesheetImports.findOne({ companyId: t.company._id }).orFail();
  const path = `/timesheet-imports/company/${t.company.id}/${id}/map`;
  await t.api.call("POST", path, { token: t.token, body: HOURS_MAPPING });
  return id;
}

/** A transfer from the tenant (of a second company) or to the tenant. The other agent has no part in the sweep. */
async function transfer(
  t: Tenant,
  side: "from" | "to",
  fields: Readonly<Record<string, unknown>>,
): Promise<Made> {
  const { _id: otherId } = await makeUser();
  const [fromAgentId, toAgentId] = side === "from" ? [t.agentId, otherId] : [otherId, t.agentId];
  const hasMoved = fields["status"] === "completed";
  const company = await makeCompany({
    agentId: hasMoved ? toAgentId : fromAgentId,
    companyName: t.word,
  });
  return new CompanyTransfers({
    ref: `TR-${company.id}`,
    flow: "from_agent",
    status: "requested",
    companyId: company._id,
    fromAgentId,
    toAgentId,
    initiatedBy: { type: "agent", id: fromAgentId },
    approvals: { fromAgent: { state: "approved" } },
    openItems: { checkedAt: new Date() },
  })
    .set(fields)
    .save();
}

const AWAITS_FROM_AGENT = { "approvals.fromAgent.state": "pending" };

/** Hidden from other accounts, and from a team member who isn't assigned to the company. */
export const COMPANY_FIXTURES: Fixtures = {
  companyId: (t) => t.company,
  company: (t) => t.company,
  employeeId: (t) => t.employee,
  employee: (t) => t.employee,
  "/employees/:id": (t) => t.employee,
  batchId: async (t) => (await payReportably(t.company, PAY_DATE, [{ employee: t.employee }])).run,
  "payroll.run": async (t) => (await PayrollBatches.findById(t.id("batchId")).orFail()).batchId,
  keptId: (t) =>
    KeptPayRuns.create({
      _id: new Types.ObjectId(),
      company: t.company._id,
      payDate: PAY_DATE,
      payments: [{ employeeId: t.employee.id, name: t.word, payment: { paymentDate: PAY_DATE } }],
      imports: [],
    }),
  madeAgainFrom: (t) => t.id("keptId"),
  "payroll.payrollId": (t) => Payrolls.findOne({ employee: t.employee._id }).exec(),
  "emails.payrollId": (t) => t.id("payroll.payrollId"),
  "publicLinks.resourceId": (t) => t.id("payroll.payrollId"),
  "employeePensions.id": (t) =>
    reportableEmployee(t.company, { firstName: t.word, jobTitle: "Director" }),
  "employeePensions.employeeId": (t) => t.id("employeePensions.id"),
  payee: (t) => reportableEmployee(t.company, { firstName: t.word, pensionPayee: true }),
  leaver: (t) =>
    reportableEmployee(t.company, {
      firstName: t.word,
      leavingDetails: { status: true, dateOfLeaving: PAY_DATE },
    }),
  unpaid: (t) =>
    reportableEmployee(t.company, {
      firstName: t.word,
      payrollId: "U1",
      hoursBand: "D",
      deletionRequest: { status: "pending" },
    }),
  /** What a clerk sends to pay that employee, as JSON. */
  newPayments: async (t) =>
    JSON.stringify(await payRunWizard(t.api, t).entries(TODAY, { [t.id("unpaid")]: {} })),
  removed: (t) =>
    reportableEmployee(t.company, { firstName: t.word, status: "inactive", deletedAt: PAY_DATE }),
  "team.employeeId": (t) =>
    makeEmployee(t.company, { firstName: t.word, role: "accountingManager" }),
  paidLeaver: (t) =>
    reportableEmployee(t.company, {
      firstName: t.word,
      leavingDetails: { status: true, dateOfLeaving: PAY_DATE },
    }),
  lastYearsRun: (t) => sentRun(t, LAST_YEAR, { submissionStatus: "accepted" }),
  acceptedRun: (t) => sentRun(t, "2026-09-30", { submissionStatus: "accepted" }),
  stuckRun: (t) => sentRun(t, "2026-08-28", STUCK),
  epsId: (t) => makeEps(t.company, { submissionStatus: "draft" }),
  readyEps: (t) => makeEps(t.company, { submissionStatus: "ready", taxYearStart: 2024 }),
  stuckEps: (t) => makeEps(t.company, { ...STUCK, taxYearStart: 2023 }),
  benefitId: (t) =>
    EmployeeBenefits.create({
      ...employed(t),
      category: "childcare_payment",
      effectiveDate: PAY_DATE,
      taxYear: 2026,
      description: t.word,
    }),
  contributionId: (t) =>
    PensionContributions.create({
      ...employed(t),
      payroll: t.id("payroll.payrollId"),
      year: 2026,
      month: 10,
      payrollType: "M1",
      payrollDate: PAY_DATE,
      employeeContribution: 50,
      totalContribution: 50,
    }),
  recordId: (t) =>
    HolidayRecords.create({
      companyId: t.company._id,
      employeeId: t.employee._id,
      payrollId: t.id("payroll.payrollId"),
      day: "2026-11-02",
      from: "2026-11-02",
      to: "2026-11-06",
    }),
  importId: hoursImport,
  "/company-transfers/carried/:batchId": async (t) => {
    const company = await makeCompany({ agentId: t.agentId, teamID: t.company.teamID });
    const carriedOver = { transferId: new Types.ObjectId(), at: new Date() };
    return (await makePayRun(company, { payDate: PAY_DATE, payrolls: [], carriedOver })).run;
  },
  linkId: (t) => makeLink({ companyId: t.company._id, role: "viewer" }),
  "/requests/:id": (t) => makeRequest(t.company, { subject: t.word }),
  "requests.payrollId": (t) => t.id("payroll.payrollId"),
  "/chat/clients/:id": (t) =>
    ChatConversations.create({
      tenantId: t.agentId,
      companyId: t.company._id,
      kind: "client_employer",
      key: `client-co:${t.company.id}:${t.agentId.toHexString()}`,
    }),
  includeEmployeeId: (t) => t.employee,
  fromEmployeeId: (t) => t.employee,
  includeCompanyId: (t) => t.company,
  mappingId: (t) =>
    TimesheetMappings.create({
      companyId: t.company._id,
      name: t.word,
      headerSignature: "a",
      layout: "shift",
    }),
};

/** Hidden from other accounts. What the account's own team may see is tested by each feature. */
export const ACCOUNT_FIXTURES: Fixtures = {
  "/team/member/:memberId": async (t) =>
    makeTeamMember({
      agentId: t.agentId,
      employeeId: (await makeEmployee(t.company, { firstName: t.word }))._id,
    }),
  memberId: (t) => t.id("/team/member/:memberId"),
  fromMemberId: (t) => t.id("memberId"),
  toMemberId: (t) => makeTeamMember({ agentId: t.agentId }),
  transferTo: (t) => t.id("toMemberId"),
  membersCompany: (t) =>
    makeCompany({ agentId: t.agentId, teamID: new Types.ObjectId(t.id("memberId")) }),
  teamId: (t) => t.id("memberId"),
  userId: (t) => t.id("memberId"),
  targetId: (t) => t.id("memberId"),
  "/company-transfers/:id": (t) => transfer(t, "from", {}),
  draftTransfer: (t) => transfer(t, "from", { status: "draft", ...AWAITS_FROM_AGENT }),
  incomingTransfer: (t) => transfer(t, "to", {}),
  directorTransfer: (t) => transfer(t, "from", { flow: "director", ...AWAITS_FROM_AGENT }),
  approvedTransfer: (t) => transfer(t, "from", { status: "approved" }),
  completedTransfer: (t) =>
    transfer(t, "to", {
      status: "completed",
      open: false,
      revertibleUntil: new Date("2100-01-01"),
    }),
  agentCode: async () =>
    (await makeUser({ agentCode: makeAgentCode(randomBytes(CODE_BYTES)) })).agentCode,
  "/company-archive/:companyId": async (t) => {
    const company = await makeCompany({ agentId: (await makeUser())._id, companyName: t.word });
    await makeEmployee(company, { firstName: t.word });
    await CompanyArchiveAccess.create({
      companyId: company._id,
      agentId: t.agentId,
      transferId: new Types.ObjectId(),
      upTo: new Date(),
      until: "2028-04-05",
    });
    return company;
  },
  // The platform's own; `startMain` makes them.
  moduleId: () => Modules.findOne().exec(),
  "/dashboard/poll/:id": () => DashboardPolls.findOne().exec(),
  "/announcements/:id": () => Announcements.findOne().exec(),
  "/notifications/:id": (t) =>
    Notifications.create({
      agentId: t.agentId,
      audience: "user",
      recipientId: t.agentId,
      recipientType: "agent",
      channel: "team.company_status",
      code: "company_enabled_by_team",
      params: { companyName: t.word },
      dedupeKey: t.word,
    }),
  "/emails/:id": (t) =>
    EmailOutbox.create({
      to: [{ email: "client@example.com" }],
      agentId: t.agentId,
      subject: t.word,
      source: "sweep",
    }),
  payRunDocId: (t) =>
    PayRunDocuments.create({
      batch: new Types.ObjectId(),
      company: t.company._id,
      agentId: t.agentId,
      title: t.word,
      html: t.word,
    }),
  templateId: (t) =>
    EmailTemplates.create({ ...owned(t), title: t.word, subject: t.word, body: t.word }),
  "/email-templates/:id": (t) => t.id("templateId"),
  "/documents/:id": (t) =>
    Documents.create({ ...owned(t), title: t.word, sharedWith: [sharedWith(t)] }),
  documentId: (t) => t.id("/documents/:id"),
  clientsDocument: (t) => Documents.create({ ...owned(t), title: t.word, company: t.company._id }),
  "/folders/:id": (t) =>
    DocumentFolders.create({ ...owned(t), name: t.word, sharedWith: [sharedWith(t)] }),
  "/files/:id": (t) =>
    Files.create({
      ...owned(t),
      pool: "pool",
      originalName: t.word,
      key: t.word,
      status: "uploaded",
      company: t.company._id,
      sharedWith: [{ targetType: "team", targetId: t.id("toMemberId"), targetName: t.word }],
    }),
  fileId: (t) => t.id("/files/:id"),
  "/file-folders/:id": (t) => FileFolders.create({ ...owned(t), name: t.word }),
  folderId: (t) => t.id("/file-folders/:id"),
  "/chat/conversations/:id": (t) =>
    ChatConversations.create({
      tenantId: t.agentId,
      kind: "team",
      key: `team:${t.agentId.toHexString()}`,
    }),
  "/chat/messages/:id": (t) =>
    ChatMessages.create({
      conversationId: t.id("/chat/conversations/:id"),
      tenantId: t.agentId,
      seq: 0,
      senderId: t.agentId,
      text: t.word,
    }),
  "/tasks/:id": (t) =>
    Tasks.create({ ...owned(t), title: t.word, comments: [{ ...authored(t), text: t.word }] }),
  commentId: async (t) => (await Tasks.findById(t.id("/tasks/:id")))?.comments[0],
  "/events/:id": (t) =>
    Events.create({
      ...owned(t),
      title: t.word,
      startDate: PAY_DATE,
      notes: [{ ...authored(t), note: t.word }],
    }),
  "/events/:id/notes/:noteId": async (t) => (await Events.findById(t.id("/events/:id")))?.notes[0],
  "/notes/:id": (t) => Notes.create({ ownerId: t.agentId, ownerType: "agent", title: t.word }),
  "/support/tickets/:id": (t) =>
    SupportTickets.create({ ...owned(t), subject: t.word, description: t.word }),
};
