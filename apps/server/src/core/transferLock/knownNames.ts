/**
 * The names of companies and employees as an office may know them: the current ones while the company is its client,
 * afterwards those of the day when the company left. A company that comes back has its current names again.
 */
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { pick } from "../../platform/database/pick.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { CompanyArchiveAccess } from "../../records/transfers/companyArchiveAccess.ts";
import { type FormerName, FormerNames } from "../../records/transfers/formerNames.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";

type Id = Types.ObjectId;

/** A record of an office that names a company or an employee. */
export interface NamingRow {
  agentId: Id | undefined;
  company?: Id | null | undefined;
  employee?: Id | null | undefined;
  /** The name that some records have stored, for a company that left under an earlier release. */
  companyName?: string | undefined;
}

const UNKNOWN = "—";

type Names = Pick<FormerName, "companyName" | "firstName" | "lastName">;

const keyOf = (agentId: unknown, id: unknown): string => `${String(agentId)} ${String(id)}`;

const byId = <Row extends { _id: Id }>(rows: Row[]) =>
  new Map(rows.map((row) => [String(row._id), row]));

/** The companies and employees that the rows name, as they are now. */
async function currentRecords(rows: readonly NamingRow[]) {
  const employeeIds = rows.flatMap(({ employee }) => employee ?? []);
  const employees = byId(
    employeeIds.length > 0
      ? await pick(Employees, ["firstName", "lastName", "companyId"]).find({
          _id: { $in: employeeIds },
        })
      : [],
  );
  const companyIds = [
    ...rows.flatMap(({ company }) => company ?? []),
    ...Array.from(employees.values(), ({ companyId }) => idText(companyId)),
  ];
  const companies = byId(
    companyIds.length > 0
      ? await pick(Companies, ["companyName", "agentId"]).find({ _id: { $in: companyIds } })
      : [],
  );
  /** Also true for a company that no longer exists. */
  const isClient = (agentId: Id | undefined, companyId: unknown): boolean => {
    const company = companies.get(String(companyId));
    return !company || isSameId(company.agentId, agentId);
  };
  return { employees, companies, isClient };
}

/** What was stored when the offices of these rows lost the company, by `keyOf`. */
async function formerNames(rows: readonly NamingRow[]): Promise<Map<string, Names>> {
  if (rows.length === 0) return new Map();
  const agentId = { $in: rows.flatMap((row) => row.agentId ?? []) };
  const ids = {
    $in: rows.flatMap(({ company, employee }) => [company ?? [], employee ?? []].flat()),
  };
  const [names, archives] = await Promise.all([
    FormerNames.find({ subjectId: ids, agentId }).lean(),
    pick(CompanyArchiveAccess, ["agentId", "companyId", "snapshot.name"]).find({
      companyId: ids,
      agentId,
    }),
  ]);
  const known = new Map<string, Names>(
    archives.map((one) => [keyOf(one.agentId, one.companyId), { companyName: one.snapshot?.name }]),
  );
  for (const name of names) known.set(keyOf(name.agentId, name.subjectId), name);
  return known;
}

async function store(names: Omit<FormerName, "_id">[]): Promise<void> {
  if (names.length === 0) return;
  const writes = names.map(({ subjectId, agentId, ...name }) => ({
    updateOne: { filter: { subjectId, agentId }, update: { $set: name }, upsert: true },
  }));
  await retryDuplicate(() => FormerNames.bulkWrite(writes));
}

/** Earlier releases stored no names of people. The office has seen the current ones until now, and keeps them. */
async function storeMissing(
  rows: readonly NamingRow[],
  { employees, isClient }: Awaited<ReturnType<typeof currentRecords>>,
  former: ReadonlyMap<string, Names>,
): Promise<void> {
  await store(
    rows.flatMap(({ agentId, employee }) => {
      const person = employees.get(String(employee));
      if (!agentId || !person || isClient(agentId, person.companyId)) return [];
      const { _id: subjectId, firstName, lastName } = person;
      return former.has(keyOf(agentId, subjectId))
        ? []
        : { agentId, subjectId, firstName, lastName };
    }),
  );
}

/** Reads the names for all these rows at once. A company or employee that no longer exists has none: null. */
export async function knownNames(rows: readonly NamingRow[]) {
  const current = await currentRecords(rows);
  const { companies, employees, isClient } = current;
  const lost = rows.filter(
    ({ agentId, company, employee }) =>
      !isClient(agentId, company) || !isClient(agentId, employees.get(String(employee))?.companyId),
  );
  const former = await formerNames(lost);
  await storeMissing(lost, current, former);

  const companyOf = ({ agentId, company: id, companyName: stored }: NamingRow) => {
    const company = companies.get(String(id));
    if (!company) return null;
    const { _id, companyName = "" } = company;
    if (isClient(agentId, _id)) return { _id, companyName };
    const then = former.get(keyOf(agentId, _id))?.companyName;
    return { _id, companyName: then || stored || UNKNOWN };
  };
  const employeeOf = ({ agentId, employee: id }: NamingRow) => {
    const employee = employees.get(String(id));
    if (!employee) return null;
    const { _id, companyId } = employee;
    const then = isClient(agentId, companyId) ? undefined : former.get(keyOf(agentId, _id));
    const { firstName = "", lastName = "" } = then ?? employee;
    return { _id, firstName, lastName };
  };
  return { companyOf, employeeOf };
}

/** Call just before the company leaves the office. */
export async function rememberNames(companyId: Id, agentId: Id): Promise<void> {
  const [company, people] = await Promise.all([
    pick(Companies, ["companyName"]).findOne({ _id: companyId, agentId }),
    pick(Employees, ["firstName", "lastName"]).find({ companyId }),
  ]);
  // A step that is repeated after the move would store the new office's names.
  if (!company) return;
  await store(
    [company, ...people].map(({ _id: subjectId, ...name }) => ({ agentId, subjectId, ...name })),
  );
}
