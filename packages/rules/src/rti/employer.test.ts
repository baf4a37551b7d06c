/*
 * Covers the employer's references, e-mail addresses, the agent's profile and the header values
 * built from them. Saving and submitting are tested apart because they differ: a save accepts
 * empty references, while a submission reports them as missing. Header details that can't be used
 * are left out with a warning instead. Most cases override one field of the shared `company`, so
 * its references must stay valid for a case to show only its own fault.
 */
import { describe, expect, test } from "vitest";
import { agentAddressLines, headerString, validateAgentProfile } from "./agent.ts";
import { emailProblem } from "./email.ts";
import { normalizeRefs, submissionRefProblems, utrValid, validateRefs } from "./employerRefs.ts";
import { type HeaderInput, headerValues } from "./headerValues.ts";

const company = {
  companyType: "private_limited",
  payeReference1: "123",
  payeReference2: "A246",
  accountOfficeReference: "123PA00045678",
  utrNumber: "2234567890",
};

describe("employer references", () => {
  test.each([
    ["123", " 123/a246 ", "123", "A246"],
    ["123/a246", "", "123", "A246"],
    ["123 / a 246", "a246", "123", "A246"],
    ["", "123/A246", "123", "A246"],
    ["456", "123/A246", "456", "123/A246"],
    ["123/A246", "B99", "123/A246", "B99"],
    ["Unknown", null, "", ""],
    ["Pending", "Applied for", "", ""],
    ["123", "APPLIEDFOR", "123", ""],
    ["", "123/TBC", "123", ""],
    ["123", "TBC1", "123", "TBC1"],
  ])("office %s and reference %s", (payeReference1, payeReference2, officeNo, payeRef) => {
    // Either box may hold the whole "office/reference" pair, which is split when the other box is
    // empty or agrees with it. When the boxes disagree, as with 456 and 123/A246, both stay as
    // typed. Placeholder words become empty, but "TBC1" is kept as a real reference.
    expect(normalizeRefs({ payeReference1, payeReference2 })).toMatchObject({ officeNo, payeRef });
  });

  test("spaces, letter case and empty references are accepted", () => {
    const typed = { accountOfficeReference: "123pa 0004567x", utrNumber: "22345 67890" };
    const refs = normalizeRefs(typed);
    expect(refs).toMatchObject({ aoRef: "123PA0004567X", utr: "2234567890" });
    expect(validateRefs(refs)).toEqual([]);
    expect(validateRefs(normalizeRefs(null))).toEqual([]);
  });

  test.each([
    ["payeReference1", "A23", "COMPANY_OFFICE_NO_INVALID"],
    ["payeReference2", "A2468ABCDEF", "COMPANY_PAYE_REF_INVALID"],
    ["accountOfficeReference", "123PA0004567", "COMPANY_AO_REF_INVALID"],
    ["utrNumber", "2234567891", "COMPANY_UTR_INVALID"],
    ["utrNumber", "12345", "COMPANY_UTR_INVALID"],
  ])("a save refuses %s %s", (field, value, code) => {
    const problems = validateRefs(normalizeRefs({ ...company, [field]: value }));
    // An array in `toMatchObject` must match in length too, so this also proves that the other
    // references raise no problem.
    expect(problems).toMatchObject([{ code, field, cat: "data" }]);
  });

  test("a UTR check value of 10 or 11 maps to a single digit", () => {
    // Digits 2 to 10 are weighted 6, 7, 8, 9, 10, 5, 4, 3, 2, and the sum's remainder by 11 is
    // taken from 11. The first sum is 264, remainder 0, so 11 becomes 2, its first digit. The
    // second is 12, remainder 1, so 10 becomes 1. The third is 266, which gives 9 instead of 2.
    expect(["2234567890", "1000000006", "2234567891"].map(utrValid)).toEqual([true, true, false]);
  });

  test("each reference that blocks a submission is reported", () => {
    expect(submissionRefProblems(normalizeRefs(company))).toEqual([]);
    // `&` and `<` have a meaning in XML, yet they don't make a reference invalid.
    expect(submissionRefProblems(normalizeRefs({ ...company, payeReference2: "A&<6" }))).toEqual(
      [],
    );
    // A placeholder counts as missing, and the absent UTR isn't in the list because it doesn't
    // block a submission.
    const missing = submissionRefProblems(normalizeRefs({ payeReference1: "unknown" }));
    expect(missing.map(({ code, field }) => [code, field])).toEqual([
      ["FPS_REF_MISSING", "payeReference1"],
      ["FPS_REF_MISSING", "payeReference2"],
      ["FPS_REF_MISSING", "accountOfficeReference"],
    ]);
    const [invalid] = submissionRefProblems(normalizeRefs({ ...company, payeReference1: "A23" }));
    expect(invalid).toMatchObject({ code: "FPS_REF_INVALID", value: "A23" });
    expect(invalid?.message.split(" / ")).toEqual([invalid?.tr, invalid?.en]);
    expect(invalid?.en).toMatch(
      /^The HMRC office number .* is wrong \("A23"\): .* Correct it under Company → Edit\.$/u,
    );
  });
});

describe("e-mail and agent", () => {
  test.each([
    ["", null],
    [" a@b ", null],
    ["Ann.Lee@Example.com", null],
    ["ann", "noAt"],
    ["a@b@c", "manyAt"],
    ["o'neil@example.com", "badChar"],
    ["o\u0001neil@example.com", "badChar"],
    ["@", "length"],
    ["@ab", "noAt"],
    ["ab@", "noAt"],
    [`${"a".repeat(250)}@b.uk`, "length"],
  ])("%s: %s", (email, problem) => {
    expect(emailProblem(email)).toBe(problem);
  });

  test.each([
    [{ payeAgentIdCode: "AG-12 (a/b)", companyPostcode: "ec1a  1bb", email: "a@b" }, []],
    [{ payeAgentIdCode: "unknown" }, []],
    [{ payeAgentIdCode: "AG_123" }, ["AGENT_ID_INVALID"]],
    [
      { payeAgentIdCode: "1".repeat(36), companyPostcode: "123456789", email: "a" },
      ["AGENT_ID_INVALID", "AGENT_POSTCODE_INVALID", "EMAIL_INVALID"],
    ],
  ])("the profile %j has %j", (profile, codes) => {
    const problems = validateAgentProfile(profile);
    // The first postcode is 9 characters as typed and passes only because its double space is
    // collapsed, which leaves 8. "AG_123" is refused rather than repaired, since an ID is never
    // altered.
    expect(problems.map(({ code }) => code)).toEqual(codes);
    for (const { message, tr, en } of problems) expect(message.split(" / ")).toEqual([tr, en]);
  });

  test("an agent's address fits four lines", () => {
    // The first line is exactly 35 characters. Unlike in an employee's address, a line break here
    // separates parts just as a comma does.
    expect(
      agentAddressLines("Suite 5, Mill House, 12 High Street\nHolbeck, Leeds, West Yorkshire"),
    ).toEqual(["Suite 5, Mill House, 12 High Street", "Holbeck, Leeds, West Yorkshire"]);
    const [a, b, c, d, e] = ["a", "b", "c", "d", "e"].map((letter) => letter.repeat(30));
    // Two parts of 30 letters never share a line, so there are five lines. The last two are joined
    // and cut at 35: 30 + 2 leaves room for three letters.
    expect(agentAddressLines([a, b, c, d, e])).toEqual([a, b, c, `${d}, eee`]);
    // The word of 40 letters is cut into 35 and 5, and the remainder shares its line with the next
    // word.
    expect(agentAddressLines(`one two ${"x".repeat(40)} three`)).toEqual([
      "one two",
      "x".repeat(35),
      "xxxxx three",
    ]);
    expect(agentAddressLines("unknown")).toEqual([]);
    expect(headerString("Mill + Co @ Leeds")).toBe("Mill Co Leeds");
  });
});

describe("header values", () => {
  const agent = {
    payeAgentIdCode: "AG12345",
    agentName: "A".repeat(48),
    companyFullAddress: "1 Mill Lane, Leeds",
    companyPostcode: "ls1 1aa",
    email: "agent@example.com",
  };
  const clientOfAgent = { ...company, registryType: "agent" };
  const warned = (input: HeaderInput) =>
    headerValues(input).warnings.map(({ code, field }) => `${code} ${field}`);

  test("a valid company gives no warnings", () => {
    const principalEmail = ["o'neil@example.com", " office@example.com "];
    // The first usable e-mail is taken, and the bad one before it causes no warning. The agent
    // passed in is ignored because this company isn't registered through one.
    expect(headerValues({ company, agent, principalEmail })).toMatchObject({
      problems: [],
      sender: "Employer",
      utrKind: "COTAXRef",
      utr: "2234567890",
      principalEmail: "office@example.com",
      agent: null,
      warnings: [],
    });
    expect(headerValues({ company: clientOfAgent, agent }).agent).toEqual({
      id: "AG12345",
      company: "A".repeat(35),
      lines: ["1 Mill Lane, Leeds"],
      postCode: "LS1 1AA",
      email: "agent@example.com",
    });
    // Without the agent's details there is nothing to send, even for an agent's client.
    expect(headerValues({ company: clientOfAgent }).agent).toBeNull();
  });

  test.each<[string, HeaderInput, string[]]>([
    [
      "no company type",
      { company: { ...company, companyType: "" } },
      ["FPS_UTR_OMITTED companyType"],
    ],
    [
      "a wrong UTR",
      { company: { ...company, utrNumber: "2234567891" } },
      ["FPS_UTR_OMITTED utrNumber"],
    ],
    [
      "an unknown UTR",
      { company: { ...company, utrNumber: "unknown" } },
      ["FPS_UTR_OMITTED utrNumber"],
    ],
    ["no UTR", { company: { ...company, utrNumber: "" } }, []],
    ["no good e-mail", { company, principalEmail: ["", "a"] }, ["FPS_EMAIL_OMITTED principal"]],
    [
      "an agent whose every detail is wrong",
      {
        company: clientOfAgent,
        agent: { payeAgentIdCode: "A_1", companyPostcode: "123456789", email: "a" },
      },
      [
        "FPS_AGENT_ID_OMITTED payeAgentIdCode",
        "FPS_AGENT_POSTCODE_OMITTED companyPostcode",
        "FPS_EMAIL_OMITTED agent",
      ],
    ],
  ])("%s", (_, input, warnings) => {
    // An empty UTR is left out silently, but a placeholder or a wrong one is reported, so the user
    // learns that what was typed isn't sent.
    expect(warned(input)).toEqual(warnings);
  });

  test("an EPS omits the self-assessment reference without a warning", () => {
    const soleTrader = { ...company, companyType: "solo_trader" };
    // Without a `kind`, a sole trader's reference is sent, so the empty one below comes from the
    // EPS alone.
    expect(headerValues({ company: soleTrader }).utr).toBe("2234567890");
    expect(headerValues({ company: soleTrader, kind: "EPS" })).toMatchObject({
      utr: "",
      warnings: [],
    });
  });
});
