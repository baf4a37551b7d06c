import { expect, test } from "vitest";
import { oneByOne } from "./oneByOne.ts";

test("other requests get a turn after each row, also if no row waits for anything", async () => {
  const done: (number | string)[] = [];
  const handled = oneByOne([1, 2, 3], async (row) => {
    setImmediate(() => done.push("other"));
    done.push(row);
    return row * 2;
  });
  expect(await handled).toEqual([2, 4, 6]);
  expect(done).toEqual([1, "other", 2, "other", 3, "other"]);
});
