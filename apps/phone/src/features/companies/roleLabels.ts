import type { AccountLink, CompanyEntry } from "@quorvex/contracts/api/mobile/me";
import type { Translator } from "../../i18n/translate";
import { formatDate } from "../../lib/format";

type RoleEntry = CompanyEntry["roles"][number];

export function roleLabel({ kind, role }: RoleEntry, t: Translator): string {
  if (kind !== "employer") return t("profile.employeeRole");
  return t(role === "viewer" ? "profile.viewer" : "profile.owner");
}

const nameOf = (link: AccountLink): string | undefined =>
  link.employee?.firstName.trim().toUpperCase();

/** Jobs at one company are told apart by whose they are, or else by when they began or ended. */
export function choiceLabel(
  entry: RoleEntry,
  roles: readonly RoleEntry[],
  links: readonly AccountLink[],
  t: Translator,
): string {
  const jobs = links.filter(
    ({ kind, linkId }) => kind === "employee" && roles.some((role) => role.linkId === linkId),
  );
  const own = jobs.find(({ linkId }) => linkId === entry.linkId);
  if (!own?.employee || jobs.length === 1) return roleLabel(entry, t);
  const { firstName, start, end } = own.employee;
  if (jobs.every((job) => job === own || nameOf(job) !== nameOf(own))) return firstName;
  const month = formatDate(end ?? start, { day: undefined });
  if (!month) return roleLabel(entry, t);
  return t(end ? "profile.jobUntil" : "profile.jobSince", { month });
}
