/** A person's roles and companies. They follow from the account's links; the account itself has none. */
import type { AccountRoles } from "@quorvex/contracts/api/mobile/auth";
import type { AccountLink, CompanyEntry, LinkedEmployee } from "@quorvex/contracts/api/mobile/me";
import { LISTED_LINK_STATUSES } from "@quorvex/contracts/phoneAccess";
import { toYmd } from "@quorvex/rules/calendar/days";
import { leftLongerAgoThan } from "@quorvex/rules/phone/mobilePolicy";
import type { Types } from "mongoose";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { Employees } from "../../../records/workforce/employees.ts";

const instantOf = (date: Date | string | null | undefined): string | null =>
  date ? new Date(date).toISOString() : null;

/** By company id. A failed read gives no names, so that the caller's answer is still given. */
export async function companyNames(links: readonly MobileLink[]): Promise<Map<string, string>> {
  const ids = links.map(({ companyId }) => companyId);
  const companies = await companyReadModel()
    .find({ _id: { $in: ids } })
    .select("companyName")
    .lean()
    .catch(logged("mobile account", "company names not read:", []));
  return new Map(companies.map(({ _id, companyName }) => [String(_id), companyName ?? ""]));
}

/** Somebody who works their notice is still an active employee. */
async function linkedEmployees(ids: Types.ObjectId[]): Promise<Map<string, LinkedEmployee>> {
  const today = clock.today();
  const employees = await Employees.find({ _id: { $in: ids } })
    .select("firstName lastName jobTitle payrollId dateStarted leavingDetails.dateOfLeaving")
    .lean()
    .catch(logged("mobile account", "employees not read:", []));
  return new Map(
    employees.map(
      ({
        _id,
        firstName,
        lastName,
        jobTitle = "",
        payrollId = "",
        dateStarted,
        leavingDetails,
      }) => {
        const end = instantOf(leavingDetails?.dateOfLeaving);
        return [
          String(_id),
          {
            firstName,
            lastName,
            jobTitle,
            payrollId,
            start: instantOf(dateStarted),
            end,
            state: leftLongerAgoThan(0, toYmd(end), today) ? "left" : "active",
          },
        ];
      },
    ),
  );
}

/** The link that the app opens first. `links` must be newest first. */
export function pickDefault<Link extends Pick<MobileLink, "kind" | "status">>(
  links: readonly Link[],
): Link | null {
  const active = links.filter(({ status }) => status === "active");
  return active.find(({ kind }) => kind === "employee") ?? active[0] ?? links[0] ?? null;
}

function employerFields({ role, permissions = [] }: MobileLink) {
  return { role: role ?? null, ...(role === "viewer" && { permissions }) };
}

export async function listForAccount(
  accountId: AnyId,
): Promise<{ links: AccountLink[]; defaultLinkId: string | null }> {
  const stored = await MobileLinks.find({ accountId, status: { $in: LISTED_LINK_STATUSES } })
    .sort({ linkedAt: -1, createdAt: -1 })
    .lean();
  const [names, employees] = await Promise.all([
    companyNames(stored),
    linkedEmployees(stored.flatMap(({ employeeId }) => employeeId ?? [])),
  ]);
  const defaultLink = pickDefault(stored);
  const links = stored.map((link) => ({
    linkId: String(link._id),
    kind: link.kind,
    status: link.status,
    company: { id: String(link.companyId), name: names.get(String(link.companyId)) ?? "" },
    isDefault: link === defaultLink,
    ...(link.kind === "employer"
      ? employerFields(link)
      : { employee: employees.get(String(link.employeeId)) ?? null }),
  }));
  return { links, defaultLinkId: defaultLink && String(defaultLink._id) };
}

/** Somebody who was hired again still works there. A record that can't be read doesn't count as a leaver's. */
function sectionOf(links: readonly AccountLink[]): CompanyEntry["section"] {
  const jobs = links.filter(({ kind }) => kind === "employee");
  const hasLeft = jobs.length > 0 && jobs.every(({ employee }) => employee?.state === "left");
  const isEmployer = links.some(({ kind, status }) => kind === "employer" && status === "active");
  return hasLeft && !isEmployer ? "previous" : "current";
}

/** One entry for each company, in the order in which the companies first occur. */
export function companyEntries(links: readonly AccountLink[]): CompanyEntry[] {
  const names = new Map(links.map(({ company }) => [company.id, company.name]));
  return [...names].map(([companyId, name]) => {
    const own = links.filter(({ company }) => company.id === companyId);
    const roles = own.map(({ kind, linkId, role }) => ({ kind, linkId, ...(role && { role }) }));
    return { companyId, name, section: sectionOf(own), roles };
  });
}

/** An Owner who waits for an administrator's approval already counts as an employer. */
export async function rolesFor(accountId: AnyId): Promise<AccountRoles> {
  const links = await MobileLinks.find({ accountId, status: { $in: ["active", "pending_admin"] } })
    .select("kind status")
    .lean();
  return {
    employee: links.some(({ kind, status }) => kind === "employee" && status === "active"),
    employer: links.some(({ kind }) => kind === "employer"),
  };
}
