/** The checks that the panel makes before it sends an administrator. The admin API checks again. */
import type { NewAdmin } from "@quorvex/contracts/api/admin/admins";
import {
  type AdminRole,
  MIN_PASSWORD_LENGTH,
  ROLE_VALUES,
} from "@quorvex/contracts/api/admin/shared";

const WHAT_A_ROLE_MAY_DO = {
  super_admin: "Everything, including administrators, settings and schema sets.",
  admin: "Edits and publishes tax years and content, and handles cases.",
  viewer: "Reads only.",
} satisfies Record<AdminRole, string>;

export const ROLE_OPTIONS = ROLE_VALUES.map((role) => ({
  value: role,
  label: role,
  description: WHAT_A_ROLE_MAY_DO[role],
}));

export const passwordProblem = (password: string) =>
  password.length < MIN_PASSWORD_LENGTH && "Password must be at least 8 characters.";

export const nameProblem = (name: string) =>
  name.trim().length < 2 && "Enter a name of at least 2 characters.";

export function newAdminProblems({ email, name, password }: NewAdmin) {
  return {
    name: nameProblem(name),
    email:
      !/^\S+@\S+\.\S+$/u.test(email.trim()) && "Enter an email address, such as name@example.com.",
    password: passwordProblem(password),
  };
}
