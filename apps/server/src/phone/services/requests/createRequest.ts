/** Opens a service request from the phone app. */
import type { WrittenRequest } from "@quorvex/contracts/api/mobile/requests";
import type { FieldErrors } from "@quorvex/contracts/requestPayloads";
import {
  EMPLOYEE_KINDS,
  EMPLOYER_KINDS,
  type RequestKind,
  REQUEST_LIMITS,
} from "@quorvex/contracts/serviceRequest";
import { payloadOf, reminderTime } from "@quorvex/rules/phone/mobilePolicy";
import { validate } from "@quorvex/rules/phone/mobileRequestSchemas";
import { oneOf } from "../../../platform/oneOf.ts";
import { sendIdOf } from "../../../office/shared/sentOnce.ts";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { PayslipPublications } from "../../../records/phone/payslipPublications.ts";
import { type ServiceRequest, ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { NOT_FOUND, PhoneError } from "../phoneError.ts";
import { resolveAttachments } from "./attachments.ts";
import { tellDesktop } from "./notices.ts";
import { withFreshReference } from "./reference.ts";
import { BAD_KIND, invalidFields } from "./refusals.ts";
import { scheduleReminder } from "./reminders.ts";
import { assertMayAct, assertNotLongGone, scopeFor } from "./scope.ts";
import { clientView } from "./views.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

/**
 * The ids by which a request can point at a stored record; both sides of the app fill the same
 * set, by different rules.
 */
type SubjectField = "employeeId" | "batchId" | "payrollId" | "publicationId";
/** The records that a request is about. */
type Subjects = Partial<Record<SubjectField, AnyId>>;

/** Apart from the link, everything is as the phone sent it. */
export interface NewRequest extends Partial<
  Record<SubjectField | "kind" | "subject" | "payload" | "attachmentIds" | "clientId", unknown>
> {
  /**
   * A missing link is a normal case here: `findRepeated` answers null for it, and `createRequest`
   * refuses it with NOT_FOUND.
   */
  link: MobileLink | null | undefined;
}

/**
 * Id and company are matched in one query, so a record of another company gives the same answer as
 * one that doesn't exist. The company's field name differs between the models: `companyId` for
 * employees, `company` for the two payroll ones.
 */
const IS_OF_COMPANY = {
  employeeId: (_id: string, companyId: AnyId) => Employees.exists({ _id, companyId }),
  batchId: (_id: string, company: AnyId) => PayrollBatches.exists({ _id, company }),
  payrollId: (_id: string, company: AnyId) => Payrolls.exists({ _id, company }),
};

/** An employee's request is always about that employee, whatever ids the phone sends. */
async function employeeSubjects(
  { employeeId, companyId }: MobileLink,
  kind: RequestKind,
  publicationId: unknown,
): Promise<Subjects> {
  // For the other kinds a `publicationId` from the phone is dropped without an error.
  if (kind !== "payslip_query") return { employeeId };
  if (!isRecordId(publicationId)) throw invalidFields({ publicationId: "required" });
  // The filter takes employee and company from the link, so a payslip published to a colleague
  // isn't found. The payroll and batch ids then come from the stored publication and not from the
  // phone.
  const payslip = await PayslipPublications.findOne({ _id: publicationId, employeeId, companyId })
    .select("payrollId batchId")
    .lean();
  if (!payslip) throw new PhoneError(NOT_FOUND);
  return { employeeId, publicationId, payrollId: payslip.payrollId, batchId: payslip.batchId };
}

/** A value that is no id at all is ignored; an id of another company is refused. */
async function employerSubjects(
  { companyId }: MobileLink,
  kind: RequestKind,
  input: NewRequest,
): Promise<Subjects> {
  const subjects: Subjects = {};
  // Errors are collected over all three fields, so that the phone learns of every bad id in one
  // answer.
  const errors: FieldErrors = {};
  for (const field of ["employeeId", "batchId", "payrollId"] as const) {
    const id = input[field];
    if (!isRecordId(id)) continue;
    // Set before the check on purpose: a leaver request with another company's `employeeId` keeps
    // the error "invalid", because the test for a missing employee below sees an id. The throw
    // after it keeps the refused id from being returned.
    subjects[field] = id;
    if (!(await IS_OF_COMPANY[field](id, companyId))) errors[field] = "invalid";
  }
  if ((kind === "leaver" || kind === "change") && !subjects.employeeId)
    errors["employeeId"] = "required";
  if (Object.keys(errors).length > 0) throw invalidFields(errors);
  return subjects;
}

/** What an earlier send with the same `clientId` has stored. */
async function findSent({ link, clientId }: NewRequest): Promise<ServiceRequest | null> {
  // Without a link or a usable send id nothing can be recognised as a repeat, and the result is
  // null without a query.
  const sent = link && sendIdOf(clientId);
  return sent
    ? ServiceRequests.findOne({
        $and: [scopeFor({ link }), { linkId: link._id, clientId: sent }],
      }).lean()
    : null;
}

/** Null for a request that wasn't sent before. */
export async function findRepeated(input: NewRequest): Promise<WrittenRequest | null> {
  const sent = await findSent(input);
  return sent && input.link ? { request: clientView(sent, input.link), isRepeat: true } : null;
}

/**
 * Runs every check and lookup before the insert, so a refused request stores no record and sends
 * no notice. It doesn't look for an earlier send first: a repeat must pass the same checks, and is
 * recognised only when its insert fails on a duplicate key. A caller that wants repeats answered
 * before the checks has to call `findRepeated` itself.
 */
export async function createRequest(input: NewRequest): Promise<WrittenRequest> {
  const { link } = input;
  if (!link) throw new PhoneError(NOT_FOUND);
  // The link decides which list applies, so a kind meant for the other side is refused like an
  // unknown one.
  const kind = oneOf<RequestKind>(
    link.kind === "employee" ? EMPLOYEE_KINDS : EMPLOYER_KINDS,
    input.kind,
  );
  if (!kind) throw new PhoneError(BAD_KIND);
  assertMayAct(link, kind);
  await assertNotLongGone(link);
  const checked = validate(kind, input.payload);
  if (!checked.ok) throw invalidFields(checked.fields);
  // The company's agent is copied onto the request, where `desktopScope` filters by it and
  // `changeRequest` compares it.
  const company = await companyReadModel().findById(link.companyId).select("agentId").lean();
  if (!company) throw new PhoneError(NOT_FOUND);

  // Built once, outside the callback below, so that drawing another reference repeats only the
  // insert and not the lookups or the attachments.
  const fields = {
    source: link.kind,
    kind,
    companyId: link.companyId,
    agentId: company.agentId,
    accountId: link.accountId,
    linkId: link._id,
    clientId: sendIdOf(input.clientId),
    ...(await (link.kind === "employee"
      ? employeeSubjects(link, kind, input.publicationId)
      : employerSubjects(link, kind, input))),
    subject: trimmed(input.subject)?.slice(0, REQUEST_LIMITS.subject),
    category: payloadOf({ kind, payload: checked.value }, "payslip_query")?.category,
    payload: checked.value,
    attachments: await resolveAttachments(link, input.attachmentIds),
    remindAt: reminderTime(new Date()),
  };
  // Set from inside the callback, because `withFreshReference` hands back a request without saying
  // whether it is new or from an earlier send.
  let repeated: ServiceRequest | null = null;
  const request = await withFreshReference(async (ref) => {
    try {
      return (await ServiceRequests.create({ ...fields, ref })).toObject();
    } catch (error) {
      // Two sends of one request can arrive at the same moment.
      repeated = isDuplicateKey(error) ? await findSent(input) : null;
      // With no earlier send to explain it, a duplicate key goes back to `withFreshReference`,
      // which draws another number and calls this again. Other errors pass straight through it.
      // Returning the earlier request instead ends the attempts.
      if (!repeated) throw error;
      return repeated;
    }
  });
  // A repeat leaves before the notice and the reminder, which belong to the send that was stored.
  if (repeated) return { request: clientView(request, link), isRepeat: true };
  void tellDesktop(request, "request.new");
  scheduleReminder(request);
  return { request: clientView(request, link) };
}
