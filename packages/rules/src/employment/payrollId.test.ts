/*
 * Pins down the payroll ID rules with tables of examples: which spellings count as one ID, how an
 * ID splits into a numbered pattern, how a company's next ID follows from the IDs in use, and when
 * the record of HMRC's ID is replaced or locked. The cases share only constant fixtures, which no
 * test changes, so their order doesn't matter.
 */
import { describe, expect, test } from "vitest";
import {
  companyPayeRef,
  isFirstMonthDay,
  isNewerHmrcRecord,
  lockStateOf,
} from "./payrollIdAtHmrc.ts";
import { payrollIdKey } from "./payrollIdKey.ts";
import { derivePrefix, toBaseLetters } from "./payrollIdPrefix.ts";
import {
  dominantPattern,
  maxInPattern,
  nextInPattern,
  parsePattern,
  prefixPattern,
  seriesFor,
} from "./payrollIdSeries.ts";

// Case, separators and the leading zeros of each run of digits don't count: A01-002 becomes A, 1
// and 2, hence A12. Other zeros do, so D10 stays apart from D1.
test.each([
  ["D1", ["d1", "D01", "D-1", "d 001", "D.1"]],
  ["1", ["001", "1"]],
  ["0", ["000", "0"]],
  ["A12", ["A01-002", "A1-2", "a12"]],
  ["D10", ["D10", "D010"]],
  ["D1A", ["D1A", "d-01/a"]],
  ["1005", ["1005", "0100-5"]],
  ["KEF1", ["kef001", "KEF1"]],
  ["ŞAH1", ["şah01"]],
])("%s is the key of %j", (key, ids) => {
  expect([...new Set(ids.map(payrollIdKey))]).toEqual([key]);
});

// The parts read prefix|separator|number/digits|suffix. The last run of digits is the number, so
// 2024 stays in the prefix of 2024/07A. Fifteen digits always fit a safe integer; sixteen may not.
test.each<[string, string | null]>([
  ["KEF01", "KEF||1/2 padded|"],
  ["D14", "D||14/2|"],
  ["2024/07A", "2024|/|7/2 padded|A"],
  [" D-5 ", "D|-|5/1|"],
  ["17", "||17/2|"],
  ["ABC", null],
  ["1".repeat(15), `||${"1".repeat(15)}/15|`],
  ["1".repeat(16), null],
])("%s reads as %s", (id, parts) => {
  const parsed = parsePattern(id);
  const { prefix, sep, num, digits, padded, suffix } = parsed ?? {};
  const text = [prefix, sep, `${num}/${digits}${padded ? " padded" : ""}`, suffix].join("|");
  // Without a match the text is built from undefined parts, so the null itself is compared
  // instead.
  expect(parsed && text).toBe(parts);
});

describe("a company's series", () => {
  const d1to14 = Array.from({ length: 14 }, (_, index) => `D${index + 1}`);

  test("is the one that most IDs follow", () => {
    // The blank ID isn't counted: 14 + 2 makes 16. Outliers are listed trimmed.
    expect(dominantPattern([...d1to14, "", " KEF01 ", "none"])).toMatchObject({
      pattern: { prefix: "D", sep: "", suffix: "", width: 0 },
      count: 14,
      max: 14,
      total: 16,
      ambiguous: false,
      outliers: ["KEF01", "none"],
    });
    // The same series, whichever way its letters and zeros are written.
    expect(dominantPattern(["gem1", "GEM002", "x9"])).toMatchObject({
      pattern: { prefix: "gem", width: 3 },
      count: 2,
    });
    expect(dominantPattern([])).toMatchObject({ pattern: null, total: 0, candidates: [] });
  });

  test("is ambiguous when two series have the same number of IDs", () => {
    const found = dominantPattern(["A1", "B-7", "x"]);
    expect(found).toMatchObject({ pattern: null, ambiguous: true, max: 0, outliers: ["x"] });
    // The candidate with the higher number comes first here, although A1 was given first;
    // seriesFor falls back on it despite the tie.
    expect(found.candidates.map(({ prefix, max }) => prefix + max)).toEqual(["B7", "A1"]);
    expect(seriesFor("Acme", ["A1", "B-7"])).toMatchObject({
      pattern: { prefix: "B", sep: "-" },
      ambiguous: true,
    });
  });

  // D-5 isn't in the D series, yet it uses up D5, so D6 follows D4. A reserved 7 outranks the
  // highest ID, D2. KEF99 outgrows its width, and without IDs the company name supplies the
  // prefix.
  test.each<[string[], number, string]>([
    [d1to14, 0, "D15"],
    [["D1", "D2", "D3", "D4", "D-5"], 0, "D6"],
    [["D1", "D2"], 7, "D8"],
    [["GEM001", "GEM003"], 0, "GEM004"],
    [["KEF99"], 0, "KEF100"],
    [[], 0, "GUN01"],
  ])("continues from %j, %i reserved, with %s", (ids, floor, next) => {
    const { pattern } = seriesFor("Güneş Tekstil", ids);
    expect(nextInPattern(pattern, ids, floor).id).toBe(next);
  });

  // GEM-1 has the same key as GEM1. The highest number in the GEM pattern is 0, so the search has
  // to pass 60 taken numbers.
  test("skips numbers already used with different formatting", () => {
    const held = Array.from({ length: 60 }, (_, index) => `GEM-${index + 1}`);
    const gem = prefixPattern("GEM");
    expect(maxInPattern(gem, held)).toBe(0);
    expect(nextInPattern(gem, held, 0)).toEqual({ number: 61, id: "GEM61" });
  });
});

// Short words run on into the next, as in ALL. EMP stands in for a name without letters and isn't
// cut to two.
test.each([
  ["Güneş Tekstil", "GUN", "GU"],
  ["Işık Gıda Ürünleri Ltd", "IGU", "IG"],
  ["Al Ltd", "ALL", "AL"],
  ["Café Bleu", "CAF", "CA"],
  ["123 456", "EMP", "EMP"],
  ["", "EMP", "EMP"],
])("%s gives %s or %s", (name, three, two) => {
  expect([derivePrefix(name), derivePrefix(name, 2)]).toEqual([three, two]);
});

test("only diacritics are removed", () => {
  // Unicode decomposition leaves ı alone, and its compatibility form would turn № into No.
  expect(toBaseLetters("ğüşıöç ĞÜŞİÖÇ é-№ 5")).toBe("gusioc GUSIOC e-№ 5");
});

describe("what HMRC holds", () => {
  const held = {
    id: "D1",
    source: "fps",
    payeRef: "123/A246",
    taxYearStart: 2026,
    submittedAt: "2026-10-01T09:00:00Z",
  } as const;
  // Each row overrides the held record, then the candidate. The tax year decides before the time
  // sent, which counts only within one year. A candidate without an ID is turned down first, even
  // if none is held.
  test.each<[string, object, object, boolean]>([
    ["a later FPS of the year", {}, { submittedAt: "2026-10-02T09:00:00Z" }, true],
    ["one sent at the same time", {}, {}, true],
    ["an earlier one", {}, { submittedAt: "2026-09-30T09:00:00Z" }, false],
    ["a closed year's, sent later", {}, { taxYearStart: 2025, submittedAt: "2027-01-01" }, false],
    ["a new year's, sent earlier", {}, { taxYearStart: 2027, submittedAt: "2026-01-01" }, true],
    ["any after earlier software", { source: "previous-software" }, { taxYearStart: 2020 }, true],
    ["any in another scheme", { payeRef: "999/Z1" }, { taxYearStart: 2020 }, true],
    ["the first", { id: "" }, { taxYearStart: 2020 }, true],
    ["one without an ID", { id: "" }, { id: "" }, false],
  ])("%s: is updated by %j", (_name, before, candidate, isNewer) => {
    const [now, next] = [
      { ...held, ...before },
      { ...held, ...candidate },
    ];
    expect(isNewerHmrcRecord(now, next, "123/A246")).toBe(isNewer);
  });

  test("locks the ID", () => {
    const free = {
      hmrcId: null,
      unknownOld: false,
      inFlight: 0,
      maybeSent: 0,
      leaverReported: false,
    };
    // The last three states set two facts at once to prove the precedence: leaver, then inFlight,
    // then maybeSent, then locked.
    const states = [
      free,
      { ...free, unknownOld: true },
      { ...free, hmrcId: "D1", maybeSent: 1 },
      { ...free, maybeSent: 1, inFlight: 1 },
      { ...free, inFlight: 1, leaverReported: true },
    ].map(lockStateOf);
    expect(states).toEqual(["free", "locked", "maybeSent", "inFlight", "leaver"]);
  });

  test("companyPayeRef normalises the scheme reference, and isFirstMonthDay covers tax month 1", () => {
    const refs = [
      { payeReference1: "123", payeReference2: " a246 " },
      { payeReference1: "123/A246", payeReference2: "" },
      { payeReference2: "A246" },
      {},
    ].map(companyPayeRef);
    expect(refs).toEqual(["123/A246", "123/A246", "", ""]);
    // Tax month 1 runs from 6 April to 5 May, both included.
    const days = ["2026-04-05", "2026-04-06", "2026-05-05", "2026-05-06"];
    expect(days.map(isFirstMonthDay)).toEqual([false, true, true, false]);
  });
});
