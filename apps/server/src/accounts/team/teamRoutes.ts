/** `/team`: an account owner's team. */
import { teamApi } from "@quorvex/contracts/api/team";
import { getTeamList } from "./listController.ts";
import { changeTeamMemberPassword } from "./memberPasswordController.ts";
import { moveCompanies } from "./moveController.ts";
import { createTeamMember } from "./newMemberController.ts";
import { type PassOnWork, removeTeamMember } from "./removalController.ts";
import { type FeatureRouter, featureRouter } from "../../platform/requests/routes.ts";

/** `passOnWork` comes from a later folder. */
export function teamRoutes(passOnWork: PassOnWork): FeatureRouter {
  const routes = featureRouter("/team");
  const remove = removeTeamMember(passOnWork);
  routes.serve(teamApi.list, getTeamList);
  routes.serve(teamApi.addMember, createTeamMember(passOnWork));
  routes.serve(teamApi.setPassword, changeTeamMemberPassword);
  routes.serve(teamApi.removeMember, remove);
  // Without an id the handler responds that one is required.
  routes.delete("/member", remove);
  routes.serve(teamApi.moveCompanies, moveCompanies(passOnWork));
  return routes;
}
