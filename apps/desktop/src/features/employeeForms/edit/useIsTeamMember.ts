import type { EmployeeView } from "@quorvex/contracts/api/employees";
import { teamApi } from "@quorvex/contracts/api/team";
import { call } from "../../../shared/api/client.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useUser } from "../../../shared/session/useSession.ts";

/** Only the account owner can list the team. Until the list says otherwise, a manager counts as a member. */
export function useIsTeamMember({ _id, role }: EmployeeView): boolean {
  const isManager = role === "accountingManager";
  const isOwner = useUser()?.type !== "team";
  const team = useLoad(() => call(teamApi.list, {}), [], { enabled: isManager && isOwner });
  return isManager && (team.data?.data.some(({ employee }) => employee?._id === _id) ?? true);
}
