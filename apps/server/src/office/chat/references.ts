/** References to companies and employees. A message stores only ids; each viewer gets the names that they may see. */
import type { ChatRef, NamedRef, RefKind, ResolvedRef } from "@quorvex/contracts/chat";
import { idText } from "@quorvex/rules/rti/fieldText";
import { buildCompanyScopeFilter, checkCompanyAccess } from "../../core/access/companyAccess.ts";
import { fullName } from "../../core/audit/actor.ts";
import { containing, containingWords } from "../../platform/database/searchPattern.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { refKey } from "./chatInput.ts";
import type { ChatIdentity } from "./chatPeople.ts";

/**
 * `options` caps the choices returned, `companies` caps the ids that an employee search is given,
 * and `timeoutMs` is the time the database may spend on one picker query.
 */
const PICKER = { termLength: 60, options: 20, companies: 2_000, timeoutMs: 3_000 };

const idsOf = (refs: readonly ChatRef[], kind: RefKind) =>
  refs.filter((ref) => ref.kind === kind).map(({ id }) => id);

/**
 * The keys are strings because references carry their ids as strings, and a Map would not match an
 * ObjectId to one.
 */
const byId = <Row extends { _id: unknown }>(rows: readonly Row[]) =>
  new Map(rows.map((row) => [String(row._id), row]));

/** A deactivated company is inactive too, but has `disabledAt` and still resolves. */
function isRemoved({ status, disabledAt }: Pick<Company, "status" | "disabledAt">): boolean {
  return status === "inactive" && !disabledAt;
}

async function loadTargets(refs: readonly ChatRef[]) {
  // Employees are loaded first because their employers' ids are needed for the company query. One
  // query then covers both the companies referred to and the employers.
  const employeeIds = idsOf(refs, "employee");
  const employees =
    employeeIds.length > 0
      ? await Employees.find(
          { _id: { $in: employeeIds } },
          "companyId firstName lastName status deletedAt",
        ).lean()
      : [];
  // An employee without a usable company id adds nothing to the list.
  const employerIds = employees.flatMap(({ companyId }) => idText(companyId) || []);
  const companies = await Companies.find(
    { _id: { $in: [...idsOf(refs, "company"), ...employerIds] } },
    "agentId teamID companyName status disabledAt",
  ).lean();
  return { employees: byId(employees), companies: byId(companies) };
}

type Targets = Awaited<ReturnType<typeof loadTargets>>;

function companyIdOf({ kind, id }: ChatRef, { employees }: Targets): string {
  // An employee has no access rule of its own: its employer's id leads to the company by which
  // access is judged.
  return kind === "company" ? id : idText(employees.get(id)?.companyId);
}

/** Access is judged before removal, so a viewer without access can't tell that something was removed. */
function resolveRef(me: ChatIdentity, ref: ChatRef, targets: Targets): ResolvedRef {
  const company = targets.companies.get(companyIdOf(ref, targets));
  const employee = ref.kind === "employee" ? targets.employees.get(ref.id) : undefined;
  // With neither record there is nothing to judge access by, so every viewer gets the same answer.
  if (!company && !employee) return { ...ref, missing: true };
  // An employee whose company record is gone also lands here: the employee exists, but no company
  // can grant access to it.
  if (!company || !checkCompanyAccess(company, me.userId, me.role)) return { ...ref, locked: true };
  // A removed company makes its employees missing as well, even those whose own records are
  // unchanged.
  if (isRemoved(company) || employee?.deletedAt || employee?.status === "inactive") {
    return { ...ref, missing: true };
  }
  const companyName = company.companyName ?? "";
  return employee
    ? { ...ref, label: fullName(employee), sub: companyName }
    : { ...ref, label: companyName };
}

/** Those of these companies that the viewer transferred to another agent. Only an owner learns of that. */
async function movedAway(me: ChatIdentity, companyIds: readonly string[]): Promise<Set<string>> {
  // The role check comes before the query, so other roles cost no lookup and get a plain lock.
  if (me.role !== "agent" || companyIds.length === 0) return new Set();
  const moved = await CompanyTransfers.distinct("companyId", {
    fromAgentId: me.tenantId,
    status: "completed",
    companyId: { $in: companyIds },
  });
  return new Set(moved.map(String));
}

/** The references as this viewer sees them, by `refKey`. At most three queries, however many there are. */
export async function resolveRefs(
  me: ChatIdentity,
  refs: readonly ChatRef[],
): Promise<Map<string, ResolvedRef>> {
  if (refs.length === 0) return new Map();
  // Repeats are dropped by key, so a company named in ten messages is resolved once.
  const distinct = [...new Map(refs.map((ref) => [refKey(ref), ref])).values()];
  const targets = await loadTargets(distinct);
  const resolved = distinct.map((ref) => resolveRef(me, ref, targets));
  // The filter keeps the same objects that `resolved` holds, so setting `moved` on them below also
  // shows in the returned map.
  const locked = resolved.filter((ref) => "locked" in ref);
  // Only locked references are looked up: a viewer who can still open the company needs no word of
  // a transfer.
  const moved = await movedAway(
    me,
    locked.flatMap((ref) => companyIdOf(ref, targets) || []),
  );
  for (const ref of locked) {
    if (moved.has(companyIdOf(ref, targets))) ref.moved = true;
  }
  return new Map(resolved.map((ref) => [refKey(ref), ref]));
}

function visibleCompanies(me: ChatIdentity) {
  // The `$or` is the reverse of isRemoved, written as a query: active companies pass, and inactive
  // ones only with a `disabledAt`. The two must change together, or the picker would offer what
  // then resolves as missing. The query is returned unexecuted so that callers can add their own
  // conditions and limits.
  return Companies.find(
    {
      ...buildCompanyScopeFilter(me.userId, me.role),
      $or: [{ status: { $ne: "inactive" } }, { disabledAt: { $ne: null } }],
    },
    "companyName",
  ).maxTimeMS(PICKER.timeoutMs);
}

async function companyOptions(me: ChatIdentity, term: string): Promise<NamedRef[]> {
  const companies = await visibleCompanies(me)
    .where(term ? { companyName: containing(term) } : {})
    .sort({ companyName: 1 })
    .limit(PICKER.options)
    .lean();
  return companies.map(({ _id, companyName = "" }) => ({
    kind: "company",
    id: String(_id),
    label: companyName,
  }));
}

async function employeeOptions(me: ChatIdentity, term: string): Promise<NamedRef[]> {
  // The visible companies both limit the employee search and supply the employer names shown
  // beside the results.
  const companies = byId(await visibleCompanies(me).limit(PICKER.companies).lean());
  // A person who sees no company gets no options, without an employee query.
  if (companies.size === 0) return [];
  const employees = await Employees.find(
    {
      companyId: { $in: [...companies.keys()] },
      deletedAt: null,
      status: { $ne: "inactive" },
      ...containingWords(term, ["firstName", "lastName"]),
    },
    "companyId firstName lastName",
  )
    .sort({ firstName: 1, lastName: 1 })
    .limit(PICKER.options)
    .maxTimeMS(PICKER.timeoutMs)
    .lean();
  // Each employee was found through an id in `companies`, so the employer's name needs no further
  // query.
  return employees.map((employee) => ({
    kind: "employee",
    id: String(employee._id),
    label: fullName(employee),
    sub: companies.get(idText(employee.companyId))?.companyName ?? "",
  }));
}

/** The choices of the reference picker, from the companies that the person sees. */
export function refOptions(me: ChatIdentity, kind: RefKind, query: string): Promise<NamedRef[]> {
  // Trimming comes before the cut, so leading spaces don't use up the 60 characters.
  const term = query.trim().slice(0, PICKER.termLength);
  return kind === "company" ? companyOptions(me, term) : employeeOptions(me, term);
}
