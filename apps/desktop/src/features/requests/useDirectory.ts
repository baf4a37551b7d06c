import type { StaffRequestRow } from "@quorvex/contracts/serviceRequest";
import { tasksAPI } from "../../shared/api/services/workspace.ts";
import { useAllCompanies } from "../../shared/hooks/useAllCompanies.tsx";
import { useLoad } from "../../shared/hooks/useLoad.ts";

export type Directory = ReturnType<typeof useDirectory>;

/** Names for the ids that requests carry. */
export function useDirectory() {
  const { companies, notice } = useAllCompanies();
  const people = useLoad(() => tasksAPI.assignableUsers(), []).data?.data ?? [];
  const companyOf = (id: string) => companies.find(({ _id }) => _id === id);
  return {
    companies,
    /** Set if the list of companies couldn't be loaded. */
    notice,
    personName: (id: string | null) => people.find(({ userId }) => userId === id)?.userName ?? "",
    /** Only the owner and the company's team member can see a request, so only they are offered. */
    assigneesOf: ({ companyId, assignedTo }: StaffRequestRow) =>
      people
        .filter(
          ({ userId, userType }) =>
            userType !== "team" || userId === assignedTo || userId === companyOf(companyId)?.teamID,
        )
        .map(({ userId, userName }) => ({ value: userId, label: userName })),
  };
}
