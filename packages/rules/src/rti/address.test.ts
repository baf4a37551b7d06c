/*
 * Pins down how a typed employee address becomes what the FPS carries, and which problem is
 * reported when it can't. The cases go from postcodes, through line packing and the checks of a
 * whole address, to messages and place names. `abroad` spreads `uk`, and the refusal rows spread
 * one of the two, so a change to `uk` reaches accepted and refused cases alike. Some rows hold
 * several faults at once to fix the order of the checks.
 */
import { describe, expect, test } from "vitest";
import {
  addressMessage,
  addressProblemFor,
  employeeAddressLines,
  validateEmployeeAddress,
} from "./address.ts";
import {
  isNorthernIrelandPostcode,
  needsWorkplacePostcode,
  normaliseUkPostcode,
} from "./postcode.ts";
import { isCrownDependencyAddress, isUkCountryName } from "./ukPlaces.ts";

describe("UK postcodes", () => {
  test.each([
    ["e1 6an", "E1 6AN"],
    ["  SW1A   1AA ", "SW1A 1AA"],
    ["ls62ab", "LS6 2AB"],
    ["BT1 1AA", "BT1 1AA"],
    ["SW1A-1AA", null],
    ["ZZ99 9ZZZ", null],
    ["LS6 2AC", null],
    ["12345", null],
    [null, null],
  ])("%s is %s", (typed, postcode) => {
    // Case and spacing are repaired, but a hyphen is not. "LS6 2AC" has the right shape and still
    // fails, because C is never used in the last two letters of a UK postcode.
    expect(normaliseUkPostcode(typed)).toBe(postcode);
  });

  test("in Northern Ireland, and where an NI letter needs the workplace's", () => {
    expect(["bt11aa", "B1 1AA", "BT"].map(isNorthernIrelandPostcode)).toEqual([true, false, false]);
    // Letters match despite case and spaces, but only inside a list: the bare string "F" gives
    // false.
    expect([["A", " f "], ["A", null], "F"].map(needsWorkplacePostcode)).toEqual([
      true,
      false,
      false,
    ]);
  });
});

describe("address lines", () => {
  test.each([
    [
      "Flat 4, Riverside Court, 12 High Street",
      "London",
      ["Flat 4, Riverside Court", "12 High Street", "London"],
    ],
    [
      "Flat 4\r\nRiverside Court\n12 High Street",
      "London",
      ["Flat 4", "Riverside Court", "12 High Street", "London"],
    ],
    ["London", "LONDON", ["London"]],
    ["a,b,,c\n", "", ["a, b, c"]],
    [undefined, null, []],
  ])("%j with the town %s", (box, town, lines) => {
    // The first row breaks at a comma because 23 + 2 + 14 = 39 characters exceed 35. In the
    // second, line breaks split parts that would have fitted together. A town already present in
    // other letter case isn't added again.
    expect(employeeAddressLines(box, town)).toEqual({ lines, tooLong: [] });
  });

  const uk = { fullAddress: "12 High Street", city: "London", postcode: "sw1a1aa" };
  const abroad = { ...uk, addressAbroad: "evet", foreignCountry: " Côte  d’Ivoire " };
  // One character more than `MAX_LINE` allows.
  const long = "x".repeat(36);

  test("a good address comes back as it is stored", () => {
    const lines = ["12 High Street", "London"];
    expect(validateEmployeeAddress({ ...uk, foreignCountry: "France" })).toEqual({
      ok: true,
      value: { lines, postcode: "SW1A 1AA", addressAbroad: false, foreignCountry: "" },
    });
    // "evet" counts as yes, so the UK postcode is dropped. The country is checked in its ASCII
    // form but stored with its accent.
    expect(validateEmployeeAddress(abroad)).toEqual({
      ok: true,
      value: { lines, postcode: "", addressAbroad: true, foreignCountry: "Côte d’Ivoire" },
    });
    expect(validateEmployeeAddress({ ...uk, postcode: " " })).toMatchObject({ ok: true });
  });

  test.each([
    [
      { ...abroad, foreignCountry: " ", postcode: "?", city: long },
      "FOREIGN_COUNTRY_REQUIRED",
      "foreignCountry",
    ],
    [
      { ...abroad, foreignCountry: "The United Kingdom" },
      "FOREIGN_COUNTRY_IS_UK",
      "foreignCountry",
    ],
    [{ ...abroad, foreignCountry: "Birleşik Krallık" }, "FOREIGN_COUNTRY_IS_UK", "foreignCountry"],
    [{ ...abroad, foreignCountry: "1st Land" }, "FOREIGN_COUNTRY_INVALID", "foreignCountry"],
    [{ ...abroad, foreignCountry: "日本" }, "FOREIGN_COUNTRY_INVALID", "foreignCountry"],
    [{ ...uk, postcode: "JE2 3AB" }, "POSTCODE_CROWN_DEPENDENCY", "postcode"],
    [{ ...uk, postcode: "?", fullAddress: "1\n2\n3\n4\n5" }, "POSTCODE_INVALID", "postcode"],
    [{ ...uk, fullAddress: "1\n2\n3\n4" }, "ADDRESS_TOO_MANY_LINES", "fullAddress"],
    [{ ...uk, fullAddress: long }, "ADDRESS_LINE_TOO_LONG", "fullAddress"],
    [{ ...uk, city: long }, "CITY_TOO_LONG", "city"],
    [{ ...uk, fullAddress: "London" }, "ADDRESS_LINES_MIN", "fullAddress"],
  ])("%j is refused with %s", (fields, code, field) => {
    // The country or postcode is checked before the lines, so the first row reports neither its
    // long city nor its postcode, which isn't read abroad. Four typed lines plus the town make
    // five, one too many.
    expect(validateEmployeeAddress(fields)).toMatchObject({ ok: false, code, field });
  });

  test("two lines are asked for only where an HMRC rule does", () => {
    const oneLine = { fullAddress: "1 Mill Lane" };
    // By default the employee has a NINO and isn't starting, so no rule applies and one line is
    // enough.
    expect(addressProblemFor(oneLine)).toBeNull();
    expect(addressProblemFor(oneLine, { hasNino: false })).toMatchObject({
      code: "ADDRESS_LINES_MIN",
      rules: ["7823"],
    });
    expect(
      addressProblemFor({ ...oneLine, addressAbroad: true, foreignCountry: "France" }),
    ).toMatchObject({ code: "ADDRESS_LINES_MIN", rules: ["7825"] });
    expect(addressProblemFor(oneLine, { starting: true })).toEqual({
      code: "STARTER_ADDRESS",
      field: "fullAddress",
      params: {},
      rules: ["7829"],
    });
    // Only the codes in `LINE_CODES` turn into STARTER_ADDRESS; a postcode problem keeps its own
    // code.
    expect(addressProblemFor({ ...uk, postcode: "?" }, { starting: true })).toMatchObject({
      code: "POSTCODE_INVALID",
    });
  });

  test("a message splits into its two languages whatever line it quotes", () => {
    // The quoted line holds the separator between the languages and `$&`, which a plain
    // replacement string would expand. Left as it is, " / " would appear in both halves and give
    // four parts.
    const message = addressMessage("ADDRESS_LINE_TOO_LONG", { line: "Flat 1 / $& 2" });
    expect(message.split(" / ")).toHaveLength(2);
    expect(message).toContain("Flat 1/$& 2");
    // Every object inherits `toString`, so the lookup must accept own keys only.
    expect(addressMessage("toString")).toBe("toString");
  });

  test("Crown dependencies by name and by postcode", () => {
    expect(["the isle of  man", "İngiltere", "France", ""].map(isUkCountryName)).toEqual([
      true,
      true,
      false,
      false,
    ]);
    expect(isCrownDependencyAddress("1 Pier Road", "St Helier JE2 3AB")).toBe(true);
    expect(isCrownDependencyAddress("1 Quay, Isle-of-Man", "")).toBe(true);
    // "Jerseyfield" begins with an island's name, but a longer word must not count as a match.
    expect(isCrownDependencyAddress("Jerseyfield 2", "Hermitage")).toBe(false);
  });
});
