import { mainTarget, startMain } from "../../../test/sweep/mainTarget.ts";
import { floodWithWorstBodies } from "../../../test/sweep/flood.ts";
import { worstBodiesOf } from "../../../test/sweep/worstBodies.ts";

floodWithWorstBodies(async () => {
  const main = await startMain();
  const { owner, strangers, settings, databaseUri } = main;
  return {
    app: "quorvex-backend",
    settings: {
      ...settings,
      MONGODB_URI: databaseUri,
      DATABASE_TIMEOUT_MS: "60000",
      GENERAL_RATE_MAX: "100000",
      PAYROLL_RATE_MAX: "100000",
      API_RATE_MAX: "100000",
    },
    ...worstBodiesOf(mainTarget, owner.ids),
    token: owner.token,
    signIn: "/auth/login",
    small: { path: "/companies", token: strangers["another account"]?.token },
    stop: () => main.stop(),
  };
});
