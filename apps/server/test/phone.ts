/** Phone accounts, links and requests for tests. */
import type { MobileSettings } from "@quorvex/contracts/company";
import { Queue } from "bullmq";
import { Redis } from "ioredis";
import type { Types } from "mongoose";
import { PhoneError } from "../src/phone/services/phoneError.ts";
import { type MobileAccount, MobileAccounts } from "../src/records/phone/mobileAccounts.ts";
import { type MobileLink, MobileLinks } from "../src/records/phone/mobileLinks.ts";
import { MobileNotifications } from "../src/records/phone/mobileNotifications.ts";
import { type ServiceRequest, ServiceRequests } from "../src/records/phone/serviceRequests.ts";
import { CompanyTransfers } from "../src/records/transfers/companyTransfers.ts";
import { Companies, type CompanyRecord } from "../src/records/workforce/companies.ts";

/** Without this, a slow enqueue on a busy machine would be treated as a Redis outage. */
export const LONG_QUEUE_TIMEOUT = { MOBILE_QUEUE_ADD_TIMEOUT_MS: "60000" };

let made = 0;

export async function makePhoneAccount(
  fields: Partial<MobileAccount> = {},
): Promise<MobileAccount> {
  made += 1;
  const account = await MobileAccounts.create({
    email: `phone-${made}@example.com`,
    emailVerifiedAt: new Date(),
    ...fields,
  });
  return account.toObject();
}

/** An employee link if `employeeId` is given, else an Owner or Viewer link. By default it belongs to a new account. */
export async function makeLink(
  fields: Partial<MobileLink> & Pick<MobileLink, "companyId">,
): Promise<MobileLink> {
  const link = await MobileLinks.create({
    accountId: fields.accountId ?? (await makePhoneAccount())._id,
    ...(fields.employeeId ? { kind: "employee" } : { kind: "employer", role: "owner" }),
    ...fields,
  });
  return link.toObject();
}

/** An employer's open question, stored without notifying anybody. */
export async function makeRequest(
  { _id, agentId }: Pick<CompanyRecord, "_id" | "agentId">,
  fields: Partial<ServiceRequest> = {},
): Promise<ServiceRequest> {
  made += 1;
  const request = await ServiceRequests.create({
    ref: `RQ-0001-${String(made).padStart(4, "0")}`,
    source: "employer",
    kind: "question",
    companyId: _id,
    agentId,
    payload: { message: "When is payday?" },
    ...fields,
  });
  return request.toObject();
}

export async function switchAppsOn(
  { _id }: { _id: Types.ObjectId },
  switches: MobileSettings = {},
): Promise<void> {
  await Companies.updateOne(
    { _id },
    { $set: { mobileSettings: { employeeApp: true, employerApp: true, ...switches } } },
  );
}

/** Freezes the company's employer links until the returned function is called. */
export async function openTransferOf({
  _id,
}: {
  _id: Types.ObjectId;
}): Promise<() => Promise<unknown>> {
  const { insertedId } = await CompanyTransfers.collection.insertOne({
    companyId: _id,
    open: true,
  });
  return () => CompanyTransfers.deleteOne({ _id: insertedId });
}

/** The `PhoneError` that a service throws, flattened for matching. Fails when the call succeeds. */
export async function refusalOf(call: Promise<unknown>): Promise<Record<string, unknown>> {
  try {
    await call;
  } catch (error) {
    if (error instanceof PhoneError)
      return { status: error.status, code: error.code, ...error.extra };
    throw error;
  }
  throw new Error("the call was not refused");
}

/** The types of the notifications of a link's account, oldest first. */
export async function notifiedTypes({
  accountId,
}: Pick<MobileLink, "accountId">): Promise<string[]> {
  return (await MobileNotifications.find({ accountId }).sort({ _id: 1 }).lean()).map(
    ({ type }) => type,
  );
}

export async function queuedJobs(redisUrl: string, name: string) {
  const connection = new Redis(redisUrl);
  const jobs = await new Queue(name, { connection }).getJobs(["waiting", "delayed"]);
  connection.disconnect();
  return jobs.map(({ id, data, opts }) => ({ id, data: data as unknown, opts }));
}
