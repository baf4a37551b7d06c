/** Finds one person at the agent's other companies, so that one invitation can cover them all. */
import type { PersonType } from "@quorvex/contracts/account";
import type { ContactCandidate, RelatedEmployee } from "@quorvex/contracts/phoneAccess";
import { isoDateInput } from "@quorvex/rules/rti/dateInput";
import { idText } from "@quorvex/rules/rti/fieldText";
import { ninoHmac } from "../../../platform/mobileNino.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { sameText } from "../../../records/accounts/accountFields.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { isSameEmail, maskEmail, sameEmailAs } from "./addresses.ts";
import { isFrozen, linkedEmployeeIds } from "./links.ts";
import { DIRECTOR } from "./ownerRule.ts";

/** The desktop user who asks. */
export interface Requester {
  userId: AnyId;
  userType: PersonType;
}

interface Search {
  requester: Requester;
  startCompany: { _id: AnyId; agentId: AnyId };
}

/** Another agent's records are never queried, so not even their number can leak. */
function otherCompanies({
  requester: { userId, userType },
  startCompany: { _id, agentId },
}: Search) {
  return companyReadModel()
    .find({ agentId, _id: { $ne: _id }, ...(userType === "team" && { teamID: userId }) })
    .select("companyName companyEmail mobileSettings")
    .lean();
}

function selectableUnless<Reason>(reason: Reason | false) {
  return reason === false ? { selectable: true } : { selectable: false, reason };
}

/** The employee's other records, matched by the keyed hash of the NI number. */
export async function findCandidates(
  search: Search & { startEmployee: { nicNumber?: string } },
): Promise<RelatedEmployee[]> {
  const hash = ninoHmac(search.startEmployee.nicNumber);
  if (!hash) return [];
  const companies = new Map(
    (await otherCompanies(search)).map((company) => [String(company._id), company]),
  );
  const employees = await Employees.find({
    ninoHmac: sameText(hash),
    companyId: { $in: [...companies.keys()] },
    status: { $ne: "inactive" },
  })
    .select("companyId email dateStarted leavingDetails")
    .lean();
  const linked = await linkedEmployeeIds(employees.map(({ _id }) => _id));
  return employees.map(({ _id, companyId, email, dateStarted, leavingDetails }) => {
    const company = companies.get(idText(companyId));
    const isAppOff = company?.mobileSettings?.employeeApp !== true;
    return {
      employeeId: String(_id),
      companyId: idText(companyId),
      companyName: company?.companyName ?? "",
      start: isoDateInput(dateStarted),
      end: isoDateInput(leavingDetails?.dateOfLeaving),
      state: leavingDetails?.status ? "left" : "current",
      emailMasked: maskEmail(email),
      ...selectableUnless(
        isAppOff ? ("app_off" as const) : linked.has(String(_id)) && ("linked" as const),
      ),
    };
  });
}

/** The companies that have this address as their own or a director's, or have `fromEmployee` as a director. */
export async function findContactCandidates(
  search: Search & { email: string; fromEmployee?: { nicNumber?: string } | null },
): Promise<ContactCandidate[]> {
  const { email, fromEmployee } = search;
  const hash = ninoHmac(fromEmployee?.nicNumber);
  const companies = await otherCompanies(search);
  const directorships = await Employees.distinct("companyId", {
    ...DIRECTOR,
    companyId: { $in: companies.map(({ _id }) => _id) },
    status: { $ne: "inactive" },
    $or: [{ email: sameEmailAs(email) }, ...(hash ? [{ ninoHmac: sameText(hash) }] : [])],
  });
  const directed = new Set(directorships.map(String));
  const matching = companies.filter(
    ({ _id, companyEmail }) => isSameEmail(companyEmail, email) || directed.has(String(_id)),
  );
  return Promise.all(
    matching.map(async ({ _id, companyName, mobileSettings }) => {
      const isAppOff = mobileSettings?.employerApp !== true;
      return {
        companyId: String(_id),
        companyName: companyName ?? "",
        emailMasked: maskEmail(email),
        ...selectableUnless(
          isAppOff ? ("app_off" as const) : (await isFrozen(_id)) && ("transfer_open" as const),
        ),
      };
    }),
  );
}
