/*
 * Sends each mobile write with a token that has no confirmation behind it, and compares the
 * refusals with `STEP_UPS`.
 */
import { expect, test } from "vitest";
import { mobileTarget, startMobile, STEP_UPS } from "../../../test/sweep/mobileTarget.ts";
import { startForFile } from "../../../test/sweep/sweep.ts";

const { setup, send, plausible } = startForFile({
  ...mobileTarget,
  // Replaces the target's own `start`, so it has to follow the spread.
  start: () => startMobile({ confirms: false }),
});

test("a phone's token alone can't do what needs password and code, and every write is decided", async () => {
  const writes = mobileTarget.routes.filter(({ method }) => method !== "GET");
  // A new write route fails here until `STEP_UPS` has an entry for it, true or false.
  expect(writes.map(({ name }) => name).toSorted()).toEqual(Object.keys(STEP_UPS).toSorted());
  const refused: string[] = [];
  for (const route of writes) {
    const { token, ids } = setup().owner;
    const { body } = await send(route, plausible(route, ids), token);
    if (body.code === "MOBILE_STEPUP_REQUIRED") refused.push(route.name);
  }
  const confirmed = writes.map(({ name }) => name).filter((name) => STEP_UPS[name]);
  // Both lists follow the order of `writes`, so neither needs sorting.
  expect(refused).toEqual(confirmed);
});
