/** Finds why an unconfirmed account must be kept: it owns data, or a record references it. */
import type { Types } from "mongoose";
import { Companies } from "../../records/workforce/companies.ts";
import type { User } from "../../records/accounts/users.ts";
import { idsPointedAt, type Rows } from "./references.ts";

type Id = Types.ObjectId;

export type Candidate = Pick<User, "email" | "type" | "status" | "createdAt"> & { _id: Id };

export interface Checked {
  candidate: Candidate;
  /** The empty company that registration made. */
  ownCompany: Id | null;
  /** Null when the account holds nothing. */
  reason: string | null;
}

export interface Scan {
  collections: readonly string[];
  /** In milliseconds; no scan starts after it. */
  deadline: number;
}

/** For each referenced id, the first reason found. Ignores the candidates' own user and company rows. */
export async function referencesTo(
  ids: readonly Id[],
  { collections, deadline }: Scan,
  own: { users: readonly Id[]; companies: readonly Id[] },
): Promise<Map<string, string>> {
  const reasons = new Map<string, string>();
  const look = async (collection: string, reason: string, rows?: Rows): Promise<void> => {
    for (const id of await idsPointedAt(collection, ids, deadline, rows)) {
      if (!reasons.has(id)) reasons.set(id, reason);
    }
  };
  await look("users", "referenced_by:users", { _id: { $nin: own.users } });
  await look("companies", "referenced_by:companies", { _id: { $nin: own.companies } });
  for (const collection of collections) {
    // Sequential, to keep the database load low for users who work at night.
    await look(collection, `has_data:${collection}`);
  }
  return reasons;
}

const SEVERAL = "more_than_own_company";

async function withOwnCompany(candidates: readonly Candidate[]): Promise<Checked[]> {
  const companies = await Companies.find({ agentId: { $in: candidates.map(({ _id }) => _id) } })
    .select("owner agentId")
    .lean();
  return candidates.map((candidate) => {
    const theirs = companies.filter(({ agentId }) => agentId.equals(candidate._id));
    const own = theirs.length === 1 && theirs[0]?.owner === true ? theirs[0]._id : null;
    const disabled = candidate.status === "inactive" ? "disabled" : null;
    return {
      candidate,
      ownCompany: own,
      reason: disabled ?? (theirs.length > 0 && !own ? SEVERAL : null),
    };
  });
}

function idsOf(checked: readonly Checked[]): { users: Id[]; companies: Id[] } {
  return {
    users: checked.map(({ candidate }) => candidate._id),
    companies: checked.flatMap(({ ownCompany }) => ownCompany ?? []),
  };
}

/** Marks candidates as kept if they or their own company are referenced. Returns true if anything changed. */
function keep(checked: readonly Checked[], reasons: ReadonlyMap<string, string>): boolean {
  let changed = false;
  for (const one of checked) {
    const found =
      reasons.get(String(one.candidate._id)) ?? reasons.get(String(one.ownCompany ?? ""));
    if (one.reason !== null || found === undefined) continue;
    one.reason = found;
    changed = true;
  }
  return changed;
}

/** Also keeps the candidates that the page's kept accounts and their own companies reference. */
async function keepWhatKeptPointAt(
  checked: readonly Checked[],
  deadline: number,
): Promise<boolean> {
  const open = idsOf(checked.filter(({ reason }) => reason === null));
  const kept = idsOf(checked.filter(({ reason }) => reason !== null));
  if (open.users.length === 0 || kept.users.length === 0) return false;
  const ids = [...open.users, ...open.companies];
  const [users, companies] = [
    await idsPointedAt("users", ids, deadline, { _id: { $in: kept.users } }),
    await idsPointedAt("companies", ids, deadline, { _id: { $in: kept.companies } }),
  ];
  const reasons = new Map([
    ...[...companies].map((id) => [id, "referenced_by:companies"] as const),
    ...[...users].map((id) => [id, "referenced_by:users"] as const),
  ]);
  return keep(checked, reasons);
}

export async function keepReasons(page: readonly Candidate[], scan: Scan): Promise<Checked[]> {
  const checked = await withOwnCompany(page);
  const own = idsOf(checked);
  keep(checked, await referencesTo([...own.users, ...own.companies], scan, own));
  let goOn = true;
  while (goOn) {
    // Sequential: each round can keep an account that references another.
    goOn = await keepWhatKeptPointAt(checked, scan.deadline);
  }
  return checked;
}
