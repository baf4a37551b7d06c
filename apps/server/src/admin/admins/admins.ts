/** Creating, changing and deleting administrators. At least one active super admin always remains. */
import type { AdminChanges, NewAdmin } from "@quorvex/contracts/api/admin/admins";
import { ROLES, USER_STATUS } from "@quorvex/contracts/api/admin/shared";
import { isSameId } from "../../platform/database/recordId.ts";
import { TaskLimit } from "../../platform/limits/accountTaskLimit.ts";
import { type AdminUser, AdminUsers } from "../../records/admin/adminUsers.ts";
import { hashAdminPassword } from "../auth/account.ts";
import { UNLOCKED } from "../auth/passwords.ts";
import { signOutEverywhere } from "../auth/refreshTokens.ts";
import { ApiError } from "../pipeline/ApiError.ts";

/** The guard counts and then writes, and there are no transactions. The admin API is a single process. */
const guardedChanges = new TaskLimit({ atOnce: 1, maxWaiting: 100 });

/**
 * Passed to `orFail` as a function, so the error is built only when no document is found.
 */
const adminNotFound = () => ApiError.notFound("Admin not found", "NOT_FOUND");

/**
 * Looks for an active super admin other than the given one, and refuses if there is none. Call it
 * inside `guardedChanges`: with only A and B left, demoting A finds B and passes, and demoting B,
 * which has to wait its turn, then finds nobody and throws.
 */
async function assertNotLastSuperAdmin({ _id }: AdminUser): Promise<void> {
  const another = { _id: { $ne: _id }, role: ROLES.SUPER_ADMIN, status: USER_STATUS.ACTIVE };
  if (await AdminUsers.exists(another)) return;
  throw ApiError.badRequest("Cannot remove the last active super admin", "LAST_SUPER_ADMIN");
}

export function listAdmins(): Promise<AdminUser[]> {
  return AdminUsers.find().sort({ createdAt: -1 }).lean();
}

/**
 * Needs no turn in `guardedChanges`, since an addition cannot lower the number of super admins.
 * The address must already be canonical, as `emailRule` leaves it, because the lookup compares it
 * exactly.
 */
export async function createAdmin({ password, ...fields }: NewAdmin): Promise<AdminUser> {
  if (await AdminUsers.exists({ email: fields.email })) {
    throw ApiError.conflict("An admin with this email already exists", "EMAIL_TAKEN");
  }
  return AdminUsers.create({ ...fields, passwordHash: await hashAdminPassword(password) });
}

export function updateAdmin(
  id: string,
  changes: AdminChanges,
  actor: AdminUser,
): Promise<AdminUser> {
  return guardedChanges.run(async () => {
    const admin = await AdminUsers.findById(id).orFail(adminNotFound);
    // A field left out keeps its stored value, so the checks below compare the final role and
    // status with the stored ones.
    const { name = admin.name, role = admin.role, status = admin.status } = changes;
    if (admin.role === ROLES.SUPER_ADMIN && role !== admin.role)
      await assertNotLastSuperAdmin(admin);
    if (status === USER_STATUS.DISABLED && status !== admin.status) {
      if (isSameId(admin._id, actor._id)) {
        throw ApiError.badRequest("You cannot disable your own account", "SELF_DISABLE");
      }
      // Tests the new role: a super admin who is demoted and disabled in one request has already
      // been checked above.
      if (role === ROLES.SUPER_ADMIN) await assertNotLastSuperAdmin(admin);
    }
    return admin.set({ name, role, status }).save();
  });
}

/** Also unlocks the account, and signs it out everywhere so that an intruder is shut out. */
export async function resetPassword(id: string, password: string): Promise<AdminUser> {
  const passwordHash = await hashAdminPassword(password);
  const admin = await AdminUsers.findByIdAndUpdate(id, { passwordHash, ...UNLOCKED })
    .lean()
    .orFail(adminNotFound);
  // Comes after the write, so that nobody can open a new session with the old password once the
  // old sessions are gone.
  await signOutEverywhere(admin._id);
  return admin;
}

/**
 * Returns the document as it was read, because the route still needs its email for the audit row.
 */
export function removeAdmin(id: string, actor: AdminUser): Promise<AdminUser> {
  return guardedChanges.run(async () => {
    const admin = await AdminUsers.findById(id).orFail(adminNotFound);
    if (isSameId(admin._id, actor._id)) {
      throw ApiError.badRequest("You cannot delete your own account", "SELF_DELETE");
    }
    if (admin.role === ROLES.SUPER_ADMIN) await assertNotLastSuperAdmin(admin);
    await admin.deleteOne();
    return admin;
  });
}
