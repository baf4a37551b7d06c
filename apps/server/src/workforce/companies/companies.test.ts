/*
 * Exercises adding, editing and listing companies through a running test API. Each test signs in a
 * new agent, who already owns one company, and the expected counts include it. Answers are
 * compared with the stored records and the audit rows, because the gateway password is left out of
 * every answer checked here. Requests go out as that agent unless a test passes somebody else's
 * token.
 */
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from "vitest";
import { readField } from "../../platform/secretBox.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Logs } from "../../records/core/logs.ts";
import { startTestApi, type TestApi } from "../../../test/api.ts";
import { makeEmployee } from "../../../test/payRuns.ts";
import { makeCompany, type SignedInOwner, signedIn } from "../../../test/people.ts";

let api: TestApi;
let agent: SignedInOwner;
beforeAll(async () => {
  api = await startTestApi();
});
afterAll(() => api.stop());
beforeEach(async () => {
  agent = await signedIn("agent");
});

/**
 * The body is left out altogether when undefined, so that GET requests carry none.
 */
const ask = (method: string, path = "", body?: unknown, { token }: { token: string } = agent) =>
  api.call(method, `/companies${path}`, { token, ...(body !== undefined && { body }) });
/**
 * The password has to be selected by name, since the model leaves it out by default. orFail makes
 * a missing company fail here and not in a later comparison.
 */
const stored = (id: string) =>
  Companies.findById(id).select("+agentGatewayPassword").orFail().lean<Company>();

/**
 * The smallest form that is accepted; its padded name shows that texts are trimmed.
 */
const FORM = { companyName: " Lee Bakery Ltd ", companyType: "private_limited" };

describe("adding a company", () => {
  test("HMRC's references are stored in HMRC's form, and only the form's own fields are taken", async () => {
    // payeReference2 holds the whole reference, "123/a246", of which only "A246" is stored there.
    // The last two fields aren't part of the form: the record must keep the signed-in agent's id,
    // and owner must stay false.
    const { status, body } = await ask("POST", "", {
      ...FORM,
      payeReference1: "123",
      payeReference2: "123/a246",
      accountOfficeReference: "635pa 00045678",
      utrNumber: "22345 67890",
      companyEmail: " Office@Bakery.test ",
      companyPostcode: "yo1 7hh",
      taxYear: " 2026-27 ",
      establishmentDate: "2019-02-28T00:00:00.000Z",
      companyWebsites: " bakery.test ",
      agentGatewayPassword: " gateway secret ",
      owner: true,
      agentId: "0".repeat(24),
    });
    expect(status).toBe(201);
    expect(body).toMatchObject({ success: true, message: "Şirket başarıyla oluşturuldu" });
    expect(body.data).not.toHaveProperty("agentGatewayPassword");
    const company = await stored(body.data._id);
    expect(company).toMatchObject({
      agentId: agent.user._id,
      owner: false,
      registryType: "agent",
      companyName: "Lee Bakery Ltd",
      payeReference1: "123",
      payeReference2: "A246",
      accountOfficeReference: "635PA00045678",
      utrNumber: "2234567890",
      companyEmail: "Office@Bakery.test",
      companyPostcode: "YO1 7HH",
      taxYear: "2026-27",
      establishmentDate: new Date("2019-02-28"),
      companyWebsites: "https://bakery.test",
    });
    // The stored text must not show the password. readField gets it back with the collection, the
    // field and the record's id, and returns it without the blanks around it, so it was trimmed
    // before being sealed.
    const sealed = company.agentGatewayPassword ?? "";
    expect(sealed).not.toContain("secret");
    const place = ["companies", "agentGatewayPassword", company._id] as const;
    expect(readField(...place, sealed)).toBe("gateway secret");

    const row = await Logs.findOne({ companyId: company._id }).lean();
    expect(row).toMatchObject({ action: "company.created", after: { utrNumber: "2234567890" } });
    // Even the sealed text must stay out of the audit log.
    expect(JSON.stringify(row)).not.toContain(sealed);
  });

  test("references that HMRC issues later may be empty", async () => {
    // Words that people type while they wait for a reference are stored as empty texts, like null
    // or an omitted field. An empty date becomes null instead.
    const none = { payeReference1: "unknown", payeReference2: "Applied for", utrNumber: null };
    const { body } = await ask("POST", "", { ...FORM, ...none, establishmentDate: "" });
    expect(await stored(body.data._id)).toMatchObject({
      payeReference1: "",
      payeReference2: "",
      accountOfficeReference: "",
      utrNumber: "",
      establishmentDate: null,
    });
  });

  // Each row spoils a single field of the valid form, so the code and the field in the answer can
  // only come from that one. The 30th of February and the hour 25 look like dates but don't exist.
  // The Accounts Office reference is one character short, at 12 instead of 13. The UTR differs
  // from the accepted 2234567890 only in its last digit, so it isn't refused for its length.
  test.each([
    [{ companyName: "  " }, "COMPANY_NAME_REQUIRED", "companyName"],
    [{ establishmentDate: "2019-02-30" }, "COMPANY_DATE_INVALID", "establishmentDate"],
    [{ establishmentDate: "2019-02-28T25:00" }, "COMPANY_DATE_INVALID", "establishmentDate"],
    [{ companyType: "plc_unknown" }, "COMPANY_TYPE_REQUIRED", "companyType"],
    [{ payeReference1: "A23" }, "COMPANY_OFFICE_NO_INVALID", "payeReference1"],
    [{ payeReference2: "A2468ABCDEF" }, "COMPANY_PAYE_REF_INVALID", "payeReference2"],
    [
      { accountOfficeReference: "123PA0004567" },
      "COMPANY_AO_REF_INVALID",
      "accountOfficeReference",
    ],
    [{ utrNumber: "2234567891" }, "COMPANY_UTR_INVALID", "utrNumber"],
    [{ companyEmail: "o'neil@bakery.test" }, "EMAIL_INVALID", "companyEmail"],
    [{ taxYear: "2041-42" }, "TAX_YEAR_UNSUPPORTED", "taxYear"],
  ])("%j is refused with %s", async (changes, code, field) => {
    const { status, body } = await ask("POST", "", { ...FORM, ...changes });
    expect(status).toBe(400);
    expect(body).toMatchObject({ success: false, code, field, cat: "data" });
    expect(body.message).toBe(`${body.tr} / ${body.en}`);
    // The one company is the agent's own from signing in; a refused form adds none.
    expect(await Companies.countDocuments({ agentId: agent.user._id })).toBe(1);
  });

  test("is for agents", async () => {
    // Valid data is sent, so only the kind of user can be the reason for the refusal.
    for (const other of [await signedIn("employer"), await signedIn("team")]) {
      expect(await ask("POST", "", FORM, other)).toMatchObject({
        status: 403,
        body: { message: "Sadece agent kullanıcıları şirket oluşturabilir" },
      });
    }
  });
});

describe("editing a company", () => {
  // Some of these cases also log an error.
  beforeEach(() => void vi.spyOn(console, "error").mockImplementation(() => {}));
  // Puts the real console.error back, so that errors in the tests that follow are printed again.
  afterEach(() => void vi.restoreAllMocks());

  const edit = (changes: object, id = agent.company.id) => ask("PUT", `/${id}`, changes);

  test("only submitted fields change, and the audit log lists them", async () => {
    const { id, companyName } = agent.company;
    // payeReference1 isn't submitted, but "123/a246" carries it along. It therefore appears in the
    // answer and in the log's updatedFields, which are compared in order.
    const { body } = await edit({ payeReference2: "123/a246", companyCity: "Leeds" });
    expect(body.data).toMatchObject({
      companyName,
      payeReference1: "123",
      payeReference2: "A246",
      companyCity: "Leeds",
    });
    expect(await Logs.findOne({ "entity.id": id }).lean()).toMatchObject({
      action: "company.updated",
      before: { companyCity: null, payeReference1: null, payeReference2: null },
      after: { companyCity: "Leeds", payeReference1: "123", payeReference2: "A246" },
      meta: { updatedFields: ["payeReference1", "payeReference2", "companyCity"] },
    });
  });

  test("a refused edit changes nothing", async () => {
    const before = await stored(agent.company.id);
    // The city is valid by itself. Sent along with a wrong UTR, it shows that an edit isn't stored
    // in part.
    const changes = { companyCity: "Leeds", utrNumber: "12345" };
    expect((await edit(changes)).body.code).toBe("COMPANY_UTR_INVALID");
    expect((await edit({ companyName: null })).body.code).toBe("COMPANY_NAME_REQUIRED");
    // An object in place of a text is caught by a different check, which lists the fields and has
    // its own code.
    expect((await edit({ companyCity: { a: 1 } })).body).toMatchObject({
      code: "VALIDATION_FAILED",
      fields: ["companyCity"],
    });
    expect(await stored(agent.company.id)).toEqual(before);
  });

  test("a legacy record without a type can be edited, except its HMRC references", async () => {
    // An explicit undefined is passed for the type, so that the record lacks one, as legacy
    // records do.
    const old = { companyType: undefined, taxYear: "2024-25" };
    const { id } = await makeCompany({ agentId: agent.user._id, ...old });
    // 2024-25 is accepted because it is what the record already holds. Changing it to 2023-24 is
    // judged as a new value and refused.
    expect((await edit({ companyCity: "Leeds", taxYear: "2024-25" }, id)).status).toBe(200);
    expect((await edit({ taxYear: "2023-24" }, id)).body.code).toBe("TAX_YEAR_UNSUPPORTED");
    // Changing the email asks for the missing type, while changing the city above didn't.
    expect((await edit({ companyEmail: "a@b.test" }, id)).body.code).toBe("COMPANY_TYPE_REQUIRED");
  });

  test("an old text that is too long today doesn't block other changes", async () => {
    // Stored directly, since the API would refuse 501 characters. Sent back unchanged, the text
    // passes; with one more character it is a change and is judged by today's limit.
    const companyFullAddress = "x".repeat(501);
    const { id } = await makeCompany({ agentId: agent.user._id, companyFullAddress });
    expect((await edit({ companyFullAddress, companyCity: "Leeds" }, id)).status).toBe(200);
    const { body } = await edit({ companyFullAddress: `${companyFullAddress}y` }, id);
    expect(body).toMatchObject({ code: "TEXT_TOO_LONG", field: "companyFullAddress" });
  });

  test("the gateway password is never returned, kept if empty and removed on request", async () => {
    const { id } = agent.company;
    // The answer only tells whether a password is set. Each call also checks that the password
    // itself isn't in it.
    const isSet = async () => {
      const { data } = (await ask("GET", `/${id}`)).body;
      expect(data).not.toHaveProperty("agentGatewayPassword");
      return data.agentGatewayPasswordSet;
    };
    expect(await isSet()).toBe(false);
    await edit({ agentGatewayPassword: "secret" });
    // An empty password means that the form's field was left alone, so the stored one stays.
    // Removing it takes the separate flag used below.
    await edit({ agentGatewayPassword: "" });
    expect(await isSet()).toBe(true);
    expect((await ask("GET")).body.data[0]).not.toHaveProperty("agentGatewayPassword");
    await edit({ agentGatewayPasswordClear: true });
    expect(await isSet()).toBe(false);
    const rows = await Logs.find({ "entity.id": id }).lean();
    // The removal is logged under the password's own field name, not under that of the flag.
    expect(rows.at(-1)?.meta).toMatchObject({ updatedFields: ["agentGatewayPassword"] });
  });

  test("somebody else's company, or none, is refused", async () => {
    const stranger = await signedIn("agent");
    // Three different refusals: a company that exists but belongs to another agent, a well-formed
    // id that is no company's, and a text that is no id at all.
    expect(await edit({}, stranger.company.id)).toMatchObject({
      status: 403,
      body: { message: "Bu şirkete erişim yetkiniz yok" },
    });
    expect((await edit({}, stranger.user.id)).body.message).toBe("Aktif şirket bulunamadı");
    expect((await edit({}, "abc")).body.code).toBe("INVALID_ID");
  });
});

describe("the list", () => {
  test("pages the newest first, with what it shows of the employees", async () => {
    const agentId = agent.user._id;
    const second = await makeCompany({ agentId });
    const third = await makeCompany({ agentId });
    // Three employees, chosen to tell the two columns apart. The inactive one counts in neither,
    // which leaves a size of 2. "Managing Director" counts in the size but isn't listed as a
    // director, so Ann Lee is the only name.
    await makeEmployee(second, { jobTitle: "Director", firstName: "Ann", lastName: "Lee" });
    await makeEmployee(second, { jobTitle: "Managing Director" });
    await makeEmployee(second, { jobTitle: "Director", status: "inactive" });
    const page = (await ask("GET", "?page=1&limit=2")).body;
    expect(page.data).toMatchObject([
      { _id: third.id, employeeSize: 0, directorNames: [] },
      { _id: second.id, employeeSize: 2, directorNames: ["Ann Lee"] },
    ]);
    // Three companies at two a page make two pages; the third company is the one from signing in.
    expect(page.pagination).toEqual({
      currentPage: 1,
      totalPages: 2,
      totalCompanies: 3,
      hasNext: true,
      hasPrev: false,
    });
    // Zero for both isn't taken literally: the answer still holds all three companies.
    expect((await ask("GET", "?page=0&limit=0")).body.data).toHaveLength(3);
  });

  test("holds all companies of a large bureau when it is asked to", async () => {
    const agentId = agent.user._id;
    // The 600 inserted here and the agent's own make 601, so a lower cap on the limit would show.
    await Companies.insertMany(Array.from({ length: 600 }, () => ({ agentId })));
    expect((await ask("GET", "?limit=1000")).body.data).toHaveLength(601);
  });

  test("searches for literal text, among companies that the caller may see", async () => {
    const agentId = agent.user._id;
    await makeCompany({ agentId, companyName: "Lee (North) Ltd", companyCity: "Leeds" });
    const namesOf = async (query: string, who: { token: string } = agent) =>
      (await ask("GET", `?${query}`, undefined, who)).body.data.map(
        ({ companyName }: Company) => companyName,
      );
    // Case doesn't matter, and the brackets are part of the searched text.
    expect(await namesOf("search=(north)")).toEqual(["Lee (North) Ltd"]);
    // No company name contains "leeds", so the match comes from the city.
    expect(await namesOf("search=leeds&companyType=private_limited")).toHaveLength(1);
    // As a pattern, "L.e" would match "Lee"; as literal text it matches nothing.
    expect(await namesOf("search=L.e")).toEqual([]);
    // A repeated parameter arrives as a list. The request still succeeds and returns both of the
    // agent's companies.
    expect(await namesOf("search=a&search=b")).toHaveLength(2);
    expect(await namesOf("companyType=partnership")).toEqual([]);
    // A team member of the same agent sees only the company they were signed in with, not the
    // agent's other ones.
    const member = await signedIn("team", { agentId });
    expect(await namesOf("", member)).toEqual([member.company.companyName]);
    expect(await namesOf("", await signedIn("employer"))).toHaveLength(1);
  });
});
