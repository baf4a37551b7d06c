import { MIN_PASSWORD_LENGTH, ROLES } from "@quorvex/contracts/api/admin/shared";
import { settings } from "../../platform/settings.ts";
import { AdminUsers } from "../../records/admin/adminUsers.ts";
import { canonicalEmail, hashAdminPassword } from "../auth/account.ts";
import { logger } from "../pipeline/logger.ts";

/** Once the default, so it is publicly known. */
const REFUSED_PASSWORD = "ChangeMe123!";

/** Creates the first super admin. An account that already has the address is left as it is. */
export async function seedSuperAdmin(): Promise<void> {
  const { SEED_ADMIN_EMAIL, SEED_ADMIN_NAME: name, SEED_ADMIN_PASSWORD: password } = settings();
  const email = canonicalEmail(SEED_ADMIN_EMAIL);
  if (await AdminUsers.exists({ email })) {
    logger.info(`[seed] super admin already exists: ${email}`);
    return;
  }
  if (password.length < MIN_PASSWORD_LENGTH || password === REFUSED_PASSWORD) {
    throw new Error(
      "[seed] SEED_ADMIN_PASSWORD must be set to a strong value (>= 8 chars, not the old default).",
    );
  }
  const passwordHash = await hashAdminPassword(password);
  await AdminUsers.create({ email, name, passwordHash, role: ROLES.SUPER_ADMIN });
  logger.info(`[seed] created super admin: ${email} (change the password after first login)`);
}
