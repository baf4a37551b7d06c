/*
 * Runs the demonstration against a newly started system and compares exact list lengths, as the
 * bureau and as the team member, so duplicates fail as well as gaps.
 */
import { type Api, demonstrate, MEMBER_LOGIN, signIn } from "@quorvex/demo";
import { expect, onTestFinished, test } from "vitest";
import { DEMO_TODAY, startSystem } from "@quorvex/server/test/wholeSystem/system";

/**
 * Without a session the result is undefined, which can't pass for an empty list.
 */
async function countOf(api: Api | null, path: string): Promise<number | undefined> {
  return (await api?.call<{ data: unknown[] }>("GET", path))?.data.length;
}

test(
  "a second start adds nothing to the workspace, and the team member can work",
  { timeout: 600_000 },
  async () => {
    const system = await startSystem();
    onTestFinished(() => system.stop());
    const { apiUrl: url, mailUrl } = system;
    const { bureau } = await demonstrate({ url, mailUrl, today: DEMO_TODAY });

    const paths = ["/team/list", "/tasks", "/events", "/notes"];
    // The numbers follow the order of `paths`: 4 belongs to the tasks.
    expect(await Promise.all(paths.map((path) => countOf(bureau, path)))).toEqual([1, 4, 2, 2]);
    expect(await countOf(await signIn(url, MEMBER_LOGIN), "/tasks")).toBe(3);
  },
);
