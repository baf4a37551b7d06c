import { expect, test } from "vitest";
import type { Facts } from "../payment/runRow.ts";
import { texts } from "../texts.ts";
import { leaverNote } from "./notAdded.ts";

test.each([
  ["M1", true, /From the next pay period on, anything more is a payment after leaving/u],
  ["IR", true, /From the next payday on, anything more is a payment after leaving/u],
  ["M1", false, /^HMRC must accept the final payment of 28\/10\/2026/u],
] as const)(
  "a leaver who is paid %s, final FPS accepted: %s",
  (payrollType, finalAccepted, why) => {
    const palInfo = {
      leavingDateReported: true,
      finalAccepted,
      leavingDate: "2026-10-20",
      finalPayDate: "2026-10-28",
    };
    expect(leaverNote({ payrollType, palInfo } as Facts, texts.en)?.why).toMatch(why);
  },
);
