/** `/team`: an account owner's team. */
import { teamApi } from "@quorvex/contracts/api/team";
import { getTeamList } from "./listController.ts";
import { changeTeamMemberPassword } from "./memberPasswordController.ts";
import { moveCompanies } from "./moveController.ts";
import { createTeamMember } from "./newMemberController.ts";
import { removeTeamMember } from "./removalController.ts";
import { featureRouter } from "../../platform/requests/routes.ts";

export const teamRoutes = featureRouter("/team");

teamRoutes.serve(teamApi.list, getTeamList);
teamRoutes.serve(teamApi.addMember, createTeamMember);
teamRoutes.serve(teamApi.setPassword, changeTeamMemberPassword);
teamRoutes.serve(teamApi.removeMember, removeTeamMember);
// Without an id the handler responds that one is required.
teamRoutes.delete("/member", removeTeamMember);
teamRoutes.serve(teamApi.moveCompanies, moveCompanies);
