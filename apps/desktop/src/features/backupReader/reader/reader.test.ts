import { gzipSync, zipSync } from "fflate";
import { describe, expect, test } from "vitest";
import { backupOf, FPS, PASSWORD, workbookOf } from "../../../../test/backups/backups.ts";
import { backupText, previewBinary, printableText } from "./bytes.ts";
import { messageBlocks } from "./govTalk.ts";
import { extractStructuredCompanies, extractStructuredEmployees } from "./names.ts";
import { maskPasswords } from "./passwords.ts";
import { extractStructuredPayrolls } from "./payRecords.ts";
import { detectFormat, MAX_FILE_BYTES, pbuProcessor, TOO_LARGE } from "./pbuProcessor.ts";
import { buildRelationalData } from "./relations.ts";
import { emailAddresses, namesEndingIn } from "./search.ts";
import { extractEmployees, extractMetadata, identifySections } from "./simpleLists.ts";

const bytesOf = (text: string) => new Uint8Array(Buffer.from(text));
const namesOf = (list: { name: string }[]) => list.map(({ name }) => name);

describe("bytes", () => {
  test.each([
    ["binary", new Uint8Array()],
    ["binary", backupOf(FPS)],
    ["binary", bytesOf("{ not JSON")],
    ["json", bytesOf('\uFEFF {"a": 1}')],
    ["xml", bytesOf(FPS)],
    ["excel", workbookOf([["Name"]])],
    ["compressed", zipSync({ "notes.txt": bytesOf("no workbook") })],
    ["compressed", gzipSync(bytesOf("text"))],
  ])("a file is detected as %s (%#)", (format, bytes) => {
    expect(detectFormat(bytes)).toBe(format);
  });

  test("the preview counts bytes, finds text runs and names special formats", () => {
    const { patterns, hexPreview } = previewBinary(bytesOf("abc\0\0wxyz"));
    expect(hexPreview).toBe("61 62 63 00 00 77 78 79 7a");
    expect(patterns.textStrings).toEqual(["wxyz"]);
    expect(patterns.repeatedBytes.map(([value]) => value)).toEqual([0, 97, 98, 99, 119]);

    const formatsOf = (bytes: Uint8Array) => previewBinary(bytes).specialFormat.possibleFormats;
    expect(formatsOf(Uint8Array.from({ length: 256 }, (_, at) => at))).toEqual(["Encrypted"]);
    expect(formatsOf(bytesOf("PK SQLite"))).toEqual(["ZIP", "SQLite"]);
    expect(formatsOf(bytesOf(`${" ".repeat(100)}SQLite`))).toEqual([]);
    expect(backupText(bytesOf("\0 Zoë  Hart\n"))).toBe("Zo Hart");
  });

  test("a workbook is read by rows, and a file over the limit is refused", async () => {
    const book = workbookOf([
      ["Name", "Pay"],
      ["Alice", 2500],
    ]);
    expect(await pbuProcessor.processFile(new File([new Uint8Array(book)], "a"))).toMatchObject({
      data: {
        sheets: {
          Staff: [
            ["Name", "Pay"],
            ["Alice", 2500],
          ],
        },
      },
    });
    const huge = new File([new Uint8Array(MAX_FILE_BYTES + 1)], "huge.pbu");
    expect(await pbuProcessor.processFile(huge)).toEqual({ success: false, error: TOO_LARGE });
  });
});

describe("the gateway password", () => {
  test.each([
    ["in a whole message", Buffer.from(FPS)],
    ["in 16-bit text", Buffer.from(FPS, "utf16le")],
    ["with a marker in its tags", Buffer.from(FPS.replaceAll("Value>", "Va~~~03lue>"))],
    ["with a namespace prefix", Buffer.from(FPS.replaceAll(/(<\/?)(Value|IDAu)/gu, "$1gt:$2"))],
    ["in a message cut off after it", Buffer.from(FPS.slice(0, FPS.indexOf("</Value>")))],
  ])("is masked %s", (_, stored) => {
    const shown = (bytes: Uint8Array) => backupText(bytes).replaceAll(" ", "");
    const secret = PASSWORD.replaceAll(" ", "");
    expect(shown(stored)).toContain(secret);
    expect(shown(maskPasswords(new Uint8Array(stored)))).not.toMatch(/Copper|Kettle|4711/u);
  });

  test("another element called Value is kept", () => {
    const text = `${FPS}<Value>12</Value>`;
    expect(printableText(maskPasswords(bytesOf(text)))).toMatch(/<Value>12<\/Value>$/u);
  });
});

describe("guesses", () => {
  test("companies", () => {
    const text = "xx Acme Widgets Ltd and Beta Group Limited, Client: Gamma Holdings 12 a@b-c.com";
    expect(namesOf(extractStructuredCompanies(text))).toEqual([
      "xx Acme Widgets Ltd",
      "xx Acme Widgets Ltd and Beta Group Limited",
      "Gamma Holdings",
    ]);
  });

  test("people", () => {
    const text =
      "Alpha Bravo 1 Dear ALPHA BRAVO 2 Mr ONLY UPPER 3 Payroll Manager 4 Name: Al Bravo";
    expect(extractStructuredEmployees(text)).toMatchObject([
      { id: "employee_1", name: "Alpha Bravo" },
    ]);
    const twice = "Name: Alpha Bravo 42 Employee: Alpha Bravo 7";
    expect(namesOf(extractEmployees(twice))).toEqual(["Alpha Bravo"]);
  });

  test("figures, the date and section markers", () => {
    const { all } = extractStructuredPayrolls("Salary: 2000; Pension 5; 1,234.56");
    expect(all.map(({ category, value }) => `${category} ${value}`).join()).toBe(
      "salary 2000,other 5,other 2000,other 5,other 1,other 234.56",
    );
    expect(extractMetadata("123 12345678901").backupDate).toBe("1234-56-78");
    expect(identifySections("~~~ DATA").map(({ position }) => position)).toEqual([0, 4]);
  });

  test("relations go both ways", () => {
    const text = "Alpha Bravo; Client: Alpha Bravo Trading; Payslip: May Alpha Bravo; Period: Bra;";
    const { relationships } = buildRelationalData(text);
    const values = (records: { value: string }[] = []) => records.map(({ value }) => value);
    expect(namesOf(relationships.companyEmployees["company_1"] ?? [])).toEqual(["Alpha Bravo"]);
    expect(values(relationships.employeePayrolls["employee_1"])).toEqual([
      "May Alpha Bravo",
      "Bra",
    ]);
    expect(values(relationships.companyPayrolls["company_1"])).toEqual(["Bra"]);
  });

  test.each([
    [emailAddresses, /[\w.%+-]+@[a-z\d.-]+\.[a-z]{2,}/giu, ["a", "@", ".", "co", "1", " "]],
    [namesEndingIn("Ltd"), /[a-z][a-z &.,]{5,50} +ltd/giu, ["abcdefghijk", " Ltd", " x", "1"]],
    [
      (text: string) => [...messageBlocks(text)],
      /<\?xml[^>]*\?>.*?<\/GovTalkMessage>/gu,
      ["<?xml ", "?>", ">", "</GovTalkMessage>"],
    ],
  ])("the linear scan finds what the plain pattern finds (%#)", (scan, pattern, pieces) => {
    let seed = 1;
    const piece = () => pieces[(seed = (seed * 48_271) % 2_147_483_647) % pieces.length];
    const text = Array.from({ length: 20_000 }, piece).join("");
    expect(scan(text)).toEqual(text.match(pattern));
  });
});
