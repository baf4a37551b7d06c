/** `/team`: an account owner's team. */
import { Router } from "express";
import { getTeamList } from "./listController.ts";
import { changeTeamMemberPassword } from "./memberPasswordController.ts";
import { moveCompanies } from "./moveController.ts";
import { createTeamMember } from "./newMemberController.ts";
import { removeTeamMember } from "./removalController.ts";

export const teamRoutes = Router();

teamRoutes.get("/list", getTeamList);
teamRoutes.post("/member", createTeamMember);
teamRoutes.put("/member/password", changeTeamMemberPassword);
teamRoutes.delete("/member{/:memberId}", removeTeamMember);
teamRoutes.put("/companies/move", moveCompanies);
