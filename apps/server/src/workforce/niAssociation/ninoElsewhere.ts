/** A note for the account: the same person has a record at a company that isn't linked. */
import type { NinoElsewhere } from "@quorvex/contracts/niAggregation";
import type { Types } from "mongoose";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { associatedCompanies, type LinkableCompany } from "./associatedCompanies.ts";
import { keyedPeople, type Person, personKey } from "./personKey.ts";

/** The forms in which the NI number can be stored, so that the query needs no regular expression. */
function storedForms(key: string): string[] {
  return ["", " ", "A", "B", "C", "D"].map((end) => key + end);
}

async function unlinkedCompanies(company: LinkableCompany): Promise<Map<string, string>> {
  const linked = await associatedCompanies(company);
  const others = await Companies.find({
    _id: { $nin: [company._id, ...linked.map(({ _id }) => _id)] },
    agentId: company.agentId,
    status: { $ne: "inactive" },
  })
    .select("companyName")
    .lean<{ _id: Types.ObjectId; companyName?: string }[]>();
  return new Map(others.map(({ _id, companyName }) => [String(_id), companyName ?? ""]));
}

/** By employee id; employees with no other record have no entry. Only the account owner may see the names. */
export async function ninoElsewhere(
  company: LinkableCompany,
  employees: readonly Person[],
  withNames: boolean,
): Promise<Map<string, NinoElsewhere>> {
  const people = keyedPeople(employees);
  const names = people.length > 0 ? await unlinkedCompanies(company) : new Map<string, string>();
  if (names.size === 0) return new Map();
  const records = await Employees.find({
    companyId: { $in: [...names.keys()] },
    nicNumber: { $in: people.flatMap(([key]) => storedForms(key)) },
    pensionPayee: { $ne: true },
    status: { $ne: "inactive" },
  })
    .select("companyId nicNumber")
    .lean<{ companyId: Types.ObjectId; nicNumber: string }[]>();
  const companiesOf = new Map<string, Set<string>>();
  for (const { companyId, nicNumber } of records) {
    const key = personKey({ nicNumber }) ?? "";
    const found = companiesOf.get(key) ?? new Set();
    companiesOf.set(key, found.add(names.get(companyId.toHexString()) ?? ""));
  }
  return new Map(
    people.flatMap(([key, { _id }]) => {
      const found = companiesOf.get(key);
      return found ? [[String(_id), { companies: withNames ? [...found] : null }]] : [];
    }),
  );
}
