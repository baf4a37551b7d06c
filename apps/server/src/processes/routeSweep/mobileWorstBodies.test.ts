/*
 * Floods the mobile API with the worst bodies its routes could be sent, using the database and
 * tokens of a set-up in this process.
 */
import { mobileTarget, startMobile } from "../../../test/sweep/mobileTarget.ts";
import { floodWithWorstBodies } from "../../../test/sweep/flood.ts";
import { worstBodiesOf } from "../../../test/sweep/worstBodies.ts";

floodWithWorstBodies(async () => {
  const mobile = await startMobile();
  const { owner, strangers, settings, databaseUri } = mobile;
  // Port "0" lets the system pick a free one.
  return {
    app: "quorvex-mobile",
    settings: { ...settings, MOBILE_PORT: "0", MOBILE_MONGODB_URI: databaseUri },
    ...worstBodiesOf(mobileTarget, owner.ids),
    token: owner.token,
    signIn: "/v1/auth/login",
    small: { path: "/v1/me", token: strangers["another person"]?.token },
    stop: () => mobile.stop(),
  };
});
