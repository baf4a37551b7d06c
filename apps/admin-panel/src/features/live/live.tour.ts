/*
 * Describes two stops at the Live page, one for each chart range. Both use `prepare` to fill in
 * demo content and connect two people, and `act` then brings the page into the wanted state.
 */
import { MEMBER_LOGIN } from "@quorvex/demo";
import { connect } from "@quorvex/server/test/live";
import { addDemoContent } from "../../../test/content.ts";
import type { Panel } from "../../../test/panel.ts";
import type { Stop } from "../../../test/stop.ts";

async function prepare(panel: Panel): Promise<void> {
  await addDemoContent(panel);
  const { system } = panel;
  const sessions = await Promise.all([system.signIn(), system.signIn(MEMBER_LOGIN)]);
  // `Promise.all` keeps the order of its input, so the second result is the member's connection
  // whichever is ready first.
  const [, member] = await Promise.all(sessions.map(({ token }) => connect(system.apiUrl, token)));
  // Waits for the server's acknowledgement.
  await member?.socket.emitWithAck("presence:ping", { state: "away" });
}

export const stops: Stop[] = [
  {
    name: "day",
    route: "/live",
    prepare,
    async act(tab) {
      await tab.button("Hill Payroll Bureau").click();
      await tab.sees("Agent (owner)");
    },
  },
  {
    name: "week",
    route: "/live",
    prepare,
    async act(tab) {
      await tab.page.getByRole("radio", { name: "7 days" }).click();
      await tab.sees("the highest of each 30");
      await tab.page.getByRole("img", { name: "Concurrent users" }).hover();
    },
  },
];
