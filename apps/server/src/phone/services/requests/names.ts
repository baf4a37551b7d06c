/** Whom a request is about. */
import { fullName } from "../../../core/audit/actor.ts";
import { isSameId } from "../../../platform/database/recordId.ts";
import { type ServiceRequest, ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { Employees } from "../../../records/workforce/employees.ts";

/** Also of deactivated companies, whose requests still arrive. */
export async function companyNamesIn(
  requests: readonly Pick<ServiceRequest, "companyId">[],
): Promise<(request: Pick<ServiceRequest, "companyId">) => string | undefined> {
  const companies = await companyReadModel()
    .find({ _id: { $in: requests.map(({ companyId }) => companyId) } })
    .select("companyName")
    .lean();
  const byId = new Map(companies.map(({ _id, companyName }) => [String(_id), companyName]));
  return ({ companyId }) => byId.get(String(companyId));
}

type Named = Pick<ServiceRequest, "_id" | "kind" | "companyId" | "employeeId">;

/** A starter has no record yet, so the name is the one that was sent. Lists read requests without what was sent. */
async function startersIn(requests: readonly Named[]): Promise<Map<string, string>> {
  const starters = requests.filter(({ kind, employeeId }) => kind === "starter" && !employeeId);
  if (starters.length === 0) return new Map();
  const sent = await ServiceRequests.find({ _id: { $in: starters.map(({ _id }) => _id) } })
    .select("payload.firstName payload.lastName")
    .lean();
  return new Map(
    sent.map(({ _id, payload }) => [String(_id), fullName(payload as { firstName?: string })]),
  );
}

/** Only employees of the request's own company are named. Two queries, however many requests there are. */
export async function namesIn(
  requests: readonly Named[],
): Promise<(request: Named) => string | undefined> {
  const employeeIds = requests.flatMap(({ employeeId }) => employeeId ?? []);
  const [employees, starters] = await Promise.all([
    employeeIds.length === 0
      ? []
      : Employees.find({ _id: { $in: employeeIds } })
          .select("companyId firstName lastName")
          .lean(),
    startersIn(requests),
  ]);
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  return ({ _id, companyId, employeeId }) => {
    const employee = byId.get(String(employeeId));
    const isOwn = employee && isSameId(employee.companyId, companyId);
    return (isOwn ? fullName(employee) : starters.get(String(_id))) || undefined;
  };
}
