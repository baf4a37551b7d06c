import { expect, test } from "vitest";
import { readAhead } from "./readAhead.ts";

test("gives the results in order, reads one item ahead, and leaves no read running", async () => {
  const events: string[] = [];
  const read = async (item: number): Promise<number> => {
    events.push(`start ${item}`);
    await new Promise((resolve) => {
      setImmediate(resolve);
    });
    events.push(`end ${item}`);
    if (item === 4) throw new Error("4 can't be read");
    return item;
  };
  const taken = async (items: readonly number[], last?: number): Promise<number[]> => {
    const found: number[] = [];
    for await (const result of readAhead(items, read)) {
      events.push(`use ${result}`);
      found.push(result);
      if (result === last) break;
    }
    return found;
  };

  expect(await taken([])).toEqual([]);
  expect(await taken([1, 2, 3])).toEqual([1, 2, 3]);
  expect(events.indexOf("start 2")).toBeLessThan(events.indexOf("use 1"));
  expect(events.indexOf("start 3")).toBeGreaterThan(events.indexOf("use 1"));

  events.length = 0;
  expect(await taken([1, 2, 3], 1)).toEqual([1]);
  expect(events).toContain("end 2");
  expect(events).not.toContain("start 3");

  await expect(taken([3, 4, 5])).rejects.toThrow("4 can't be read");
});
