import { authApi } from "@quorvex/contracts/api/auth";
import { logsApi } from "@quorvex/contracts/api/logs";
import { modulesApi } from "@quorvex/contracts/api/modules";
import { teamApi } from "@quorvex/contracts/api/team";
import { service } from "../service.ts";

export const authAPI = service({
  login: authApi.login,
  register: authApi.register,
  forgotPassword: authApi.forgotPassword,
  changePassword: authApi.changePassword,
  resendVerification: authApi.resendEmailLink,
  authControl: authApi.checkToken,
  logout: authApi.logout,
  getMe: authApi.me,
  updateProfile: authApi.updateProfile,
});

export const modulesAPI = service(modulesApi);

export const teamsAPI = service(teamApi);

export const logsAPI = service({
  getAll: logsApi.list,
  getByCompany: logsApi.ofCompany,
  getByTeam: logsApi.ofTeamMember,
  getStats: logsApi.stats,
});
