import { employeesAPI } from "../../shared/api/services/employees.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useUser } from "../../shared/session/useSession.ts";
import { useAppSelector } from "../../shared/state/hooks.ts";
import { selectTeams } from "../../shared/state/slices/teams.ts";
import { type Candidate, eligibleCandidates } from "./team.ts";

async function readManagers(signal: AbortSignal, page = 1): Promise<Candidate[]> {
  const { data, pagination } = await employeesAPI.getAll(
    { role: "accountingManager", page },
    { signal },
  );
  return page < pagination.totalPages ? [...data, ...(await readManagers(signal, page + 1))] : data;
}

/** The accounting managers who could become members. */
export function useCandidates() {
  const { data, error, reload } = useLoad((signal) => readManagers(signal), []);
  const members = useAppSelector(selectTeams);
  const ownerEmail = useUser()?.email;
  return { candidates: data && eligibleCandidates(data, members, ownerEmail), error, reload };
}
