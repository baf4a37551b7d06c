/*
 * Checks that the mobile app mounts exactly the declared routes, then runs the shared strangers
 * sweep on them.
 */
import { expect, test } from "vitest";
import { MOBILE_TEST_VALUES } from "../../../test/mobileApi.ts";
import { testEnvironment } from "../../../test/settings.ts";
import { mobileTarget } from "../../../test/sweep/mobileTarget.ts";
import { hiddenRoutes, mountedRoutes, signatureOf } from "../../../test/sweep/mountedRoutes.ts";
import { sweepStrangers } from "../../../test/sweep/sweep.ts";
import { createApp } from "../../phone/api/app.ts";
import { build } from "../../phone/api/config.ts";

test("the mounted routes are those of MOBILE_API", () => {
  const app = createApp(build(testEnvironment(MOBILE_TEST_VALUES)));
  const mounted = mountedRoutes(app);
  // Sorted, as the order of mounting doesn't matter here. A missing, an extra and a doubled route
  // each make the lists differ.
  expect(mounted.toSorted()).toEqual(mobileTarget.routes.map(signatureOf).toSorted());
  expect(hiddenRoutes(mounted)).toEqual([]);
});

sweepStrangers(mobileTarget);
