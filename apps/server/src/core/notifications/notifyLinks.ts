/** Phone notifications for everybody who is linked to an employee record or a company. These never throw. */
import type { QueryFilter } from "mongoose";
import { codeOf, type Log, logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { type MobileLink, MobileLinks } from "../../records/phone/mobileLinks.ts";
import { notifyMobile, type PhoneNotice } from "./notifyMobile.ts";

export type LinkNotice = Omit<PhoneNotice, "accountIds" | "linkIds" | "linkId" | "role">;

/**
 * Notifies the account of each active link that matches. Each notification names its receiver's own link.
 * Returns the number of links, or 0 after a failure.
 */
export async function notifyLinks(
  filter: QueryFilter<MobileLink>,
  notice: LinkNotice,
  log: Log = logFor("mobile notify"),
  failure = "notify failed:",
): Promise<number> {
  try {
    const links = await MobileLinks.find({ ...filter, status: "active" })
      .select("accountId kind")
      .lean();
    for (const { _id, accountId, kind } of links) {
      await notifyMobile({ ...notice, accountIds: [accountId], linkId: _id, role: kind });
    }
    return links.length;
  } catch (error) {
    log.error(`${failure} ${codeOf(error)}`);
    return 0;
  }
}

export function notifyEmployee(employeeId: AnyId, notice: LinkNotice, log?: Log): Promise<number> {
  return notifyLinks({ kind: "employee", employeeId }, notice, log);
}

/** The company's Owners, and its Viewers who hold the key of the notification's type. */
export function notifyEmployers(companyId: AnyId, notice: LinkNotice): Promise<number> {
  return notifyLinks({ kind: "employer", companyId }, notice);
}
