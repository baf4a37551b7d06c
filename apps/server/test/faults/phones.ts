/** Employees with the phone app, and the check that each of their payslips is published once. */
import { randomUUID } from "node:crypto";
import { signedPounds } from "@quorvex/rules/payslip/payslipFormats";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { getOrCreateDevice, startSession } from "../../src/phone/api/accounts/devices.ts";
import { groupBy } from "../../src/platform/groupBy.ts";
import { hashPassword } from "../../src/platform/passwordHash.ts";
import { PayrollBatches } from "../../src/records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../src/records/payRuns/payrolls.ts";
import { MobileNotifications } from "../../src/records/phone/mobileNotifications.ts";
import { PayslipPublications } from "../../src/records/phone/payslipPublications.ts";
import type { Answer, Caller } from "../httpCaller.ts";
import { PASSWORD } from "../people.ts";
import { makeLink, makePhoneAccount } from "../phone.ts";
import { dataOf } from "../transfers.ts";
import type { TroubledSystem } from "./troubledSystem.ts";

/**
 * Compares three views of the same payments: the payrolls of accepted runs, the stored
 * publications and notifications, and what a signed-in app is told. Both findings functions start
 * from `acceptedPayrolls` and return sentences, so an empty array means that nothing differs.
 * `payslipFindings` reads the database directly, while `phoneFindings` asks the API through phones
 * that `phoneOf` made beforehand. `signInWithCode` stands apart and takes the whole login route
 * over HTTP.
 */
export interface Phone {
  employeeId: Types.ObjectId;
  /** The net pay of each payslip that the app lists. */
  listedNetPay(call: Caller): Promise<number[]>;
}

/** Links the employee to a new account that is signed in. */
export async function phoneOf(
  companyId: Types.ObjectId,
  employeeId: Types.ObjectId,
): Promise<Phone> {
  const account = await makePhoneAccount();
  const link = await makeLink({ accountId: account._id, companyId, employeeId });
  // The device and session come straight from the server's own functions, so no login request and
  // no mailed code is needed here.
  const device = await getOrCreateDevice(account._id, { installId: randomUUID() });
  const { accessToken: token } = await startSession(account, device);
  return {
    employeeId,
    // The token is the one from `phoneOf` and is not renewed, so a phone can list payslips only
    // while that session is valid.
    async listedNetPay(call) {
      const path = `/v1/employments/${idText(link._id)}/payslips`;
      const { items } = dataOf(await call("GET", path, { token })) as { items: { net: number }[] };
      return items.map(({ net }) => net);
    },
  };
}

/** Signs in on an unknown device, which takes a mailed code. Returns the last response. */
export async function signInWithCode(
  call: Caller,
  { mail }: Pick<TroubledSystem, "mail">,
): Promise<Answer> {
  const passwordHash = await hashPassword(PASSWORD);
  const { email = "" } = await makePhoneAccount({ passwordHash, lastLoginAt: new Date() });
  const device = { installId: randomUUID(), platform: "ios" };
  const login = { email, password: PASSWORD, device };
  const { challengeId } = dataOf(await call("POST", "/v1/auth/login", { body: login }));
  // The mails are read once, without waiting, so the code must have been caught by the time the
  // login is answered.
  const text = mail.messages().find(({ to }) => to.includes(email))?.text ?? "";
  // Six digits count only between white space or the ends of the text: "code 123456" matches,
  // "1234567" and "123456." do not. Without a match the request still goes out, and its answer
  // shows the failure.
  const code = /(?<=^|\s)\d{6}(?=\s|$)/u.exec(text)?.[0];
  return call("POST", "/v1/auth/device/verify", { body: { challengeId, code } });
}

async function acceptedPayrolls() {
  const runIds = await PayrollBatches.distinct("_id", { submissionStatus: "accepted" });
  return Payrolls.find({ batchId: { $in: runIds.map(String) } })
    .select("employee netSalary publishedAt")
    .lean();
}

/** Each payroll of an accepted run has one version with its page, and no other payroll has any. */
export async function payslipFindings(): Promise<string[]> {
  const payrolls = await acceptedPayrolls();
  // Both collections are read whole, after the payrolls. A run accepted and published between the
  // reads would look like one that was never accepted, so publishing must have come to rest first.
  const [publications, notifications] = await Promise.all([
    PayslipPublications.find().lean(),
    MobileNotifications.find({ refKind: "publication" }).lean(),
  ]);
  const versionsOf = groupBy(publications, ({ payrollId }) => idText(payrollId));
  const noticesOf = groupBy(notifications, ({ refId }) => idText(refId));
  const accepted = new Set(payrolls.map(({ _id }) => idText(_id)));

  // Gives only the first problem, or null. The order matters: the later checks need exactly one
  // version.
  const problemOf = ({ _id, netSalary = 0, publishedAt }: (typeof payrolls)[number]) => {
    const versions = versionsOf.get(idText(_id)) ?? [];
    const [version] = versions;
    if (!version || versions.length > 1) return `is published ${versions.length} times`;
    if (!publishedAt) return "is not marked as published";
    if (version.summary.net !== netSalary) return "is published with another net pay";
    if (!version.html?.includes(signedPounds(netSalary))) return "is published without its page";
    // A crash right after the publication may lose the notification, but must not repeat it.
    return (noticesOf.get(idText(version._id)) ?? []).length > 1 ? "is announced twice" : null;
  };
  // With no accepted run there would be nothing to compare and the check would pass, so that is a
  // finding itself.
  return [
    ...(payrolls.length === 0 ? ["no run was accepted"] : []),
    ...payrolls.flatMap((payroll) => {
      const problem = problemOf(payroll);
      return problem ? [`payroll ${idText(payroll._id)} ${problem}`] : [];
    }),
    ...[...versionsOf.keys()]
      .filter((id) => !accepted.has(id))
      .map((id) => `payroll ${id} is published, but is in no accepted run`),
  ];
}

/**
 * Sorts by number, as the default order would put 1000 before 200. Repeats stay: "500, 500"
 * differs from "500".
 */
const ascending = (amounts: readonly number[]) => amounts.toSorted((a, b) => a - b).join(", ");

/** Each phone lists exactly its employee's accepted payments. */
export async function phoneFindings(phones: readonly Phone[], call: Caller): Promise<string[]> {
  const payrollsOf = groupBy(await acceptedPayrolls(), ({ employee }) => idText(employee));
  const findings = phones.map(async (phone) => {
    const id = idText(phone.employeeId);
    // An employee without an accepted payroll gives an empty text, so the phone must list nothing.
    const paid = ascending((payrollsOf.get(id) ?? []).map(({ netSalary = 0 }) => netSalary));
    const listed = ascending(await phone.listedNetPay(call));
    return listed === paid ? [] : [`${id} was paid [${paid}], and the phone lists [${listed}]`];
  });
  return (await Promise.all(findings)).flat();
}
