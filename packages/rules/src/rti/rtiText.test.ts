/*
 * Pins the cleaning of names, addresses, telephone numbers and account texts for HMRC's fields.
 * The ASCII reduction comes first because most of the other conversions start from it; they differ
 * in the characters they then let through.
 */
import { describe, expect, test } from "vitest";
import {
  rtiAccountText,
  rtiContactFore,
  rtiContactSur,
  rtiEmpLine,
  rtiInitials,
  rtiLine,
  rtiName,
  rtiPhone,
  toAscii,
} from "./rtiText.ts";

describe("text as HMRC's fields take it", () => {
  // An object whose `toString` is no function must give an empty string, since converting it with
  // `String` would throw.
  test.each([
    ["Öztürk", "Ozturk"],
    ["Şahin", "Sahin"],
    ["İSTANBUL, Işık", "ISTANBUL, Isik"],
    ["Straße Ægir Ørsted Łódź Þór", "Strasse AEgir Orsted Lodz Thor"],
    ["O’Brien O`Brien O´Brien Oʼbrien", "O'Brien O'Brien O'Brien O'brien"],
    ["Smith–Jones\u2011Ray", "Smith-Jones-Ray"],
    ["ﬁ\u00A0１２", "fi 12"],
    [null, ""],
    [{ toString: 1 }, ""],
    [12, "12"],
  ])("%s in ASCII is %s", (text, ascii) => {
    expect(toAscii(text)).toBe(ascii);
  });

  test.each([
    ["Şükrü Öztürk & Co.", "Sukru Ozturk Co"],
    ["Anne-Marie 2nd", "Anne-Marie nd"],
    ["’-Anne ", "Anne"],
    ["王小明 42", ""],
    ["x".repeat(40), "x".repeat(40)],
  ])("the name %s", (text, name) => {
    expect(rtiName(text)).toBe(name);
  });

  // The first closing bracket goes with a removed opening one, so "(left)" stays whole. For a
  // quote it is the last one, which keeps 'Old' inside the double quotes.
  test.each([
    ["#12 Mill\tLane", "No 12 Mill Lane"],
    ["(Rear) 5 High St (left)", "Rear 5 High St (left)"],
    ["'The Willows'", "The Willows"],
    ["\"The 'Old' Mill\"", "The 'Old' Mill"],
    ["--£ 5 High St @ Mill", "5 High St Mill"],
    ["-- ()", ""],
  ])("the employee's address line %s", (text, line) => {
    expect(rtiEmpLine(text)).toBe(line);
  });

  // The extension is cut before the country code is replaced by 0. Other countries' numbers lose
  // only the plus sign.
  test.each([
    ["+44 (0) 20 7946 0000 ext 12", "020 7946 0000"],
    ["+44 (0) 113 496 0000 ext. 12", "0113 496 0000"],
    ["0044 161 496 0000", "0161 496 0000"],
    ["0044 (0)161 496 0000", "0161 496 0000"],
    ["07700 900123 extension 5", "07700 900123"],
    ["+1 (555) 010-0000", "1 (555) 010-0000"],
    ["n/a", ""],
    ["1".repeat(40), "1".repeat(35)],
  ])("the telephone number %s", (text, phone) => {
    expect(rtiPhone(text)).toBe(phone);
  });

  // The input is so long that a quadratic algorithm would exceed the test timeout.
  test("a telephone number of two million spaces is read", () => {
    // Without digits after it, "ext" is no extension; the character filter removes it.
    expect(rtiPhone(`1${" ".repeat(2_000_000)}ext`)).toBe("1");
  });

  test("header lines, contacts, initials and accounts each use their own character set", () => {
    expect(rtiLine("£5 ~ [Unit #3] | a@b")).toBe("£5 ~ [Unit #3] a@b");
    expect(rtiContactFore("Mary Ann")).toBe("Mary");
    expect(rtiContactFore("Jean-Luc")).toBe("Jean-Luc");
    expect(rtiContactSur("Smith & Co. (2) #4")).toBe("Smith & Co. (2) 4");
    expect(rtiInitials("Ada", "", "Lovelace")).toBe("AL");
    expect(rtiInitials("a", "b", "c", "d", "e", "f", "g")).toBe("abcde");
    expect(rtiAccountText("Şükrü Öztürk & Co.")).toBe("Sukru Ozturk & Co.");
    // Five characters are "Mill " and the space left by the cut is trimmed.
    expect(rtiAccountText("Mill Lane Trust", 5)).toBe("Mill");
  });
});
