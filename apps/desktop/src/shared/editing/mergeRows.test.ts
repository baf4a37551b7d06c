/*
 * Runs `mergeRows` over a table of conflicts between two people who both began with `LOADED`. Each
 * case gives the user's list, the colleague's stored one and the expected merge, without the keys
 * that the code below adds. Besides the content and order of the result, the test checks that its
 * keys suit a next save.
 */
import { expect, test } from "vitest";
import { mergeRows } from "./mergeRows.ts";

interface Van {
  id: string;
  from?: string;
  to?: string;
  /** Worked out by the server. */
  at?: number;
}

const LOADED: Van[] = [
  { id: "A", from: "May" },
  { id: "B", from: "June" },
];
const [a, b] = LOADED as [Van, Van];
/**
 * Keys are positions, as `mergeRows` looks up a row's opening state with `loaded[row.key]`: A has
 * 0 and B has 1.
 */
const rowsOf = (vans: Van[]) => vans.map((van, key) => ({ ...van, key }));

// A rename is the least obvious case: Z is unknown to the loaded list and A is gone from the
// stored one. Z differs from the loaded A in one field only, so it counts as A renamed, and the
// user's "July" is laid over it.
test.each<[string, { mine: (Van & { key?: number })[]; stored: Van[]; merged: Van[] }]>([
  [
    "they added one, I changed another",
    {
      mine: [{ ...a, to: "July" }, b],
      stored: [a, b, { id: "C" }],
      merged: [{ ...a, to: "July" }, b, { id: "C" }],
    },
  ],
  [
    "we changed different fields of one",
    {
      mine: [{ ...a, to: "July" }, b],
      stored: [{ ...a, from: "April" }, b],
      merged: [{ id: "A", from: "April", to: "July" }, b],
    },
  ],
  ["they removed one that I left alone", { mine: [a, b], stored: [b], merged: [b] }],
  [
    "they removed one that I changed",
    { mine: [{ ...a, to: "July" }, b], stored: [b], merged: [{ ...a, to: "July" }, b] },
  ],
  [
    "I removed one, they added one",
    { mine: [{ ...b, key: 1 }], stored: [a, b, { id: "C" }], merged: [b, { id: "C" }] },
  ],
  [
    "I removed one that they changed",
    {
      mine: [{ ...b, key: 1 }],
      stored: [{ ...a, to: "July" }, b],
      merged: [b, { ...a, to: "July" }],
    },
  ],
  [
    "my own save, whose answer was lost",
    { mine: [a, b, { id: "C" }], stored: [a, b, { id: "C" }], merged: [a, b, { id: "C" }] },
  ],
  [
    "both added the same one, and I an empty one",
    {
      mine: [a, b, { id: "C", to: "July" }, { id: "" }],
      stored: [a, b, { id: "C", from: "May" }],
      merged: [a, b, { id: "C", from: "May", to: "July" }],
    },
  ],
  [
    "both added one, and they renamed one",
    {
      mine: [a, b, { id: "C" }],
      stored: [{ ...a, id: "Z" }, b, { id: "D" }],
      merged: [{ ...a, id: "Z" }, b, { id: "C" }, { id: "D" }],
    },
  ],
  [
    "they renamed one that I changed",
    {
      mine: [{ ...a, to: "July" }, b],
      stored: [{ ...a, id: "Z" }, b],
      merged: [{ ...a, id: "Z", to: "July" }, b],
    },
  ],
  [
    "I added two of one name, and they added one",
    {
      mine: [a, b, { id: "C" }, { id: "C", to: "July" }],
      stored: [a, b, { id: "C", from: "May" }],
      merged: [a, b, { id: "C", from: "May" }, { id: "C", to: "July" }],
    },
  ],
  [
    "I removed one, and the server worked both out again",
    {
      mine: [{ ...b, key: 1 }],
      stored: [
        { ...a, at: 2 },
        { ...b, at: 2, to: "July" },
      ],
      merged: [{ ...b, at: 2, to: "July" }],
    },
  ],
])("%s", (_case, { mine, stored, merged }) => {
  // In `mine` the key stands before the spread, so that a case's own key wins. After A is removed,
  // B is at position 0 but must keep key 1, or it would be compared with the loaded A.
  const lists = {
    loaded: rowsOf(LOADED),
    mine: mine.map((van, key) => ({ key, ...van })),
    stored: rowsOf(stored),
  };
  // Without `workedOut`, a removed A that comes back with `at: 2` would look changed by the
  // colleague and return to the list. An added row equal to `blank` is dropped.
  const rows = mergeRows(lists, {
    nameOf: ({ id }) => id,
    blank: { id: "", key: 0 },
    workedOut: ["at"],
  });
  expect(rows.map(({ key: _key, ...van }) => van)).toEqual(merged);
  // A key leads to the stored entry that the next save changes.
  for (const { key, id } of rows) expect(stored[key]?.id ?? id).toBe(id);
  // Unsaved rows are numbered from `stored.length` up, so they can't take the key of a stored one.
  expect(new Set(rows.map(({ key }) => key)).size).toBe(rows.length);
});
