import type { EmployeeView } from "@quorvex/contracts/api/employees";
import { teamApi } from "@quorvex/contracts/api/team";
import { call } from "../../../shared/api/client.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useUser } from "../../../shared/session/useSession.ts";

type Colleague = Pick<EmployeeView, "_id" | "role">;

/** Undefined while it isn't known: only the account owner can list the team. */
export function useTeamMembership({ _id, role }: Colleague): boolean | undefined {
  const isManager = role === "accountingManager";
  const isOwner = useUser()?.type !== "team";
  const team = useLoad(() => call(teamApi.list, {}), [], { enabled: isManager && isOwner });
  return isManager ? team.data?.data.some(({ employee }) => employee?._id === _id) : false;
}

/** Until the list says otherwise, a manager counts as a member. */
export const useIsTeamMember = (employee: Colleague): boolean =>
  useTeamMembership(employee) ?? true;
