/** Managing administrators. Every route is for super admins. */
import { route, type Success } from "../route.ts";
import type { AdminRole, AdminStatus, AdminView } from "./shared.ts";

/**
 * Declares the requests that manage administrator accounts: each entry ties a method and path to
 * the types of its body and answer. Creating and updating answer with an `AdminView`, which has no
 * password field.
 */
export interface NewAdmin {
  email: string;
  name: string;
  password: string;
  role: AdminRole;
}

/**
 * Has no `email` or `password`: a new password goes through `resetPassword` instead.
 */
export interface AdminChanges {
  name?: string;
  role?: AdminRole;
  status?: AdminStatus;
}

export const adminsApi = {
  list: route("GET", "/admins").typed<{ response: Success<AdminView[]> }>(),
  create: route("POST", "/admins").typed<{ body: NewAdmin; response: Success<AdminView> }>(),
  update: route("PUT", "/admins/:id").typed<{ body: AdminChanges; response: Success<AdminView> }>(),
  resetPassword: route("POST", "/admins/:id/reset-password").typed<{
    body: { password: string };
    response: Success<{ message: string }>;
  }>(),
  remove: route("DELETE", "/admins/:id").typed<{ response: Success<{ message: string }> }>(),
};
