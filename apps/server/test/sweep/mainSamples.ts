/** Values for the main API's routes whose generated request would be refused before most fields are read. */
import { MESSAGE_PAGE } from "@quorvex/contracts/chat";
import { cursorOf } from "../../src/office/timeIdCursor.ts";
import { PASSWORD } from "../people.ts";
import { UNKNOWN_ID } from "./requests.ts";
import type { Sample } from "./sweep.ts";
import { HOURS_MAPPING, TODAY } from "./mainFixtures.ts";

/**
 * Goes out as `newPassword` in the change, reset and mailed-link samples, and as the password of
 * the member in `team.addMember`. `auth.changePassword` sends it beside PASSWORD as the current
 * one, so the two have to stay different for that request to mean a change.
 */
const NEW_PASSWORD = "eight green ledgers";
/**
 * The base of three employee samples. `employees.create` and `employees.bulkImport` add the
 * payroll ID "N1" to a copy, while `employees.previewImport` sends it without one. The pay fields
 * belong together: `salaryType` "fixed" goes with `fixedSalary`, so a change to one needs the
 * other. The address holds a line break, so these requests also carry text of more than one line.
 */
const PERSON = {
  firstName: "Nia",
  lastName: "Cole",
  dateOfBirth: "1990-01-01",
  gender: "female",
  payrollType: "M1",
  dateStarted: "2026-10-01",
  fullAddress: "Flat 2\n9 Mill Lane",
  city: "Leeds",
  postcode: "LS1 1AA",
  salaryType: "fixed",
  fixedSalary: 30_000,
  hoursBand: "D",
};
/**
 * One object serves three routes: `payrollIds.preview` and `payrollIds.setSettings` wrap it in
 * `settings`, and `payrollIds.setDefaults` wraps it in `defaults`. A change here reaches all of
 * them.
 */
const NUMBERING = { format: "numbers", digits: 3, separator: "" };
/**
 * Sent by five statutory pay samples, each under the field name of its own kind of leave. Sick pay
 * can't share it, because its body is built from qualifying days and absences instead of one start
 * date.
 */
const LEAVE = { status: true, startDate: "2026-11-02", relevantDate: "2026-11-02", manualAwe: 500 };
/**
 * The header of the CSV that `holiday.importHistory` sends, and its order fixes what each cell of
 * the row means. The row `U1,,2026-01-04,30,450,0,` has six commas and so seven cells, one for
 * each column: payroll ID U1, no NINO, the week starting 4 January 2026, 30 hours, pay of 450, no
 * commission or overtime, and an empty last cell. A column added or moved here needs the same
 * change in that row.
 */
const HISTORY_COLUMNS = "Payroll ID,NINO,Week starting,Hours,Pay,Commission and overtime,Excluded";
/**
 * Sent under `carBenefits`. The dates have to make sense together: the car is registered in 2024,
 * before it becomes available on 6 April 2026, the first day of the 2026-27 UK tax year. The van
 * sample starts on the same day.
 */
const CAR = {
  carID: "AB12CDE",
  carMake: "Saloon",
  carFirstRegd: "2024-01-01",
  carCO2: 120,
  carFuelType: "A",
  carPrice: 20_000,
  carAvailFrom: "2026-04-06",
};

/**
 * The body of the six `emails.send...Share` samples. The P45 and P60 ones go through
 * `withPaidLeaver`, which adds the employee's id to a copy, and the P60 one adds a tax year too.
 * `publicLinks.create` borrows `protection` alone, so a change to that part also alters a request
 * that sends no mail. Here `to`, `cc` and `bcc` are single objects, unlike the lists in
 * `emails.sendFromTemplate`.
 */
const SHARE = {
  subject: "Your document",
  body: "<p>It is attached.</p>",
  to: { email: "client@example.com" },
  cc: { email: "copy@example.com" },
  bcc: { email: "copy@example.com" },
  delivery: "link",
  protection: { type: "code", code: "OTTER7734X" },
};
/**
 * Used for saving the settings, not for trying them out: mainTarget.ts lists
 * `mailSettings.verifySmtp` among the refusals because it would connect. The host is under
 * example.com, a domain reserved for examples.
 */
const SMTP = { host: "mail.example.com", port: 587, fromEmail: "pay@example.com", replyTo: "" };

/**
 * For a body that needs no fixture. The object is built once, when the module loads, and each call
 * hands out that same object, so whoever receives it must not alter it. A body that needs an id
 * has to be written as `(ids) => ...`, since the ids don't exist until the fixtures have been
 * made.
 */
const withBody =
  (body: Record<string, unknown>): Sample =>
  () => ({ body });
/**
 * The query counterpart of `withBody`, with its values also fixed at load. That suits
 * `notifications.sync?since`, whose cursor is at the start of 1970 and so lies before whatever the
 * fixtures make.
 */
const withQuery =
  (query: Record<string, unknown>): Sample =>
  () => ({ query });
/**
 * Written out instead of using `withQuery` so that `new Date()` runs when the sample is called.
 * Taken at load, the time would be earlier than the fixtures, and a page of what came before it
 * would leave them out.
 */
const beforeNow: Sample = () => ({ query: { before: cursorOf(new Date(), UNKNOWN_ID) } });

/** With the token of a link that was mailed. */
const withLink =
  (key: "confirmToken" | "resetToken"): Sample =>
  (ids) => ({ body: { token: ids[key], newPassword: NEW_PASSWORD } });

/** For the employee that the fixture `key` makes. */
const withEmployee =
  (key: string, body?: Record<string, unknown>): Sample =>
  (ids) => ({ params: { id: ids[key], employeeId: ids[key] }, ...(body && { body }) });

/** The person with whom the fixtures are shared. */
const withSharee: Sample = (ids) => ({
  params: { userId: ids["toMemberId"], targetId: ids["toMemberId"] },
});

/** A tax form needs somebody who was paid last year and has left since. */
const withPaidLeaver =
  (body: Record<string, unknown>): Sample =>
  (ids) => ({
    params: { id: ids["paidLeaver"] },
    body: { ...body, employeeId: ids["paidLeaver"] },
  });

/** For the transfer that the fixture `key` makes. */
const withTransfer =
  (key: string, body: Record<string, unknown> = {}): Sample =>
  (ids) => ({ params: { id: ids[key] }, body });

/**
 * Keyed by route name. A key with a `?` is about one query field: `events.list?from` sends just
 * `from`, and `events.list?to` just `to`. What is supplied may be another field that the request
 * needs, as `notes.list?employeeId` supplies `companyId`. The names read from `ids` must match
 * fixture keys, because a misspelt one gives undefined and no error here. Ids are text, so
 * `newPayments` holds a list as JSON, and `payroll.createRun` parses it, falling back to an empty
 * list.
 */
export const MAIN_SAMPLES: Readonly<Record<string, Sample>> = {
  "auth.register": withBody({ email: "new@example.com", password: PASSWORD }),
  "auth.changePassword": withBody({ currentPassword: PASSWORD, newPassword: NEW_PASSWORD }),
  "auth.checkResetLink": withLink("resetToken"),
  "auth.resetPassword": withLink("resetToken"),
  "auth.checkEmailLink": withLink("confirmToken"),
  "auth.verifyEmail": withLink("confirmToken"),
  "taxConfig.ofYear": () => ({ params: { year: "26-27" } }),
  "team.addMember": withBody({ password: NEW_PASSWORD }),
  "team.moveCompanies": (ids) => ({
    body: { moves: [{ toMemberId: ids["toMemberId"], companyIds: [ids["membersCompany"]] }] },
  }),
  "companies.create": withBody({ companyName: "New Ltd", companyType: "private_limited" }),
  "mobileAccess.inviteEmployee": withBody({ channel: "letter", includeEmployeeIds: [] }),
  "mobileAccess.inviteContact": withBody({ email: "client@example.com", role: "viewer" }),
  "mobileAccess.putLinkPermissions": withBody({ expectedVersion: 0 }),
  "requests.update": withBody({ status: "in_progress" }),
  "payrollIds.preview": withBody({ settings: NUMBERING }),
  "payrollIds.setSettings": withBody({ settings: NUMBERING }),
  "payrollIds.setDefaults": withBody({ defaults: NUMBERING }),
  "payrollIds.change": withEmployee("unpaid", { newId: "N1" }),

  "employees.create": withBody({ ...PERSON, payrollId: "N1" }),
  "employees.bulkImport": withBody({ rows: [{ key: 1, payload: { ...PERSON, payrollId: "N1" } }] }),
  "employees.previewImport": withBody({ rows: [{ key: 1, payload: PERSON }] }),
  "employees.remove": withEmployee("unpaid"),
  "employees.approveRemoval": withEmployee("unpaid"),
  "employees.rejectRemoval": withEmployee("unpaid"),
  "employees.restore": withEmployee("removed"),
  "employees.cancelLeaver": withEmployee("leaver"),
  "employees.changePayFrequency": withEmployee("unpaid", { expectedRev: 0 }),
  "employees.setNiAggregation": withBody({ reason: "Separate payroll systems" }),
  "statutoryPay.maternity": withBody({ statutoryMaternityPay: LEAVE }),
  "statutoryPay.adoption": withBody({ statutoryAdoptionPay: LEAVE }),
  "statutoryPay.paternity": withBody({ statutoryPaternityPay: LEAVE }),
  "statutoryPay.neonatalCare": withBody({ statutoryNeonatalCarePay: LEAVE }),
  "statutoryPay.bereavement": withBody({ statutoryParentalBereavementPay: LEAVE }),
  "statutoryPay.sickPay": withBody({
    statutorySickPay: {
      qualifyingDays: [1, 2, 3],
      absences: [{ start: "2026-10-19", end: TODAY, manualAwe: 500 }],
    },
  }),
  "vehicles.saveCar": withBody({ carBenefits: CAR }),
  "vehicles.saveVans": withBody({ vans: [{ availFrom: "2026-04-06" }] }),
  "employeePensions.changeLumpSums": withEmployee("payee", {
    record: { type: "A", amount: 1_000, pensionStatus: "crystallised" },
  }),
  "employeePensions.changeFlexiblePayments": withEmployee("payee", {
    record: { type: "flexiblyAccessingPensionRights", taxablePayment: 1_000 },
  }),

  "payroll.createRun": (ids) => ({
    body: { paymentDate: TODAY, employees: JSON.parse(ids["newPayments"] ?? "[]") },
  }),
  "payroll.publish": (ids) => ({ params: { batchId: ids["acceptedRun"] } }),
  "payroll.resolveStuck": (ids) => ({
    params: { batchId: ids["stuckRun"] },
    body: { confirmNotReceived: true },
  }),
  "payroll.setLateReasons": (ids) => ({
    body: { reasons: [{ payrollId: ids["payroll.payrollId"], lateReason: "A" }] },
  }),
  "payroll.createLeaverFps": withEmployee("paidLeaver"),
  "holiday.importHistory": withBody({
    csv: `${HISTORY_COLUMNS}\nU1,,2026-01-04,30,450,0,`,
    apply: true,
  }),
  "holiday.putPlan": withBody({ plannedTo: null }),
  "timesheetImports.map": withBody(HOURS_MAPPING),
  "eps.create": withBody({
    taxYearStart: 2025,
    taxMonth: 12,
    empAllce: "yes",
    deMinimis: { Indust: true },
  }),
  "eps.submit": (ids) => ({ params: { epsId: ids["readyEps"] } }),
  "eps.resolveStuck": (ids) => ({
    params: { epsId: ids["stuckEps"] },
    body: { confirmNotReceived: true },
  }),
  "emails.sendFromTemplate": withBody({ to: [], cc: [], bcc: [] }),
  "emails.sendDocumentShare": withBody(SHARE),
  "emails.sendPayRunShare": withBody(SHARE),
  "emails.sendPayslipShare": withBody(SHARE),
  "emails.sendP45Share": withPaidLeaver(SHARE),
  "emails.sendP60Share": withPaidLeaver({ ...SHARE, taxYear: 2025 }),
  "emails.sendFileShare": withBody(SHARE),
  "dashboard.vote": withBody({ optionKeys: ["hours"] }),
  "dashboard.activity?before": beforeNow,
  "notifications.list?before": beforeNow,
  "notifications.sync?since": withQuery({ since: cursorOf(new Date(0), UNKNOWN_ID) }),
  "events.list?from": withQuery({ from: TODAY }),
  "events.list?to": withQuery({ to: TODAY }),
  "notes.list?employeeId": (ids) => ({ query: { companyId: ids["companyId"] } }),
  "chat.messages?limit": withQuery({ limit: MESSAGE_PAGE.max }),
  "chat.send": withBody({ text: "Good morning" }),
  "documents.unshare": withSharee,
  "libraryFolders.unshare": withSharee,
  "files.unshare": withSharee,
  "documents.setClientVisibility": (ids) => ({
    params: { id: ids["clientsDocument"] },
    body: { employer: true },
  }),
  "files.setClientVisibility": withBody({ employer: true }),
  "files.share": (ids) => ({
    body: { targets: [{ targetType: "team", targetId: ids["memberId"] }] },
  }),
  "publicLinks.create": (ids) => ({
    body: { resourceId: ids["documentId"], protection: SHARE.protection },
  }),
  "publicLinks.revoke": (ids) => ({
    params: { kind: "document", resourceId: ids["documentId"] },
  }),
  "companyTransfers.create": (ids) => ({
    body: { companyId: ids["membersCompany"], clientInstruction: true },
  }),
  "companyTransfers.claim": withBody({
    method: "refs",
    employerPayeRef: "999/ZZ1",
    accountsOfficeRef: "999PZ00000001",
    hmrcAuthorisedDeclared: true,
  }),
  "companyTransfers.complete": withTransfer("approvedTransfer"),
  "companyTransfers.submit": withTransfer("draftTransfer", { clientInstruction: true }),
  "companyTransfers.accept": withTransfer("incomingTransfer", { hmrcAuthorisedDeclared: true }),
  "companyTransfers.reject": withTransfer("incomingTransfer"),
  "companyTransfers.approve": withTransfer("directorTransfer"),
  "companyTransfers.setTodo": withTransfer("completedTransfer", { key: "hmrc_auth" }),
  "companyTransfers.revert": withTransfer("completedTransfer"),
  "mailSettings.saveSmtp": withBody(SMTP),
  "taxForms.getP60Data": () => ({ query: { taxYear: 2025 } }),
  "taxForms.generateP45": withPaidLeaver({}),
  "taxForms.generateP60": withPaidLeaver({ taxYear: 2025 }),
};
