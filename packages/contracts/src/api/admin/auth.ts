/** Signing in to the admin panel. The refresh token travels only in the cookie `adminRefreshToken`. */
import { route, type Success } from "../route.ts";
import type { AdminView } from "./shared.ts";

export interface AdminSession {
  user: AdminView;
  accessToken: string;
}

export const adminAuthApi = {
  login: route("POST", "/auth/login").typed<{
    body: { email: string; password: string };
    response: Success<AdminSession>;
  }>(),
  /** Rotates the cookie. Refused with `REFRESH_RACE` when another tab has just done so. */
  refresh: route("POST", "/auth/refresh").typed<{ response: Success<AdminSession> }>(),
  logout: route("POST", "/auth/logout").typed<{ response: Success<{ message: string }> }>(),
  me: route("GET", "/auth/me").typed<{ response: Success<{ user: AdminView }> }>(),
  changePassword: route("POST", "/auth/change-password").typed<{
    body: { currentPassword: string; newPassword: string };
    response: Success<{ message: string; accessToken: string }>;
  }>(),
};
