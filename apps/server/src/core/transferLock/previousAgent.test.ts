/*
 * Checks when a submission counts as another agent's: one differing value is enough, while case,
 * outer spaces and missing values make no difference.
 */
import { expect, test } from "vitest";
import { isForeign } from "./previousAgent.ts";

const agent = { payeAgentIdCode: "AG-1", email: "ada@example.com" };
const block = (agentId?: string, address?: string) => ({
  agentId,
  contact: { email: { address } },
});

test.each([
  ["the agent's own, however it is written", block(" ag-1 ", "ADA@example.com"), false],
  ["another agent's ID", block("AG-2", "ada@example.com"), true],
  ["no ID, but another's address", block(undefined, "bob@example.com"), true],
  ["the agent's ID with a colleague's address", block("AG-1", "bob@example.com"), true],
  ["neither", block(), false],
])("a submission with %s", (_what, sender, foreign) => {
  expect(isForeign(sender, agent)).toBe(foreign);
  // Without a current agent there is nothing to compare, so even AG-2 isn't foreign.
  expect(isForeign(sender, null)).toBe(false);
});
