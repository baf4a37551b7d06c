/*
 * Floods the admin API, started as a program of its own, with the worst request bodies its routes
 * could be sent. The database and the owner's token come from an admin set-up in this process.
 */
import { ADMIN_API_PREFIX } from "@quorvex/contracts/api/admin/shared";
import { makeSignedInAdmin } from "../../../test/adminApi.ts";
import { adminTarget, startAdmin } from "../../../test/sweep/adminTarget.ts";
import { floodWithWorstBodies } from "../../../test/sweep/flood.ts";
import { worstBodiesOf } from "../../../test/sweep/worstBodies.ts";

const routes = adminTarget.routes.map((route) => ({
  ...route,
  path: ADMIN_API_PREFIX + route.path,
}));

floodWithWorstBodies(async () => {
  const admin = await startAdmin();
  const { main, settings, owner } = admin;
  // `MONGODB_URI` follows the spread, so it replaces any value in the settings.
  return {
    app: "admin-api",
    settings: { ...settings, MONGODB_URI: main.databaseUri },
    ...worstBodiesOf({ ...adminTarget, routes }, owner.ids),
    token: owner.token,
    signIn: `${ADMIN_API_PREFIX}/auth/login`,
    small: { path: `${ADMIN_API_PREFIX}/auth/me`, token: (await makeSignedInAdmin()).token },
    stop: () => admin.stop(),
  };
});
