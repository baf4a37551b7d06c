/*
 * Lists the two validator pages as stops, each with the state that it should show: a failed FPS
 * report, and an EPS page with an uploaded schema set.
 */
import { fpsMessage } from "@quorvex/server/test/rtiMessages";
import { schemaRelease } from "@quorvex/server/test/schemaRelease";
import type { Stop } from "../../../test/stop.ts";

export const stops: Stop[] = [
  {
    name: "fps",
    route: "/fps-validator",
    async act(tab) {
      // Two separate defects: a malformed NINO and a missing starter declaration.
      const broken = fpsMessage("26-27")
        .replace("AB123456C", "12")
        .replace("<StartDec>B</StartDec>", "");
      await tab.field("FPS XML").fill(broken);
      await tab.button("Validate").click();
      await tab.sees("Invalid FPS");
    },
  },
  {
    name: "eps",
    route: "/eps-validator",
    async prepare({ admins }) {
      await admins.call(
        "POST",
        "/eps-validator/schemas",
        schemaRelease("EmployerPaymentSummary", "28-29"),
      );
    },
  },
];
